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
  const navigation = useAppNavigation();
  const form = useForm(EMPTY_INVITATION);

  const handleUse = () => {
    const refusal = checkInvitation(form.texts);
    if (refusal) return form.refuse(refusal);
    return form.send(async () => {
      const { title, body, done } = await redeemInvitation(form.texts);
      const openSignIn = () => navigation.replace('Giris');
      void phone.dialogs.alert(title, body, done && [{ text: 'Giriş Yap', onPress: openSignIn }]);
    });
  };

  return (
    <ScreenBody narrow>
      <AccountHead title="Davet Kodu" />
      <SectionCard>
        <Form form={form} onSubmit={handleUse}>
          <TextField
            label="Davet Kodu"
            autoComplete="off"
            autoCapitalize="characters"
            autoCorrect="off"
            spellCheck={false}
            {...form.field('kod')}
          />
          <TextField label="Ad Soyad" autoComplete="name" autoCapitalize="words" {...form.field('adSoyad')} />
          <PasswordField label="Şifre" autoComplete="new-password" {...form.field('sifre')} />
          <RaisedButton type="submit" wide busy={form.isBusy}>
            Kodu Kullan & Hesap Oluştur
          </RaisedButton>
        </Form>
      </SectionCard>
    </ScreenBody>
  );
}
