import { mdiEyeOffOutline, mdiEyeOutline } from '@mdi/js';
import { type ComponentProps, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Icon } from '../layout/Icon.tsx';
import css from './PasswordField.module.css';
import { TextField } from './TextField.tsx';

interface PasswordFieldProps extends Omit<ComponentProps<typeof TextField>, 'type' | 'suffix' | 'lines'> {
  /** Tells password managers whether to fill in the known one or to offer a new one. */
  autoComplete: 'current-password' | 'new-password';
}

/** Hidden as it is typed, and shown on demand. */
export function PasswordField(props: PasswordFieldProps) {
  const { t } = useTranslation();
  const [isShown, setShown] = useState(false);
  return (
    <TextField
      hint={props.autoComplete === 'new-password' && t('app.form.passwordLength')}
      {...props}
      type={isShown ? 'text' : 'password'}
      autoCapitalize="none"
      autoCorrect="off"
      spellCheck={false}
      suffix={
        <button
          type="button"
          className={css.eye}
          aria-label={isShown ? t('app.form.hidePassword') : t('app.form.showPassword')}
          onClick={() => setShown(!isShown)}
        >
          <Icon path={isShown ? mdiEyeOffOutline : mdiEyeOutline} size={22} />
        </button>
      }
    />
  );
}
