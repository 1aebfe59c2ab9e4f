import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormState } from '../hooks/useForm.ts';
import { useIsOffline } from '../hooks/useIsOffline.ts';
import { StatusLine } from '../layout/StatusLine.tsx';
import css from './Form.module.css';

interface FormProps {
  form: Pick<FormState<string>, 'element'>;
  /** For a button of type "submit" that stands elsewhere. Without such a button Enter sends nothing. */
  id?: string;
  /** Enter in a field, or its button of type "submit". */
  onSubmit: () => void;
  /** What is typed goes to the server at once: whoever has no network reads that first. */
  needsServer?: boolean;
  children: ReactNode;
}

function OfflineLine() {
  const { t } = useTranslation();
  return useIsOffline() && <StatusLine tone="warning">{t('app.offline.tryAgain')}</StatusLine>;
}

/** The fields and the button of one matter, one under the other. What is typed is judged by the app alone. */
export function Form({ form, id, onSubmit, needsServer = false, children }: FormProps) {
  return (
    <form
      id={id}
      ref={form.element}
      className={css.form}
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      {needsServer && <OfflineLine />}
      {children}
    </form>
  );
}
