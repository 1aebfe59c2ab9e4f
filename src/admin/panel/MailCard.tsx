/*
 * Shows the stored mail server settings and lets an administrator change them or turn the server
 * off. The panel owns the read and passes its state in, while this card keeps the edits that lie
 * over the stored values. Saving and turning off run through one shared action and both reload the
 * settings afterwards, so the badge, the notes and the fields follow what the server holds. One
 * line at the bottom reports either the last action or the state of the read.
 */
import { useTranslation } from 'react-i18next';
import { formatDateTime } from '../../core/i18n/format.ts';
import { ChoiceChips } from '../../ui/forms/ChoiceChips.tsx';
import { EmailField } from '../../ui/forms/EmailField.tsx';
import { Form } from '../../ui/forms/Form.tsx';
import { PasswordField } from '../../ui/forms/PasswordField.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { FieldRow, TextField } from '../../ui/forms/TextField.tsx';
import { Badge } from '../../ui/layout/Badge.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { Spinner } from '../../ui/layout/Spinner.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import css from '../lists.module.css';
import { type Outcome, OutcomeLine, useAction } from '../Outcome.tsx';
import type { ServerData } from '../useServerData.ts';
import { confirm } from './confirm.ts';
import { MAIL_DEFAULTS } from './panelRules.ts';
import { type loadEmailSettings, saveEmailSettings, turnMailServerOff } from './panelService.ts';
import { useEdits } from './useEdits.ts';

/**
 * Derived from the loader, so a change in what it returns reaches this card's types by itself. The
 * loader is needed only as a type here, which is why its import is marked so.
 */
type MailSettings = Awaited<ReturnType<typeof loadEmailSettings>>;

export function MailCard({ of: { data: stored, error, isLoading, reload } }: { of: ServerData<MailSettings> }) {
  const { t } = useTranslation();
  // The defaults stand in for the stored values until the settings have been read.
  const form = useEdits(stored?.form ?? MAIL_DEFAULTS);
  const status = (tone: Outcome['tone'], key: string) => ({ tone, text: t(`adminDashboard.email.status.${key}`) });
  const label = (key: string) => t(`adminDashboard.email.placeholders.${key}`);
  // Shared by saving and turning off: either one makes both buttons busy or disabled, and the
  // outcome of the later one takes the place of the earlier.
  const save = useAction(t('adminDashboard.email.status.saveFailed'));

  const handleSaveEmailSettings = () =>
    save.run(async () => {
      // Host and sender address are the two required texts, and blanks count as missing: a host of
      // three spaces is refused before anything is sent. The trimming serves this test alone; the
      // texts go on as typed.
      if (!form.texts.smtpHost.trim() || !form.texts.fromEmail.trim()) return status('danger', 'missingFields');
      await saveEmailSettings(form.texts);
      await reload();
      // Comes last on purpose. After the reload the stored values already contain what was saved,
      // so the fields do not have to fall back to older ones. If saving throws, this line is not
      // reached and the typed texts stay for another try.
      form.dropSent();
      return status('success', 'saved');
    });

  const turnOff = () =>
    save.run(async () => {
      await turnMailServerOff();
      // The badge and the turn-off button depend on isConfigured, which changes here only through
      // a new read.
      await reload();
      return { tone: 'success', text: t('app.admin.mailOffDone') };
    });
  // Nothing is sent by the press itself: the request starts from the dialog's destructive button.
  const handleTurnOff = () =>
    confirm(t('app.admin.mailOff'), t('app.admin.mailOffQuestion'), {
      text: t('adminDashboard.actions.confirm'),
      style: 'destructive',
      onPress: () => void turnOff(),
    });

  // The line shown when no action has an outcome. A read error goes first, even when settings from
  // an earlier read are still there, and without settings or error there is no line.
  const loaded = error
    ? status('warning', 'readFailed')
    : stored && status('info', stored.isConfigured ? 'loaded' : 'notConfigured');
  // Left out while the mail server is failing, since 'ready' would contradict the danger line
  // shown for that case.
  const badge = stored && !stored.failingSince && (
    <Badge tone={stored.isConfigured ? 'success' : 'warning'}>
      {t(stored.isConfigured ? 'adminDashboard.email.ready' : 'adminDashboard.email.missing')}
    </Badge>
  );

  // While an action runs the outcome line is empty, so an old result does not stand beside a busy
  // button. Afterwards the action's outcome takes precedence over the state of the read. The chips
  // take just the field's onChange, because they report a chosen value and have their own selected
  // property.
  return (
    <SectionCard
      title={t('adminDashboard.email.title')}
      aside={isLoading ? <Spinner /> : badge}
      hint={t('adminDashboard.email.hint')}
    >
      {stored?.failingSince && (
        <StatusLine tone="danger">{t('app.admin.mailFails', { date: formatDateTime(stored.failingSince) })}</StatusLine>
      )}
      {stored?.updatedAt && (
        <p className={css.note}>{t('adminDashboard.common.updatedAt', { date: formatDateTime(stored.updatedAt) })}</p>
      )}
      <Form form={form} onSubmit={handleSaveEmailSettings}>
        <FieldRow>
          <EmailField label={label('host')} inputMode="url" {...form.field('smtpHost')} />
          <TextField label={label('port')} inputMode="numeric" {...form.field('smtpPort')} />
        </FieldRow>
        <EmailField label={label('username')} autoComplete="off" {...form.field('smtpUsername')} />
        <PasswordField
          label={label('password')}
          autoComplete="new-password"
          placeholder={stored?.hasPassword ? label('passwordSaved') : undefined}
          hint={stored?.hasPassword && t('adminDashboard.email.status.keepPassword')}
          {...form.field('smtpPassword')}
        />
        <ChoiceChips
          label={label('encryption')}
          chips={[
            { value: 'tls', label: 'TLS' },
            { value: 'ssl', label: 'SSL' },
            { value: 'none', label: t('app.admin.noEncryption') },
          ]}
          selected={form.texts.smtpEncryption}
          onSelect={form.field('smtpEncryption').onChange}
        />
        <EmailField label={label('fromEmail')} {...form.field('fromEmail')} />
        <TextField label={label('fromName')} {...form.field('fromName')} />
        <RaisedButton type="submit" busy={save.isBusy} busyLabel={t('adminDashboard.common.saving')}>
          {t('adminDashboard.email.save')}
        </RaisedButton>
        {stored?.isConfigured && (
          <RaisedButton look="soft" tone="light" disabled={save.isBusy} onClick={handleTurnOff}>
            {t('app.admin.mailOff')}
          </RaisedButton>
        )}
      </Form>
      <OutcomeLine of={save.isBusy ? undefined : (save.outcome ?? loaded)} />
    </SectionCard>
  );
}
