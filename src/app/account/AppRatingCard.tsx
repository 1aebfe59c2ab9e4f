import { mdiStar } from '@mdi/js';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { saveExitRating } from '../../core/records/social/stories.ts';
import { phone } from '../../phone/index.ts';
import { ButtonRow, RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { StarRating } from '../../ui/forms/StarRating.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import css from './HesabimEkrani.module.css';

export function AppRatingCard() {
  const { t } = useTranslation();
  const [rating, setRating] = useState<number | null>(null);
  const [isSaving, setSaving] = useState(false);

  const save = async (stars: number) => {
    setSaving(true);
    try {
      await saveExitRating({ userId: (await phone.store.get('userId')) || '0', rating: stars });
      setRating(null);
      const body = t('account.appRatingSavedBody', { rating: stars });
      void phone.dialogs.alert(t('account.appRatingSavedTitle'), body);
    } catch (error) {
      console.warn('[Account] rating not saved:', error);
      void phone.dialogs.alert(t('account.appRatingFailedTitle'), t('account.appRatingFailedBody'));
    }
    setSaving(false);
  };

  return (
    <SectionCard>
      <RaisedButton
        tone="light"
        look="soft"
        icon={mdiStar}
        aria-expanded={rating !== null}
        onClick={() => setRating(5)}
      >
        {t('profileScreen.rateApp')}
      </RaisedButton>
      {rating !== null && (
        <>
          <h2 className={css.question}>{t('account.appRatingTitle')}</h2>
          <StarRating label={t('account.appRatingTitle')} rating={rating} disabled={isSaving} onRate={setRating} />
          <p className={css.chosen} role="status">
            {t('profileScreen.logoutSelectedRating', { rating })}
          </p>
          <ButtonRow>
            <RaisedButton tone="light" disabled={isSaving} onClick={() => setRating(null)}>
              {t('common.cancel')}
            </RaisedButton>
            <RaisedButton busy={isSaving} busyLabel={t('profileScreen.saving')} onClick={() => save(rating)}>
              {t('account.saveRating')}
            </RaisedButton>
          </ButtonRow>
        </>
      )}
    </SectionCard>
  );
}
