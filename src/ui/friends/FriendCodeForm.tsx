import { mdiAccountPlusOutline } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { normalizeInviteCode } from '../../core/records/social/friendProfile.ts';
import { Form } from '../forms/Form.tsx';
import { RaisedButton } from '../forms/RaisedButton.tsx';
import { TextField } from '../forms/TextField.tsx';
import { useForm } from '../hooks/useForm.ts';

const DIGITS = 6;

interface FriendCodeFormProps {
  /** Resolves with whether the friend was added. A refused code stays in the field. */
  onRedeem: (code: string) => Promise<boolean>;
  autoFocus?: boolean;
}

export function FriendCodeForm({ onRedeem, autoFocus }: FriendCodeFormProps) {
  const { t } = useTranslation();
  const form = useForm({ code: '' });
  const { code } = form.texts;
  const redeem = async () => {
    if (await onRedeem(code)) form.write({ code: '' });
  };
  return (
    <Form needsServer form={form} onSubmit={() => form.send(redeem)}>
      <TextField
        {...form.field('code')}
        label={t('profileDetail.friends.codeLabel')}
        placeholder={t('profileScreen.friendCodePlaceholder')}
        inputMode="numeric"
        autoComplete="one-time-code"
        autoFocus={autoFocus}
        suffix={`${code.length}/${DIGITS}`}
        onChange={(typed) => form.write({ code: normalizeInviteCode(typed) })}
      />
      <RaisedButton
        wide
        type="submit"
        icon={mdiAccountPlusOutline}
        disabled={code.length < DIGITS}
        busy={form.isBusy}
        busyLabel={t('profileScreen.adding')}
      >
        {t('profileScreen.addFriendByCode')}
      </RaisedButton>
    </Form>
  );
}
