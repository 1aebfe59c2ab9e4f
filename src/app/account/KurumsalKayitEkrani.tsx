import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { EmailField } from '../../ui/forms/EmailField.tsx';
import { Form } from '../../ui/forms/Form.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { TextField } from '../../ui/forms/TextField.tsx';
import { useForm } from '../../ui/hooks/useForm.ts';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { checkCompany, EMPTY_COMPANY, registerCompany } from './companyRegistration.ts';

export default function KurumsalKayitEkrani() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const form = useForm(EMPTY_COMPANY);

  const handleSubmit = () => {
    const refusal = checkCompany(form.texts);
    if (refusal) return form.refuse(refusal);
    return form.send(async () => {
      const { title, body, next, id } = await registerCompany(form.texts);
      const manager = { email: form.texts.yetkili_email };
      const ways = {
        panel: [
          {
            text: t('app.company.openPanel'),
            onPress: () => navigation.replace('KurumsalPanel', { kurumsalId: id }),
          },
        ],
        account: [
          { text: t('auth.login'), onPress: () => navigation.replace('Login', manager) },
          { text: t('auth.signup'), onPress: () => navigation.replace('KayitOl', manager) },
        ],
      };
      void phone.dialogs.alert(title, body, next && ways[next]);
    });
  };

  return (
    <ScreenBody title={t('membership.corporatePanel')} subtitle={t('membership.corporateSubtitle')}>
      <SectionCard>
        <Form needsServer form={form} onSubmit={handleSubmit}>
          <TextField label={t('app.company.name')} autoComplete="organization" {...form.field('sirket_adi')} />
          <TextField label={t('app.company.taxNumber')} inputMode="numeric" {...form.field('vergi_no')} />
          <TextField label={t('app.company.contactName')} autoComplete="name" {...form.field('yetkili_ad_soyad')} />
          <EmailField label={t('auth.email')} autoComplete="email" {...form.field('yetkili_email')} />
          <TextField
            label={t('app.company.contactPhone')}
            type="tel"
            autoComplete="tel"
            {...form.field('yetkili_telefon')}
          />
          <TextField
            label={t('corporateDashboard.labels.address')}
            lines={3}
            autoComplete="street-address"
            {...form.field('adres')}
          />
          <TextField label={t('app.company.employees')} inputMode="numeric" {...form.field('calisan_sayisi')} />
          <RaisedButton type="submit" wide busy={form.isBusy}>
            {t('app.company.submit')}
          </RaisedButton>
        </Form>
      </SectionCard>
    </ScreenBody>
  );
}
