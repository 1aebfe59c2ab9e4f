import { i18n } from '../../core/i18n/i18n.ts';
import { phone, STORAGE_FULL_EVENT, type Subscription } from '../../phone/index.ts';

const tell = (textKey: string) => phone.dialogs.alert(i18n.t('app.storage.title'), i18n.t(textKey));

/** Says in plain words when the phone keeps nothing: it refuses to, or it is full. One dialog at a time. */
export function reportStorageProblems(): Subscription {
  let isTelling = false;
  void phone.store.problem?.().then((problem) => {
    if (problem) void tell(`app.storage.${problem}`);
  });
  return phone.events.on(STORAGE_FULL_EVENT, async () => {
    if (isTelling) return;
    isTelling = true;
    await tell('app.storage.full');
    isTelling = false;
  });
}
