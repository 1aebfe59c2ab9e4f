/*
 * Puts one question to a chat-completions service and returns a checked answer or throws a
 * Refusal. The caller's zod shape is used twice: as the JSON schema in the request and as the
 * check on what comes back, so a model that ignores the schema does no harm to the types. The
 * status tells where it failed: 404 without a configured address, 504 or 502 without a usable
 * reply, 422 for a reply that does not fit.
 */
import { z } from 'zod';
import { Refusal } from '../http/refusals.ts';
import { codeOf, readReply } from '../outside/askOutside.ts';
import type { Settings } from '../settings.ts';

export type MessagePart = { type: 'text'; text: string } | { type: 'image_url'; image_url: { url: string } };

/**
 * An answer cut off for length ends with another reason than "stop" and fails here, as does one
 * with any text in `refusal`.
 */
const completion = z.object({
  model: z.string().optional(),
  choices: z.array(
    z.object({
      finish_reason: z.literal('stop'),
      message: z.object({ content: z.string(), refusal: z.literal('').nullish() }),
    }),
  ),
});

/** Local models like to wrap their JSON in a Markdown fence. */
const unfenced = (content: string) => content.trim().replace(/^```(?:json)?|```$/g, '');

interface Question<Shape> {
  name: string;
  shape: Shape;
  parts: MessagePart[];
  timeoutMs: number;
}

/** Asks the configured model in the chat-completions form. Returns an answer of the given shape, or refuses. */
export async function askModel<Shape extends z.ZodType>(
  { aiUrl, aiKey, aiModel }: Settings,
  { name, shape, parts, timeoutMs }: Question<Shape>,
): Promise<{ answer: z.output<Shape>; model: string }> {
  if (!aiUrl) throw new Refusal(404, 'app.server.ai.off');
  const { $schema: _, ...schema } = z.toJSONSchema(shape);
  let text: string;
  try {
    // Without a key the spread adds nothing, so no Authorization header is sent.
    const response = await fetch(`${aiUrl.replace(/\/+$/, '')}/chat/completions`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...(aiKey && { Authorization: `Bearer ${aiKey}` }) },
      body: JSON.stringify({
        model: aiModel,
        messages: [{ role: 'user', content: parts }],
        response_format: { type: 'json_schema', json_schema: { name, strict: true, schema } },
      }),
      signal: AbortSignal.timeout(timeoutMs),
    });
    // Read inside the same try, because the time limit also covers the body.
    text = await readReply(response);
  } catch (error) {
    if ((error as Error).name === 'TimeoutError') throw new Refusal(504, 'app.nutrition.ai.timeout');
    throw new Refusal(502, 'app.nutrition.ai.unreachable', { code: codeOf(error) });
  }
  try {
    const { choices, model } = completion.parse(JSON.parse(text));
    // With no choices the text is empty, which is not JSON, so that too ends as a 422.
    const answer = shape.parse(JSON.parse(unfenced(choices[0]?.message.content ?? '')));
    // The configured name goes before the one the service reports.
    return { answer, model: (aiModel ?? model ?? '').slice(0, 100) };
  } catch (error) {
    throw new Refusal(422, 'app.nutrition.ai.invalid', { code: codeOf(error) });
  }
}
