import type { ReactNode } from 'react';
import type { FormState } from '../hooks/useForm.ts';
import css from './Form.module.css';

interface FormProps {
  form: Pick<FormState<string>, 'element'>;
  /** For a button of type "submit" that stands elsewhere. Without such a button Enter sends nothing. */
  id?: string;
  /** Enter in a field, or its button of type "submit". */
  onSubmit: () => void;
  children: ReactNode;
}

/** The fields and the button of one matter, one under the other. What is typed is judged by the app alone. */
export function Form({ form, id, onSubmit, children }: FormProps) {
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
      {children}
    </form>
  );
}
