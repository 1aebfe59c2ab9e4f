import { useState } from 'react';
import { useBusy } from '../ui/hooks/useBusy.ts';
import { StatusLine } from '../ui/layout/StatusLine.tsx';
import { messageOf } from './serverCalls.ts';

export interface Outcome {
  tone: 'info' | 'success' | 'warning' | 'danger';
  text: string;
}

/** A button's work and the line that says how it ended. A failure shows the server's words, else `failedText`. */
export function useAction(failedText: string) {
  const [outcome, setOutcome] = useState<Outcome>();
  const { isBusy, run } = useBusy();
  return {
    outcome,
    isBusy,
    run: (work: () => Promise<Outcome | undefined>, failed = failedText) =>
      run(async () => {
        setOutcome(undefined);
        setOutcome(await work().catch((error): Outcome => ({ tone: 'danger', text: messageOf(error) || failed })));
      }),
  };
}

export const OutcomeLine = ({ of }: { of: Outcome | undefined }) =>
  of && <StatusLine tone={of.tone}>{of.text}</StatusLine>;
