import { useRef, useState } from 'react';

/** A form over a stored record. What was typed lies on top of it, so a late reply cannot replace that. */
export function useEdits<Name extends string>(stored: Record<Name, string>) {
  const element = useRef<HTMLFormElement>(null);
  const [typed, setTyped] = useState<Partial<Record<Name, string>>>({});
  const texts: Record<Name, string> = { ...stored, ...typed };
  return {
    element,
    texts,
    field: (name: Name) => ({
      name,
      value: texts[name],
      onChange: (text: string) => setTyped((before) => ({ ...before, [name]: text })),
    }),
    /** After a save: drops the edits that it has sent, and keeps any made since. */
    dropSent: () => setTyped((now) => (now === typed ? {} : now)),
  };
}
