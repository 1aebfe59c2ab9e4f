/*
 * Wraps an email field and a submit button in a form, so that Enter and the button both start the
 * same search. The typed value stays with the caller.
 */
import { mdiMagnify } from '@mdi/js';
import type { ComponentProps } from 'react';
import { EmailField } from '../ui/forms/EmailField.tsx';
import { RaisedButton } from '../ui/forms/RaisedButton.tsx';
import css from './lists.module.css';

interface SearchFormProps extends Pick<ComponentProps<typeof EmailField>, 'label' | 'value' | 'onChange'> {
  action: string;
  onSearch: () => void;
}

export function SearchForm({ action, onSearch, ...field }: SearchFormProps) {
  return (
    <form
      className={css.search}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page.
        event.preventDefault();
        onSearch();
      }}
    >
      <EmailField {...field} inputMode="search" autoComplete="off" />
      <RaisedButton type="submit" look="soft" icon={mdiMagnify}>
        {action}
      </RaisedButton>
    </form>
  );
}
