import { registerSW } from 'virtual:pwa-register';
import { i18n } from '../../core/i18n/i18n.ts';
import { navigationRef } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';

/** Registers the service worker, for use without a network. A new version waits until the user accepts it. */
export function offerUpdates(): void {
  let registration: ServiceWorkerRegistration | undefined;
  const update = registerSW({
    onRegisteredSW(_address, registered) {
      registration = registered;
    },
    async onNeedRefresh() {
      await formsLeft();
      void phone.dialogs.alert(i18n.t('app.update.ready'), undefined, [
        { text: i18n.t('app.update.later'), style: 'cancel' },
        { text: i18n.t('app.update.reload'), onPress: install },
      ]);
    },
  });

  const install = () => {
    // The library reloads only a page that had a service worker from its start: not that of a first visit.
    registration?.waiting?.addEventListener('statechange', ({ target }) => {
      if ((target as ServiceWorker).state === 'activated') location.reload();
    });
    void update();
  };
}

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
