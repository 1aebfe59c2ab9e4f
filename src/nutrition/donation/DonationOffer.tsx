/*
 * Prices a meal as a donation, lets the user choose the charity and passes the result on as params
 * of the `BagisOdeme` screen. Nothing is stored or sent to the server here; the payment starts on
 * that next screen.
 */
import { mdiHandHeartOutline } from '@mdi/js';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { BAGIS_KURUMLARI } from '../../shared/charities.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { MenuPicker } from '../../ui/pickers/MenuPicker.tsx';
import { walkFor } from '../burnWalk.ts';
import css from '../nutrition.module.css';
import { charityLabel, hesaplaYemekBagisi, type Meal } from './donationRules.ts';

/** Offers to give the meal's price to a charity instead of eating it. */
export function DonationOffer({ meal }: { meal: Meal }) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  // A hamburger of 550 kcal and 250 g gives 55 + 99 + 30, plus 35 for its kind: 219, rounded to
  // 220 lira.
  const { amount, charityName: suggested } = hesaplaYemekBagisi(meal);
  // The suggestion is taken on the first render only, so the user's pick survives when the
  // component renders again with another meal.
  const [charityName, setCharityName] = useState(suggested);
  // Used as the hint here and sent along, so the payment screen shows the same sentence.
  const note = t('app.nutrition.donation.note');
  const { food, calories } = meal;
  const estimatedMinutes = walkFor(calories).minutes;
  return (
    <SectionCard title={t('donation.alternativeTitle')} hint={note}>
      <p className={css.amount}>{t('app.nutrition.donation.lira', { amount: formatNumber(amount) })}</p>
      <MenuPicker<string>
        caption={t('donation.charityLabel')}
        options={BAGIS_KURUMLARI.map(({ name }) => ({ value: name, label: charityLabel(name, t) }))}
        selected={charityName}
        onSelect={setCharityName}
      />
      <RaisedButton
        wide
        look="soft"
        tone="light"
        icon={mdiHandHeartOutline}
        onClick={() =>
          navigation.navigate('BagisOdeme', { food, calories, amount, estimatedMinutes, charityName, note })
        }
      >
        {t('hungry.donateInstead')}
      </RaisedButton>
    </SectionCard>
  );
}
