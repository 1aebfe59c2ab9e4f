import { finished } from 'node:stream/promises';
import type { FastifyError, FastifyReply, FastifyRequest } from 'fastify';

/** A request that is turned down. The user sees the message unchanged, so it is Turkish and tells nothing internal. */
export class Refusal extends Error {
  readonly status: number;
  /** Further fields of the reply. */
  readonly fields: object;

  constructor(status: number, message: string, fields: object = {}) {
    super(message);
    this.status = status;
    this.fields = fields;
  }
}

export const signInFirst = () => new Refusal(401, 'Oturumunuz sona erdi. Lütfen yeniden giriş yapın.');
export const notYours = () => new Refusal(403, 'Bu işlem için yetkiniz yok.');
export const notFound = () => new Refusal(404, 'Aradığınız kayıt bulunamadı.');
export const malformed = () => new Refusal(400, 'Gönderilen bilgiler geçersiz.');
const tooLarge = () => new Refusal(413, 'Gönderilen veri çok büyük.');
const outOfOrder = () => new Refusal(500, 'Sunucuda bir sorun oluştu. Lütfen biraz sonra yeniden deneyin.');

/** Every request that fails ends here, also one whose body could not be read. */
export async function replyToFailure(error: FastifyError | Refusal, request: FastifyRequest, reply: FastifyReply) {
  const { call } = request.routeOptions.config;
  const refusal = refusalOf(error);
  if (refusal.status >= 500) request.log.error({ err: error, call: call?.name }, 'A call failed');
  if (refusal.status === 413) {
    // Whoever is still sending would only find the connection closed, and a phone would send it again for ever.
    await finished(request.raw.unpipe().resume()).catch(() => {});
  }
  // A queued write that can never be accepted must leave the phone's queue.
  const isFinal = refusal.status < 500 && refusal.status !== 401;
  return reply
    .status(call?.queued && isFinal ? 200 : refusal.status)
    .send({ success: false, message: refusal.message, ...refusal.fields });
}

/** What the user is told of a failure: its own words, or general ones for what the framework refuses and for faults. */
export function refusalOf(error: Error & { statusCode?: number }): Refusal {
  if (error instanceof Refusal) return error;
  const { statusCode = 500 } = error;
  if (statusCode === 413) return tooLarge();
  return statusCode >= 400 && statusCode < 500 ? malformed() : outOfOrder();
}
