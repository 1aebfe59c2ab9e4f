import { useRef, useState } from 'react';
import { getCurrentUser } from '../../core/session/session.ts';

interface Attempt<Result> {
  result: Result;
  round: number;
  /** Set by the first try: a retry pays the same player. */
  userId?: string;
  isRunning?: boolean;
}

/**
 * Saves the result of a round, once. `store` writes the result and its points in one transaction (`earnVelmoraScore`),
 * so a failure has stored nothing and a retry cannot pay twice. Render `<SaveFailure of={saving} />` with it.
 */
export function useResultSave<Result, Answer>(
  store: (userId: string, result: Result) => Promise<Answer>,
  onSaved?: (answer: Answer, result: Result) => void,
) {
  const [answer, setAnswer] = useState<Answer>();
  const [failed, setFailed] = useState<Attempt<Result>>();
  const [isSaving, setSaving] = useState(false);
  const round = useRef(0);
  const hasResult = useRef(false);

  async function run(attempt: Attempt<Result>) {
    if (attempt.isRunning) return;
    attempt.isRunning = true; // stays set after a success
    setSaving(true);
    let saved: Answer;
    try {
      attempt.userId ??= (await getCurrentUser()).id;
      saved = await store(attempt.userId, attempt.result);
    } catch (error) {
      console.warn('[Games] result not saved:', error);
      attempt.isRunning = false;
      return setFailed(attempt);
    } finally {
      setSaving(false);
    }
    setFailed((other) => (other === attempt ? undefined : other));
    if (attempt.round !== round.current) return;
    setAnswer(saved);
    onSaved?.(saved, attempt.result);
  }

  return {
    /** What `store` returned for this round; undefined until it has succeeded. */
    answer,
    isSaving,
    hasFailed: failed !== undefined,
    /** Only the first result of a round counts, so a double tap saves once. */
    async save(result: Result) {
      if (hasResult.current) return;
      hasResult.current = true;
      await run({ result, round: round.current });
    },
    retry: async () => failed && run(failed),
    /** Begins a new round. A save under way still ends, but its answer is not shown over the new round. */
    nextRound() {
      round.current += 1;
      hasResult.current = false;
      setAnswer(undefined);
      setFailed(undefined);
    },
  };
}
