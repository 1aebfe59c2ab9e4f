/*
 * Shows the donation that arrives in the route's params and starts its payment when the user
 * agrees. `startDonation` answers with either a page or a failure, and each leads to its own
 * screen: the payment page or the result. Without a donation the screen offers the way to the
 * photo instead. A demo user sees a hint about signing in where the pay button would be.
 */
import { mdiCreditCardOutline } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { type ScreenProps, useAppNavigation } from '../../core/navigation/routes.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { AccountHint } from '../../ui/layout/AccountHint.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { HeroCard } from '../../ui/layout/HeroCard.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import css from '../nutrition.module.css';
import { charityLabel } from './donationRules.ts';
import { startDonation } from './donationService.ts';

export default function BagisOdemeEkrani({ route: { params: donation } }: ScreenProps<'BagisOdeme'>) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const starting = useBusy();
  // Read for its `demo` flag alone. Until the user has been read the flag is undefined, and the
  // pay button is shown.
  const user = useScreenData({ read: async (current) => current });

  // Covers missing params as well as an amount of 0. It has to stay below the hooks, because React
  // needs the same hooks in the same order on every render.
  if (!donation?.amount) {
    const takePhoto = <RaisedButton onClick={() => navigation.navigate('FotoYukle')}>{t('photo.title')}</RaisedButton>;
    return (
      <ScreenBody title={t('donation.alternativeTitle')}>
        <SectionCard>
          <EmptyState picture="💝" text={t('photo.noPhotoBody')} action={takePhoto} />
        </SectionCard>
      </ScreenBody>
    );
  }

  // Runs through `starting.run`, so the button is busy while the server is asked. A failure comes
  // back as a value with its message, which is why a refused start needs no catch here.
  const pay = async () => {
    // When this resolves with a page, the payment has already been written to the store, or the
    // failed write logged. Leaving the screen meanwhile therefore skips the navigation but not the
    // record that a returning link is matched against.
    const started = await startDonation(donation);
    if (!navigation.isFocused()) return; // who has gone back wants no payment page
    if ('page' in started) navigation.navigate('OdemeWebView', started.page);
    else navigation.navigate('OdemeSonuc', started.failure);
  };
  const { food } = donation;
  // Formatted for display only; `startDonation` gets the plain numbers from `donation`.
  const [amount, calories] = [formatNumber(donation.amount), formatNumber(donation.calories)];

  return (
    <ScreenBody narrow>
      <HeroCard
        eyebrow={t('app.nutrition.donation.eyebrow')}
        figure={t('app.nutrition.donation.lira', { amount })}
        headline={charityLabel(donation.charityName, t)}
      >
        <p>{t('app.nutrition.donation.summary', { food, amount, calories })}</p>
      </HeroCard>
      <SectionCard title={t('app.nutrition.donation.summaryTitle')}>
        <ValueRows>
          <ValueRow label={t('hungry.foodLabel')} value={food} />
          <ValueRow label={t('app.nutrition.donation.calories')} value={`${calories} ${t('common.kcal')}`} />
          <ValueRow
            label={t('app.nutrition.donation.walk')}
            value={`${formatNumber(donation.estimatedMinutes)} ${t('world.units.minute')}`}
          />
        </ValueRows>
        <p className={css.text}>{donation.note || t('app.nutrition.donation.note')}</p>
      </SectionCard>
      {user.data?.demo ? (
        <AccountHint text={t('app.nutrition.payment.signIn')} />
      ) : (
        <RaisedButton wide icon={mdiCreditCardOutline} busy={starting.isBusy} onClick={() => starting.run(pay)}>
          {t('app.nutrition.donation.pay')}
        </RaisedButton>
      )}
      <RaisedButton wide look="soft" tone="light" onClick={() => navigation.canGoBack() && navigation.goBack()}>
        {t('paymentWeb.cancelAndBack')}
      </RaisedButton>
    </ScreenBody>
  );
}
