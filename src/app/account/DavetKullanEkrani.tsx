import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { Form } from '../../ui/forms/Form.tsx';
import { PasswordField } from '../../ui/forms/PasswordField.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { TextField } from '../../ui/forms/TextField.tsx';
import { useForm } from '../../ui/hooks/useForm.ts';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { AccountHead } from './AccountHead.tsx';
import { checkInvitation, EMPTY_INVITATION, redeemInvitation } from './invitation.ts';

export default function DavetKullanEkrani() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const form = useForm(EMPTY_INVITATION);

  const handleUse = () => {
    const refusal = checkInvitation(form.texts);
    if (refusal) return form.refuse(refusal);
    return form.send(async () => {
      const { title, body, done } = await redeemInvitation(form.texts);
      const openSignIn = () => navigation.replace('Giris');
      void phone.dialogs.alert(title, body, done && [{ text: t('auth.login'), onPress: openSignIn }]);
    });
  };

  return (
    <ScreenBody narrow>
      <AccountHead title={t('app.hub.invite')} />
      <SectionCard>
        <Form form={form} onSubmit={handleUse}>
          <TextField
            label={t('app.invite.code')}
            autoComplete="off"
            autoCapitalize="characters"
            autoCorrect="off"
            spellCheck={false}
            {...form.field('kod')}
          />
          <TextField label={t('register.name')} autoComplete="name" autoCapitalize="words" {...form.field('adSoyad')} />
          <PasswordField label={t('auth.password')} autoComplete="new-password" {...form.field('sifre')} />
          <RaisedButton type="submit" wide busy={form.isBusy}>
            {t('app.invite.submit')}
          </RaisedButton>
        </Form>
      </SectionCard>
    </ScreenBody>
  );
}
