import { registerSW } from 'virtual:pwa-register';
import { i18n } from '../../core/i18n/i18n.ts';
import { phone } from '../../phone/index.ts';

/** Registers the service worker, for use without a network. A new version waits until the user accepts it. */
export function offerUpdates(): void {
  const update = registerSW({
    onNeedRefresh() {
      void phone.dialogs.alert(i18n.t('app.update.ready'), undefined, [
        { text: i18n.t('app.update.later'), style: 'cancel' },
        { text: i18n.t('app.update.reload'), onPress: () => void update() },
      ]);
    },
  });
}
