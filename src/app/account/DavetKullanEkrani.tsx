import { useTranslation } from 'react-i18next';
import { type ScreenProps, useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { Form } from '../../ui/forms/Form.tsx';
import { PasswordField } from '../../ui/forms/PasswordField.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { TextField } from '../../ui/forms/TextField.tsx';
import { useForm } from '../../ui/hooks/useForm.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { AccountHead } from './AccountHead.tsx';
import css from './account.module.css';
import { checkInvitation, EMPTY_INVITATION, readJoining, redeemInvitation } from './invitation.ts';
import { LegalText } from './LegalText.tsx';

/** Takes an employer's invite code: from somebody new with a name and a password, from a member alone. */
export default function DavetKullanEkrani({ route }: ScreenProps<'DavetKullan'>) {
  const { t } = useTranslation();
  const status = useScreenData({ read: readJoining });
  const email = status.data;
  if (email === undefined) return <PendingState page of={status} />;
  return (
    <ScreenBody narrow>
      <AccountHead title={t('app.hub.invite')} subtitle={email && t('app.invite.moveAs', { email })} />
      <SectionCard>
        <InvitationForm key={email} isMember={email !== ''} kod={route.params?.kod} />
      </SectionCard>
    </ScreenBody>
  );
}

function InvitationForm({ isMember, kod = '' }: { isMember: boolean; kod?: string }) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const form = useForm({ ...EMPTY_INVITATION, kod });

  const handleUse = () => {
    const refusal = checkInvitation(form.texts, isMember);
    if (refusal) return form.refuse(refusal);
    return form.send(async () => {
      const outcome = await redeemInvitation(form.texts, isMember);
      if (!outcome) return;
      const { title, body, done, email } = outcome;
      const next = isMember
        ? { text: t('app.company.openPanel'), onPress: () => navigation.replace('KurumsalPanel') }
        : { text: t('auth.login'), onPress: () => navigation.replace('Giris', { email }) };
      void phone.dialogs.alert(title, body, done && [next]);
    });
  };

  return (
    <Form needsServer form={form} onSubmit={handleUse}>
      <TextField
        label={t('app.invite.code')}
        autoComplete="off"
        autoCapitalize="characters"
        autoCorrect="off"
        spellCheck={false}
        {...form.field('kod')}
      />
      {!isMember && (
        <>
          <TextField label={t('register.name')} autoComplete="name" autoCapitalize="words" {...form.field('adSoyad')} />
          <PasswordField label={t('auth.password')} autoComplete="new-password" {...form.field('sifre')} />
        </>
      )}
      <p className={css.terms}>
        {t('app.server.mail.invitation.privacy')} {!isMember && <LegalText text={t('app.account.agree')} />}
      </p>
      <RaisedButton type="submit" wide busy={form.isBusy}>
        {t(isMember ? 'app.invite.join' : 'app.invite.submit')}
      </RaisedButton>
    </Form>
  );
}
