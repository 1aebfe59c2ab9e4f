import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatLocalDateKey } from '../../core/day/businessDay.ts';
import {
  buildChallengeDateOptions,
  padChallengeDatePart,
  parseChallengeDateTimeInput,
  setChallengeDatePart,
  setChallengeTimePart,
} from '../../core/day/challengeDateTime.ts';
import { formatDate, formatDateTime } from '../../core/i18n/format.ts';
import { phone } from '../../phone/index.ts';
import { RaisedButton } from '../forms/RaisedButton.tsx';
import { Modal } from '../layout/Modal.tsx';
import css from './DateTimePicker.module.css';
import { PickerField } from './PickerField.tsx';

interface DateTimePickerProps {
  caption: string;
  /** "YYYY-MM-DD HH:mm" in local time, like `after`. */
  value: string;
  /** For an end: only later times can be picked. */
  after?: string;
  onSelect: (value: string) => void;
}

const HOURS = Array.from({ length: 24 }, (_, i) => i);
const MINUTES = Array.from({ length: 12 }, (_, i) => i * 5);

function formatChallengeDisplayValue(text: string): string {
  const date = parseChallengeDateTimeInput(text);
  return date ? formatDateTime(date) : text;
}

/** A button with a date and time that opens a sheet of the next 30 days, the hours and the minutes in fives. */
export function DateTimePicker(props: DateTimePickerProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <PickerField
        caption={props.caption}
        value={formatChallengeDisplayValue(props.value)}
        onClick={() => setIsOpen(true)}
      />
      {isOpen && <DateTimeSheet {...props} close={() => setIsOpen(false)} />}
    </>
  );
}

function DateTimeSheet({
  caption,
  value: initial,
  after = '',
  onSelect,
  close,
}: DateTimePickerProps & { close: () => void }) {
  const { t } = useTranslation();
  const [value, setValue] = useState(initial);
  const [days] = useState(() => buildChallengeDateOptions());
  const sheet = useRef<HTMLDivElement>(null);
  const date = parseChallengeDateTimeInput(value);
  const hour = date?.getHours() ?? 12;
  const minute = date?.getMinutes() ?? 0;

  useEffect(() => {
    // Each list scrolls by itself: `scrollIntoView` would move the sheet too.
    for (const chosen of sheet.current?.querySelectorAll<HTMLElement>('[aria-pressed="true"]') ?? []) {
      const list = chosen.parentElement as HTMLElement;
      list.scrollLeft = chosen.offsetLeft - (list.clientWidth - chosen.offsetWidth) / 2;
      list.scrollTop = chosen.offsetTop - (list.clientHeight - chosen.offsetHeight) / 2;
    }
  }, []);

  const confirm = () => {
    if (value <= after) {
      void phone.dialogs.alert(t('profileScreen.challengeEndInvalidTitle'), t('profileScreen.challengeEndInvalidBody'));
      return;
    }
    onSelect(value);
    close();
  };

  const dayLabel = (day: Date, index: number) =>
    [t('app.dateTime.today'), t('app.dateTime.tomorrow')][index] ?? formatDate(day, { weekday: 'short' });

  const column = (label: string, options: number[], selected: number, valueWith: (option: number) => string) => (
    <fieldset aria-label={label}>
      <div className={css.column}>
        {options.map((option) => (
          <button
            key={option}
            type="button"
            className={css.option}
            aria-pressed={option === selected}
            disabled={valueWith(option) <= after}
            onClick={() => setValue(valueWith(option))}
          >
            {padChallengeDatePart(option)}
          </button>
        ))}
      </div>
    </fieldset>
  );

  return (
    <Modal
      kind="sheet"
      title={caption}
      subtitle={formatChallengeDisplayValue(value)}
      onClose={close}
      actions={
        <>
          <RaisedButton look="soft" tone="light" onClick={close}>
            {t('common.cancel')}
          </RaisedButton>
          <RaisedButton onClick={confirm}>{t('common.select')}</RaisedButton>
        </>
      }
    >
      <div ref={sheet} className={css.sheet}>
        <fieldset>
          <legend className={css.legend}>{t('common.date')}</legend>
          <div className={css.days}>
            {days.map((day, index) => {
              const dayKey = formatLocalDateKey(day);
              return (
                <button
                  key={dayKey}
                  type="button"
                  className={css.day}
                  aria-pressed={value.startsWith(dayKey)}
                  disabled={dayKey < after.slice(0, dayKey.length)}
                  onClick={() => setValue(setChallengeDatePart(value, day))}
                >
                  <span>{dayLabel(day, index)}</span>
                  <strong>{padChallengeDatePart(day.getDate())}</strong>
                  <span>{formatDate(day, { month: 'short' })}</span>
                </button>
              );
            })}
          </div>
        </fieldset>
        <fieldset>
          <legend className={css.legend}>{t('common.time')}</legend>
          <div className={css.time}>
            {column(t('app.dateTime.hour'), HOURS, hour, (option) => setChallengeTimePart(value, option, minute))}
            <span aria-hidden="true">:</span>
            {column(t('app.dateTime.minute'), MINUTES, minute, (option) => setChallengeTimePart(value, hour, option))}
          </div>
        </fieldset>
      </div>
    </Modal>
  );
}
