import { i18n } from '../../core/i18n/i18n.ts';
import { pushRoute } from '../../core/navigation/routes.ts';
import { ask } from '../../phone/ask.ts';

/** For somebody who has used the app on another phone: without a word they would wait in vain for what is set up there. */
export async function offerToSetUp(): Promise<void> {
  const { t } = i18n;
  const route = await ask(t('app.account.newPhoneTitle'), t('app.account.newPhoneBody'), [
    { text: t('app.update.later'), style: 'cancel' },
    { text: t('app.signOut.medicines'), value: 'ReceteRaporTara' as const },
    { text: t('app.signOut.falls'), value: 'DusmeAlgilama' as const },
  ]);
  if (route) pushRoute(route);
}
