import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { phone } from '../../phone/index.ts';
import { useBusy } from './useBusy.ts';

/** Why a form cannot be sent as it is, and which fields are to blame. */
export interface Refusal<Name extends string> {
  title: string;
  body: string;
  fields: readonly Name[];
}

export type FormState<Name extends string> = ReturnType<typeof useForm<Name>>;

/** The texts of a form, what is wrong with them, and its one way to be sent. Nothing typed is ever lost. */
export function useForm<Name extends string>(initial: Record<Name, string>) {
  const { t } = useTranslation();
  const element = useRef<HTMLFormElement>(null);
  const [texts, setTexts] = useState(initial);
  const [errors, setErrors] = useState<Partial<Record<Name, string>>>({});
  const { isBusy, run } = useBusy();

  const write = (changed: Partial<Record<Name, string>>) => {
    setTexts((before) => ({ ...before, ...changed }));
    setErrors((before) => ({
      ...before,
      ...Object.fromEntries(Object.keys(changed).map((name) => [name, undefined])),
    }));
  };

  return {
    element,
    texts,
    isBusy,
    write,
    /** What a `TextField` needs to stand for this text. */
    field: (name: Name) => ({
      name,
      value: texts[name],
      error: errors[name],
      onChange: (text: string) => write({ [name]: text } as Partial<Record<Name, string>>),
    }),
    /** Says in a dialog why the form is not sent, then leads to the first field to mend. */
    async refuse({ title, body, fields }: Refusal<Name>): Promise<void> {
      const errorOf = (name: Name) => (texts[name].trim() === '' ? t('app.form.required') : body);
      setErrors(Object.fromEntries(fields.map((name) => [name, errorOf(name)])) as Partial<Record<Name, string>>);
      await phone.dialogs.alert(title, body);
      element.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
    },
    /** Runs the work unless it runs already: a second tap sends nothing. */
    send: run,
  };
}
