/*
 * Shows how a payment ended: paid, failed or not yet confirmed. The params are a `PaymentResult`,
 * which picks the look and may bring its own message. While the payment is unconfirmed, the screen
 * keeps listening for the user's return and also offers a check by hand. Either way a settled
 * outcome replaces the screen with a new one of the same route.
 */
import { mdiCheckCircle, mdiClockOutline, mdiCloseCircle } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { type ScreenProps, useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { Icon } from '../../ui/layout/Icon.tsx';
import css from '../../ui/layout/MessageView.module.css';
import { checkPayment, type OpenPayment } from './donationService.ts';
import { usePaymentReturn } from './usePaymentReturn.ts';

/**
 * `tone` is also part of the CSS variable names, `--success` and `--success-soft` for example, so
 * a new tone needs both variables. `text` stands in when the result has no message; a paid result
 * without one shows no paragraph.
 */
const LOOKS = {
  paid: { icon: mdiCheckCircle, tone: 'success', title: 'paymentResult.successTitle', text: undefined },
  failed: {
    icon: mdiCloseCircle,
    tone: 'warning',
    title: 'paymentResult.failedTitle',
    text: 'paymentResult.genericError',
  },
  unconfirmed: {
    icon: mdiClockOutline,
    tone: 'blue',
    title: 'app.nutrition.payment.unconfirmedTitle',
    text: 'app.nutrition.payment.unconfirmedBody',
  },
};

export default function OdemeSonuc({ route }: ScreenProps<'OdemeSonuc'>) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const { basarili, odemeId, mesaj, unconfirmed } = route.params ?? {};
  const checking = useBusy();
  // For a settled payment this is undefined, and the hook then registers no listeners.
  usePaymentReturn(unconfirmed);
  // `basarili` is looked at first, then `unconfirmed`. Missing params leave both undefined and so
  // show the failed look.
  const { icon, tone, title, text } = LOOKS[basarili ? 'paid' : unconfirmed ? 'unconfirmed' : 'failed'];

  // A payment that is still open leaves the screen as it is and repeats its title in a toast. The
  // focus check matters because `usePaymentReturn` may have replaced the screen while this request
  // was running.
  async function checkAgain(payment: OpenPayment) {
    const result = await checkPayment(payment);
    if (result.unconfirmed) phone.toasts.show(t(title), 'short');
    else if (navigation.isFocused()) navigation.replace('OdemeSonuc', result);
  }

  return (
    <main className={css.page} style={{ background: `linear-gradient(var(--${tone}-soft) 70%, transparent)` }}>
      <div className={css.card}>
        <span style={{ color: `var(--${tone})` }}>
          <Icon path={icon} size={64} />
        </span>
        <h1 className={css.title}>{t(title)}</h1>
        {(mesaj || text) && <p className={css.body}>{mesaj || t(text as string)}</p>}
        {basarili && odemeId && <small className={css.body}>{t('paymentResult.idValue', { id: odemeId })}</small>}
        {unconfirmed && (
          <RaisedButton wide busy={checking.isBusy} onClick={() => checking.run(() => checkAgain(unconfirmed))}>
            {t('app.nutrition.payment.checkAgain')}
          </RaisedButton>
        )}
        <RaisedButton
          wide
          tone={unconfirmed ? 'light' : 'blue'}
          onClick={() => navigation.navigate('AnaSayfaCanliEntegre')}
        >
          {t('paymentResult.backHome')}
        </RaisedButton>
      </div>
    </main>
  );
}
