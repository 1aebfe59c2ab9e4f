import { mdiShieldKeyOutline } from '@mdi/js';
import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../core/navigation/routes.ts';
import { phone } from '../phone/index.ts';
import { EmailField } from '../ui/forms/EmailField.tsx';
import { Form } from '../ui/forms/Form.tsx';
import { RaisedButton } from '../ui/forms/RaisedButton.tsx';
import { TextField } from '../ui/forms/TextField.tsx';
import { useForm } from '../ui/hooks/useForm.ts';
import { useScreenData } from '../ui/hooks/useScreenData.ts';
import { Modal } from '../ui/layout/Modal.tsx';
import { checkAdminAnswers } from './adminAccess.ts';

const AS_TYPED = { autoCapitalize: 'none', autoComplete: 'off', spellCheck: false };

function AdminDialog({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const form = useForm({ userName: '', email: '', answer: '' });
  const formId = useId();

  const submit = async () => {
    const refusal = await checkAdminAnswers(form.texts);
    if (refusal) return void phone.dialogs.alert(t('admin.validationFailed'), refusal);
    onClose();
    navigation.navigate('AdminPanel');
  };

  return (
    <Modal
      kind="sheet"
      title={t('admin.title')}
      subtitle={t('admin.subtitle')}
      staysOnTapOutside
      locked={form.isBusy}
      onClose={onClose}
      actions={
        <>
          <RaisedButton tone="light" disabled={form.isBusy} onClick={onClose}>
            {t('common.close')}
          </RaisedButton>
          <RaisedButton type="submit" form={formId} busy={form.isBusy}>
            {t('admin.openDashboard')}
          </RaisedButton>
        </>
      }
    >
      <Form form={form} id={formId} onSubmit={() => form.send(submit)}>
        <TextField {...form.field('userName')} {...AS_TYPED} label={t('admin.username')} />
        <EmailField {...form.field('email')} {...AS_TYPED} label={t('admin.email')} />
        <TextField {...form.field('answer')} {...AS_TYPED} label={t('admin.thirdQuestion')} />
      </Form>
    </Modal>
  );
}

/** The button to the administrator's panel, behind three questions. Renders nothing for any other role. */
export function AdminEntry() {
  const { t } = useTranslation();
  const { data: isAdmin } = useScreenData({ read: async ({ role }) => role === 'admin' });
  const [isOpen, setOpen] = useState(false);
  if (!isAdmin) return null;
  return (
    <>
      <RaisedButton wide look="soft" tone="slate" icon={mdiShieldKeyOutline} onClick={() => setOpen(true)}>
        {t('admin.eyebrow')}
      </RaisedButton>
      {isOpen && <AdminDialog onClose={() => setOpen(false)} />}
    </>
  );
}
