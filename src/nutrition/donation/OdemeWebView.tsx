/*
 * Stays on screen while the user pays in the browser. An effect opens the page, and `page` follows
 * that attempt and picks the texts. The outcome comes through `usePaymentReturn` or through the
 * button that leaves, and both ask the server before they replace this screen with `OdemeSonuc`.
 * Params without a link or a payment id lead to a short notice instead.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type ScreenProps, useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { LoadingState } from '../../ui/layout/LoadingState.tsx';
import css from '../../ui/layout/MessageView.module.css';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { checkPayment } from './donationService.ts';
import { usePaymentReturn } from './usePaymentReturn.ts';

/** Opens the payment page in the browser and waits for the user's return. */
export default function OdemeWebView({ route }: ScreenProps<'OdemeWebView'>) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const { paymentPageUrl, odemeId, odemeBaslik, odemeAltMetin, successMessage } = route.params ?? {};
  const [page, setPage] = useState<'opening' | 'open' | 'failed'>('opening');
  const leaving = useBusy();
  // Called before the early return below because hooks may not be skipped between renders. Without
  // an `odemeId` it does nothing.
  usePaymentReturn({ odemeId, successMessage });

  // Serves both the effect and the reopen button, so it goes back to 'opening' first; that also
  // clears the error line of an earlier failed attempt.
  async function open() {
    if (!paymentPageUrl) return;
    setPage('opening');
    try {
      // Resolving means that the page was opened, not that anything was paid.
      await phone.links.open(paymentPageUrl);
      setPage('open');
    } catch (error) {
      console.warn('Odeme sayfasi acilamadi:', error);
      setPage('failed');
    }
  }
  // `open` is a new function on every render. As a dependency of the effect it would open the
  // browser again after each `setPage`; as an effect event it leaves the URL as the only trigger.
  const openByItself = useEffectEvent(open);
  useEffect(() => {
    if (paymentPageUrl) void openByItself();
  }, [paymentPageUrl]);

  if (!paymentPageUrl || !odemeId) {
    // The same text goes to the result screen, which would otherwise show its general error.
    const mesaj = t('app.nutrition.payment.noLink');
    return (
      <main className={css.page}>
        <div className={css.card}>
          <h1 className={css.title}>{t('app.nutrition.payment.notStarted')}</h1>
          <p className={css.body}>{mesaj}</p>
          <RaisedButton onClick={() => navigation.replace('OdemeSonuc', { basarili: false, mesaj })}>
            {t('paymentWeb.cancelAndBack')}
          </RaisedButton>
        </div>
      </main>
    );
  }

  // The user may have paid although no link came back.
  const leave = async () => {
    // Asks for the status without `cancels`, so a payment that is still open stays open, and the
    // result screen goes on listening for it.
    const result = await checkPayment({ odemeId, successMessage });
    const mesaj = result.mesaj ?? t('paymentWeb.cancelledInfo');
    // The listeners of `usePaymentReturn` may have replaced this screen during the request; a
    // second `replace` would then hit the wrong screen.
    if (navigation.isFocused()) navigation.replace('OdemeSonuc', { ...result, mesaj });
  };

  return (
    <main className={css.page}>
      <div className={css.card}>
        <h1 className={css.title}>{odemeBaslik ?? t('paymentWeb.title')}</h1>
        {page === 'failed' ? (
          <StatusLine tone="danger">{t('paymentWeb.openFailed')}</StatusLine>
        ) : (
          <>
            <p className={css.body}>
              {page === 'open'
                ? `${odemeAltMetin ?? ''} ${t('paymentWeb.waitingResult')}`
                : t('paymentWeb.redirecting')}
            </p>
            <LoadingState
              showLabel
              label={t(page === 'open' ? 'paymentWeb.awaitingStatus' : 'paymentWeb.openingStatus')}
            />
          </>
        )}
        <RaisedButton wide onClick={open}>
          {t('paymentWeb.reopenPayment')}
        </RaisedButton>
        <RaisedButton wide look="soft" tone="light" busy={leaving.isBusy} onClick={() => leaving.run(leave)}>
          {t('paymentWeb.cancelAndBack')}
        </RaisedButton>
      </div>
    </main>
  );
}
