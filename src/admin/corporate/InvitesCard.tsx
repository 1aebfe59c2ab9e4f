/*
 * Shows a company's invitations under a status filter, with a form above them for sending a new
 * one. A submitted form is checked, sent to the server and then followed by a reload of the same
 * invitation data that the list reads, so the new entry arrives from the server and is not added
 * locally. The filter works on the loaded list alone and asks the server for nothing. For a demo
 * company the form is left out, and only the list part remains.
 */
import { mdiEmailPlusOutline } from '@mdi/js';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDate, UNKNOWN } from '../../core/i18n/format.ts';
import { ChoiceChips } from '../../ui/forms/ChoiceChips.tsx';
import { EmailField } from '../../ui/forms/EmailField.tsx';
import { Form } from '../../ui/forms/Form.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { TextField } from '../../ui/forms/TextField.tsx';
import { useForm } from '../../ui/hooks/useForm.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import lists from '../lists.module.css';
import { NewestOf } from '../NewestOf.tsx';
import { OutcomeLine, useAction } from '../Outcome.tsx';
import type { ServerData } from '../useServerData.ts';
import css from './corporate.module.css';
import { type CorporateInvite, filterInvites, INVITE_FILTERS, type InviteFilter } from './corporateRules.ts';
import { type ShownCompany, sendInvite } from './corporateService.ts';
import { departmentOf } from './employeeTexts.ts';

/**
 * Applied after filtering, so each filter can fill all ten places with its own matches.
 */
const SHOWN_INVITES = 10;

interface InvitesCardProps {
  of: ServerData<CorporateInvite[]>;
  shown: ShownCompany;
  /**
   * Stands in for the company name on invitations that carry none; it may still be loading, and
   * then a translated general word is used.
   */
  companyName?: string;
}

export function InvitesCard({ of: invites, shown, companyName }: InvitesCardProps) {
  const { t } = useTranslation();
  const [filter, setFilter] = useState<InviteFilter>('tumu');
  // Stays undefined until data is there, which keeps the "no invitations" text from showing during
  // loading or after a first load that failed. An empty array means that the filter matched
  // nothing.
  const found = invites.data && filterInvites(invites.data, filter);
  const title = t('corporateDashboard.sections.invites');
  // A demo company is invented and its invitations are a fixed empty list, so there is nothing on
  // the server for the form to send to. NewestOf receives the full filtered total beside the
  // limit, so it can tell when entries were cut off.
  return (
    <SectionCard title={title} aside={<RefreshButton of={invites} />}>
      {!shown.isDemo && <InviteForm companyId={shown.id} onSent={invites.reload} />}
      <ChoiceChips
        label={title}
        chips={INVITE_FILTERS.map((value) => ({ value, label: t(`corporateDashboard.inviteFilters.${value}`) }))}
        selected={filter}
        onSelect={setFilter}
      />
      {invites.error !== undefined && <StatusLine tone="warning">{t('app.admin.loadFailed')}</StatusLine>}
      {found?.length === 0 && <p className={lists.note}>{t('corporateDashboard.empty.invites')}</p>}
      {found && found.length > 0 && (
        <ul className={css.invites} aria-label={title}>
          {found.slice(0, SHOWN_INVITES).map((invite) => (
            <Invite key={invite.id} invite={invite} companyName={companyName} />
          ))}
        </ul>
      )}
      <NewestOf total={found?.length} shown={SHOWN_INVITES} />
    </SectionCard>
  );
}

/**
 * Both the starting texts and the state after a successful send. The keys match what sendInvite
 * posts, so a renamed field has to change in both places.
 */
const EMPTY = { adSoyad: '', email: '', departman: '' };

/**
 * The parent passes its reload as onSent, which is how the form and the list stay in step without
 * sharing state.
 */
function InviteForm({ companyId, onSent }: { companyId: string; onSent: () => Promise<void> }) {
  const { t } = useTranslation();
  const form = useForm(EMPTY);
  const invitation = useAction(t('app.corporate.inviteFailed'));

  // Problems found before sending are returned as an outcome, while a rejected request is left to
  // useAction, which was given the general failure text.
  const submit = () =>
    invitation.run(async () => {
      // Kept in a constant because the success message needs the address after the form has been
      // emptied.
      const email = form.texts.email.trim();
      // Text made of blanks counts as missing. The department is not required: normalizeInvite
      // shows an invitation without one as Genel.
      if (!form.texts.adSoyad.trim() || !email) return { tone: 'danger', text: t('app.corporate.inviteMissing') };
      // Also after a failure: an invitation whose mail did not go out is listed, and its code works.
      await sendInvite(companyId, form.texts).finally(() => void onSent());
      // Reached only when sending succeeded. A rejection passes through finally and skips this
      // line, so the typed texts stay for another try.
      form.write(EMPTY);
      return { tone: 'success', text: t('app.corporate.inviteSent', { email }) };
    });

  return (
    <Form needsServer form={form} onSubmit={submit}>
      <TextField label={t('adminUserDetail.labels.name')} autoComplete="off" {...form.field('adSoyad')} />
      <EmailField label={t('adminUserDetail.labels.email')} autoComplete="off" {...form.field('email')} />
      <TextField label={t('adminUserDetail.labels.department')} {...form.field('departman')} />
      <RaisedButton
        type="submit"
        icon={mdiEmailPlusOutline}
        busy={invitation.isBusy}
        busyLabel={t('adminDashboard.actions.sending')}
      >
        {t('app.corporate.invite')}
      </RaisedButton>
      <OutcomeLine of={invitation.outcome} />
    </Form>
  );
}

/**
 * Keyed by the status text exactly as the server sends it, including the space in "suresi doldu".
 * That status has no filter chip of its own, so such invitations are seen only under tumu.
 */
const STATUSES = new Map<string, { key: string; tone: 'blue' | 'success' | 'warning' }>([
  ['hazir', { key: 'corporateDashboard.inviteFilters.hazir', tone: 'blue' }],
  ['kullanildi', { key: 'corporateDashboard.inviteFilters.kullanildi', tone: 'success' }],
  ['suresi doldu', { key: 'app.corporate.expired', tone: 'warning' }],
]);

function Invite({ invite, companyName }: { invite: CorporateInvite; companyName?: string }) {
  const { t } = useTranslation();
  // Undefined for a status the map does not know; the badge then shows the raw text without a
  // tone, so a new server status stays visible.
  const status = STATUSES.get(invite.durum);
  // normalizeInvite turns missing texts into empty ones, which is why the fallbacks use || and not
  // ??. The company name is taken from the invitation, then from the loaded company, then from the
  // translation. An empty redeemed_at hides the line about use.
  return (
    <li className={lists.box}>
      <div className={css.inviteHead}>
        <strong className={css.code} translate="no">
          {invite.kod || UNKNOWN}
        </strong>
        <Badge tone={status?.tone}>{status ? t(status.key) : invite.durum}</Badge>
      </div>
      <p translate="no">{invite.adSoyad || UNKNOWN}</p>
      <p translate="no">{invite.email || UNKNOWN}</p>
      <div className={css.chips} translate="no">
        <Badge tone="slate">{departmentOf(invite)}</Badge>
        <Badge tone="slate">{invite.sirketAdi || companyName || t('corporateDashboard.fallbacks.company')}</Badge>
      </div>
      <p className={lists.note}>
        {t('corporateDashboard.labels.created')}: {formatDate(invite.created_at)}
      </p>
      {invite.redeemed_at && (
        <p className={lists.note}>
          {t('corporateDashboard.labels.used')}: {formatDate(invite.redeemed_at)}
        </p>
      )}
    </li>
  );
}
