import { i18n, rememberLanguage } from '../../core/i18n/i18n.ts';
import { navigationRef } from '../../core/navigation/routes.ts';
import { ask } from '../../phone/ask.ts';
import { phone, type Subscription } from '../../phone/index.ts';

/** Says why, when it cannot be loaded now. */
export async function loadNewVersion(): Promise<boolean> {
  try {
    if (await phone.installation?.loadNewVersion()) return true;
    await phone.dialogs.alert(i18n.t('app.update.unfinishedTitle'), i18n.t('app.update.unfinished'));
  } catch (error) {
    console.warn('[Update] not loaded:', error);
    await phone.dialogs.alert(i18n.t('app.offline.title'), i18n.t('app.offline.tryAgain'));
  }
  return false;
}

/** Resolves with whether the user accepts it. */
const offerReload = (why = '') =>
  ask(i18n.t('app.update.ready'), why, [
    { text: i18n.t('app.update.later'), style: 'cancel' },
    { text: i18n.t('app.update.reload'), value: true },
  ]);

/** A new version waits until the user accepts it, and until no tab has anything to lose. */
export const offerUpdates = (): Subscription | undefined =>
  phone.installation?.onNewVersion(async () => {
    do {
      await formsLeft();
      await phone.installation?.untilNothingIsOpen();
    } while ((await offerReload()) && !(await loadNewVersion()));
  });

/** For what the user has chosen and this version no longer finds. A language is then the one after the update. */
export const offerNeededUpdates = (): Subscription =>
  phone.events.on('ve_update_needed', async ({ language }) => {
    if (!(await offerReload(i18n.t('app.update.neededFile')))) return;
    if (language) await rememberLanguage(language);
    if (!(await loadNewVersion()) && language) await rememberLanguage(i18n.language);
  });

/** Whoever loses the network before all is stored must not close the app. */
export const warnWhileInstalling = (): Subscription =>
  phone.network.onChange((isConnected) => {
    if (!isConnected && phone.installation?.isInstalling()) phone.toasts.show(i18n.t('app.offline.installing'), 'long');
  });

/** Resolves when no open screen has a field: the reload would empty it. */
async function formsLeft(): Promise<void> {
  while (document.querySelector('[data-screen] :is(input, textarea)')) {
    await new Promise<void>((resolve) => {
      const stop = navigationRef.addListener('state', () => {
        stop();
        resolve();
      });
    });
  }
}
