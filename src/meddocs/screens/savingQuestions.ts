import { i18n } from '../../core/i18n/i18n.ts';
import type { MedicationRecord } from '../../core/records/meddocs/documentTypes.ts';
import { type DialogButton, phone } from '../../phone/index.ts';
import { soundsWeekly } from '../analysis/weeklyMedicines.ts';
import { frequencyOf } from '../reminders/doseSchedule.ts';
import { findSameRinging } from '../reminders/medicineService.ts';

interface Answer<T> extends Pick<DialogButton, 'text' | 'style'> {
  value: T;
}

/** Resolves with the value of the button pressed, and with undefined when the user goes back to the form. */
async function ask<T>(title: string, body: string, answers: Answer<T>[]): Promise<T | undefined> {
  let answer: T | undefined;
  const buttons = answers.map(({ value, ...button }) => ({
    ...button,
    onPress: () => {
      answer = value;
    },
  }));
  await phone.dialogs.alert(title, body, [{ text: i18n.t('common.cancel'), style: 'cancel' }, ...buttons]);
  return answer;
}

/**
 * What only the user can know before a medicine rings: whether it is really taken more than once a week, and whether it
 * takes the place of one that rings under the same name. Returns null when the user goes back to the form.
 */
export async function askBeforeRinging(ilac: MedicationRecord): Promise<{ replacedId?: string } | null> {
  const { t } = i18n;
  const name = ilac.ilacAdi;
  const frequency = frequencyOf(ilac.kullanimSikligi);
  const isWeekly = soundsWeekly(`${name} ${ilac.doz ?? ''} ${ilac.dozBirimi ?? ''}`);
  const warning = isWeekly ? t('app.meddocs.weekly.body', { name }) : '';
  if (frequency !== 'weekly' && isWeekly) {
    const text = t('app.meddocs.weekly.save', { frequency: t(`app.meddocs.frequency.${frequency}`) });
    const answers = [{ text, style: 'destructive' as const, value: true }];
    const isSure = await ask(t('app.meddocs.weekly.title'), warning, answers);
    if (!isSure) return null;
  }
  const same = await findSameRinging(ilac);
  if (same.length === 0) return {};
  const body = `${t('app.meddocs.same.body', { name })} ${warning}`.trim(); // two of them ring on two days of a week
  const answer = await ask<{ replacedId?: string }>(t('app.meddocs.same.title'), body, [
    ...same.map((old) => ({
      text: t('app.meddocs.same.replace', { name: old.ilacAdi, times: old.saatler.join(', ') }),
      value: { replacedId: old.id },
    })),
    { text: t('app.meddocs.same.both'), value: {} },
  ]);
  return answer ?? null;
}
