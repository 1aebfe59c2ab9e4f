import { ACCOUNT_FULL_EVENT } from '../../core/clients/request.ts';
import { i18n, textsReady } from '../../core/i18n/i18n.ts';
import { phone, STORAGE_FULL_EVENT, type Subscription } from '../../phone/index.ts';

const tell = (textKey: string) => phone.dialogs.alert(i18n.t('app.storage.title'), i18n.t(textKey));

/**
 * Tells the user when the phone stores nothing, because it refuses or is full, and when the server's storage budget of
 * the account is used up. The latter happens at every flush, so it is said once until the next start.
 */
export function reportStorageProblems(): Subscription {
  let isTelling = false;
  void phone.store.problem?.().then((problem) => {
    if (problem) void tell(`app.storage.${problem}`);
  });
  const phoneFull = phone.events.on(STORAGE_FULL_EVENT, async () => {
    if (isTelling) return;
    isTelling = true;
    await tell('app.storage.full');
    isTelling = false;
  });
  const accountFull = phone.events.on(ACCOUNT_FULL_EVENT, async () => {
    accountFull.remove();
    await textsReady();
    await phone.dialogs.alert(i18n.t('app.server.storageFull'));
  });
  return {
    remove() {
      phoneFull.remove();
      accountFull.remove();
    },
  };
}
