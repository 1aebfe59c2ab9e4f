/*
 * Sends a push message to all members and, in a separate part, looks up how one member's devices
 * are registered. Each half has its own form state and its own action, so a lookup does not
 * disturb a message being written or its outcome. Answers that the server reports as errors but
 * that are ordinary results, such as no active devices or an unknown member, are turned into
 * outcomes here; other errors go on to the action, which has a general failure text.
 */
import { mdiSendOutline } from '@mdi/js';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDateTime, UNKNOWN } from '../../core/i18n/format.ts';
import { EmailField } from '../../ui/forms/EmailField.tsx';
import { Form } from '../../ui/forms/Form.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { TextField } from '../../ui/forms/TextField.tsx';
import { useForm } from '../../ui/hooks/useForm.ts';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import lists from '../lists.module.css';
import { OutcomeLine, useAction } from '../Outcome.tsx';
import { reasonOf } from '../serverCalls.ts';
import { statusText } from './memberStatus.ts';
import css from './panel.module.css';
import { type BroadcastCounts, judgeBroadcast } from './panelRules.ts';
import { checkPushStatus, type PushDebugResult, sendBroadcast } from './panelService.ts';
import { useEdits } from './useEdits.ts';

/**
 * Last parts of translation keys. The translated text is also the React key of its button, so the
 * templates must differ from each other in each language.
 */
const TEMPLATES = ['calorie', 'steps', 'sugar', 'evening'];
/** What fits into a push in every script. */
const MAX_TITLE_LENGTH = 65;
const MAX_MESSAGE_LENGTH = 500;

export function PushCard() {
  const { t } = useTranslation();
  // The title starts with a translated default but the message starts empty, so nothing can be
  // sent before someone types a message or picks a template.
  const form = useEdits({ title: t('adminDashboard.push.defaultTitle'), body: '' });
  const broadcast = useAction(t('adminDashboard.push.failed'));

  const handleSendBroadcastPush = () =>
    broadcast.run(async () => {
      // The trimmed texts are both tested and sent, so a message of spaces counts as missing.
      const [title, body] = [form.texts.title.trim(), form.texts.body.trim()];
      if (!title || !body) return { tone: 'danger', text: t('adminDashboard.push.required') };
      // Having no active device is an answer and not a failure. It becomes a count of zeros and is
      // judged like any other result, while other errors are thrown again and end in the action's
      // failure text.
      const counts: BroadcastCounts = await sendBroadcast(title, body).catch((error) => {
        if (reasonOf(error) !== 'no_active_devices') throw error;
        return { users: 0, devices: 0, sent: 0, failed: 0 };
      });
      const { devices, sent } = counts;
      // Has to come before the judging, because the counts are not final yet: 40 sent out of 100
      // devices is progress here, not a broadcast that missed 60.
      if (counts.isUnderWay) return { tone: 'info', text: t('app.admin.pushUnderWay', { devices, sent }) };
      // The judgement picks the wording and the tone together, and the translation gets all the
      // counts to fill in.
      const { key, tone } = judgeBroadcast(counts);
      return { tone, text: t(`adminDashboard.push.${key}`, counts) };
    });

  // Picking a template replaces the whole message, including text already typed, and it can still
  // be edited before sending. The device check at the end brings a form of its own, which HTML
  // would not allow inside another form.
  return (
    <SectionCard title={t('adminDashboard.push.title')} hint={t('adminDashboard.push.hint')}>
      <div className={css.templates}>
        {TEMPLATES.map((name) => t(`adminDashboard.push.templates.${name}`)).map((text) => (
          <button key={text} type="button" className={css.template} onClick={() => form.field('body').onChange(text)}>
            {text}
          </button>
        ))}
      </div>
      {/* No form: Enter in the title must not send to every member. */}
      <TextField
        label={t('adminDashboard.push.titlePlaceholder')}
        maxLength={MAX_TITLE_LENGTH}
        {...form.field('title')}
      />
      <TextField
        label={t('adminDashboard.push.bodyPlaceholder')}
        lines={3}
        maxLength={MAX_MESSAGE_LENGTH}
        {...form.field('body')}
      />
      <p className={lists.note}>{t('app.admin.pushOnce')}</p>
      <RaisedButton
        icon={mdiSendOutline}
        busy={broadcast.isBusy}
        busyLabel={t('adminDashboard.actions.sending')}
        onClick={handleSendBroadcastPush}
      >
        {t('adminDashboard.actions.sendBulkPush')}
      </RaisedButton>
      <OutcomeLine of={broadcast.outcome} />
      <PushCheck />
    </SectionCard>
  );
}

