import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type ChallengePeriod, defaultChallengePeriod, withChallengeStart } from '../../core/day/challengeDateTime.ts';
import { ChoiceChips } from '../forms/ChoiceChips.tsx';
import { Form } from '../forms/Form.tsx';
import { RaisedButton } from '../forms/RaisedButton.tsx';
import { TextField } from '../forms/TextField.tsx';
import { useForm } from '../hooks/useForm.ts';
import { useMinute } from '../hooks/useMinute.ts';
import { Icon } from '../layout/Icon.tsx';
import { DateTimePicker } from '../pickers/DateTimePicker.tsx';
import css from './ChallengeForm.module.css';
import { CHALLENGE_ACTIVITY_TYPES, describeActivity } from './challengeActivities.ts';
import { periodLabel } from './periodLabel.ts';

interface ChallengeFormProps {
  /** Checks and saves. Resolves with whether it did; the form then starts over. */
  onCreate: (input: ChallengePeriod & { title: string; activityType: string }) => Promise<boolean>;
}

/** Title, activity, start and end of a new challenge. It belongs in a `SectionCard`. */
export function ChallengeForm({ onCreate }: ChallengeFormProps) {
  const { t } = useTranslation();
  const form = useForm({ title: '' });
  const [activityType, setActivityType] = useState('Yuruyus');
  // Until the user picks a time, it moves on with the clock. A picked end keeps its start, which would pass it.
  const [picked, setPicked] = useState<Partial<ChallengePeriod>>({});
  const now = useMinute();
  const { start, end } = { ...defaultChallengePeriod(now), ...picked };
  const period = picked.end ? { start, end } : withChallengeStart({ start, end }, start);

  const create = async () => {
    if (!(await onCreate({ title: form.texts.title, activityType, ...period }))) return;
    form.write({ title: '' });
    setPicked({});
  };

  return (
    <Form form={form} onSubmit={() => form.send(create)}>
      <TextField
        {...form.field('title')}
        label={t('profileScreen.challengeTitlePlaceholder')}
        dir="auto"
        autoComplete="off"
      />
      <div className={css.activity}>
        <p className={css.label}>{t('profileScreen.challengeActivityType')}</p>
        <ChoiceChips
          sideways
          label={t('profileScreen.challengeActivityType')}
          chips={CHALLENGE_ACTIVITY_TYPES.map(({ key, icon }) => ({
            value: key,
            label: describeActivity(key, t).name,
            picture: <Icon path={icon} size={20} />,
          }))}
          selected={activityType}
          onSelect={setActivityType}
        />
        <p className={css.hint}>{t('profileScreen.challengePickerHint')}</p>
      </div>
      <DateTimePicker
        caption={periodLabel('Start', t)}
        value={period.start}
        onSelect={(time) => setPicked(picked.end ? withChallengeStart(period, time) : { start: time })}
      />
      <DateTimePicker
        caption={periodLabel('End', t)}
        value={period.end}
        after={period.start}
        onSelect={(time) => setPicked({ start, end: time })}
      />
      <RaisedButton wide type="submit" busy={form.isBusy} busyLabel={t('profileScreen.adding')}>
        {t('profileScreen.challengeAddButton')}
      </RaisedButton>
    </Form>
  );
}
