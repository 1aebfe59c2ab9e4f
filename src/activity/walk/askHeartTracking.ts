import { i18n } from '../../core/i18n/i18n.ts';
import { phone } from '../../phone/index.ts';

/**
 * Asks whether the walk is to record the heart rate. Back closes the question without an answer. Without a health store
 * there is no watch to read, and nothing to ask.
 */
export function askHeartTracking(onAnswer: (isWanted: boolean) => void): void {
  const buttons = [
    { text: i18n.t('app.home.heartNo'), onPress: () => onAnswer(false) },
    { text: i18n.t('app.home.heartYes'), onPress: () => onAnswer(true) },
  ];
  if (phone.VelmoraHealthConnect)
    void phone.dialogs.alert(i18n.t('app.home.heartTitle'), i18n.t('app.home.heartBody'), buttons);
  else onAnswer(false);
}
