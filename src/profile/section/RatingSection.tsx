/*
 * Lets the user pick a star rating, shown out of 5, and saves it under their id. The choice stays
 * in component state until the button is pressed. `run` wraps the save, and `isBusy` locks the
 * stars meanwhile.
 */
import { mdiCheck } from '@mdi/js';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { saveExitRating } from '../../core/records/social/stories.ts';
import { getCurrentUser } from '../../core/session/session.ts';
import { phone } from '../../phone/index.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { StarRating } from '../../ui/forms/StarRating.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import css from './ProfilBolumDetayi.module.css';

export function RatingSection() {
  const { t } = useTranslation();
  // Saving without touching the stars stores a 5.
  const [rating, setRating] = useState(5);
  const { isBusy, run } = useBusy();
  const question = t('profileDetail.ratingQuestion');

  async function saveAppRating() {
    // Finding the user is inside the `try` too, so its failure gets the same dialog as a failed
    // save.
    try {
      await saveExitRating({ userId: (await getCurrentUser()).id, rating });
      void phone.dialogs.alert(t('profileDetail.thanksTitle'), t('profileDetail.ratingSavedBody', { rating }));
    } catch (error) {
      console.warn('[Profile] rating not saved:', error);
      // Neither dialog is awaited, so the busy state does not last until the user closes it. The
      // chosen stars stay for another try.
      void phone.dialogs.alert(t('profileDetail.ratingSaveFailedTitle'), t('profileDetail.tryAgain'));
    }
  }

  return (
    <SectionCard title={question}>
      <StarRating label={question} rating={rating} disabled={isBusy} onRate={setRating} />
      <p className={css.rating}>{`${rating}/5`}</p>
      <RaisedButton
        wide
        icon={mdiCheck}
        busy={isBusy}
        busyLabel={t('profileDetail.saving')}
        onClick={() => run(saveAppRating)}
      >
        {t('profileDetail.saveRating')}
      </RaisedButton>
    </SectionCard>
  );
}