/**
 * Keeps the answer apart from the outcome: the outcome is one line with a verdict, the answer
 * fills the boxes below it.
 */
function PushCheck() {
  const { t } = useTranslation();
  const form = useForm({ email: '' });
  const [result, setResult] = useState<PushDebugResult>();
  const check = useAction(t('adminDashboard.push.debug.failed'));

  const handleDebugPushUser = () =>
    check.run(async () => {
      // Case and outer blanks are dropped before the lookup, and the messages show the address in
      // this form too.
      const email = form.texts.email.trim().toLowerCase();
      // Cleared before anything else can return, so the devices of the member looked up before do
      // not stand under the outcome of a new check, not even when the field is blank.
      setResult(undefined);
      if (!email) return { tone: 'danger', text: t('adminDashboard.push.debug.required') };
      try {
        const found = await checkPushStatus(email);
        setResult(found);
        // What counts is an active token, not just a token: with three tokens and none active the
        // outcome is a warning, and the boxes still list all three.
        return found.activeTokenCount > 0
          ? { tone: 'success', text: t('adminDashboard.push.debug.success', { email, ...countsOf(found) }) }
          : { tone: 'warning', text: t('adminDashboard.push.debug.noActiveTokens', { email }) };
      } catch (error) {
        // An unknown address is an expected answer and gives a warning. The result is still
        // undefined at this point, so no boxes appear with it.
        if (reasonOf(error) !== 'user_not_found') throw error;
        return { tone: 'warning', text: t('adminDashboard.push.debug.userNotFound', { email }) };
      }
    });

  // A member without tokens gets the summary box alone. A token that names no platform is shown as
  // 'android', while its other missing texts show UNKNOWN.
  return (
    <Form form={form} onSubmit={handleDebugPushUser}>
      <div>
        <h3 className={lists.heading}>{t('adminDashboard.push.debug.title')}</h3>
        <p className={lists.note}>{t('adminDashboard.push.debug.hint')}</p>
      </div>
      <EmailField label={t('adminDashboard.push.debug.emailPlaceholder')} autoComplete="off" {...form.field('email')} />
      <RaisedButton
        type="submit"
        look="soft"
        tone="light"
        busy={check.isBusy}
        busyLabel={t('adminDashboard.actions.sending')}
      >
        {t('adminDashboard.push.debug.action')}
      </RaisedButton>
      <OutcomeLine of={check.outcome} />
      {result && (
        <div className={lists.box}>
          <strong translate="no">{result.user.name || result.user.email}</strong>
          <p>{t('adminDashboard.push.debug.summary', countsOf(result))}</p>
          <p>{t('adminDashboard.push.debug.userStatus', { status: statusText(result.user.status) })}</p>
        </div>
      )}
      {result?.tokens.map((token) => (
        <div key={token.id} className={lists.box}>
          <strong>
            {t(token.isActive ? 'adminDashboard.push.debug.tokenActive' : 'adminDashboard.push.debug.tokenInactive')} •{' '}
            {token.platform || 'android'}
          </strong>
          <p>{t('adminDashboard.push.debug.tokenSuffix', { suffix: token.tokenSuffix || UNKNOWN })}</p>
          <p>{t('adminDashboard.push.debug.deviceName', { name: token.deviceName || UNKNOWN })}</p>
          <p>{t('adminDashboard.push.debug.appBuild', { build: token.appBuild || UNKNOWN })}</p>
          <p>{t('adminDashboard.push.debug.lastSeenAt', { date: formatDateTime(token.lastSeenAt) })}</p>
        </div>
      ))}
    </Form>
  );
}

/**
 * Gives the counts the names that the translations use: 2 active of 5 tokens becomes active 2 and
 * total 5. It can stand below its callers because they run only when the component renders or the
 * form is sent, after the module has been evaluated.
 */
const countsOf = (result: PushDebugResult) => ({ active: result.activeTokenCount, total: result.tokenCount });
