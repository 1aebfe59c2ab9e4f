import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { ButtonRow, RaisedButton } from '../forms/RaisedButton.tsx';
import { SectionCard } from '../layout/SectionCard.tsx';
import css from './SaglikliGidaBilinciKart.module.css';
import { useQuizSummary } from './useQuizSummary.ts';

interface SaglikliGidaBilinciKartProps {
  userId?: string | number;
  /** Adds the note on how the score comes about. */
  detayli?: boolean;
}

/** A user's quiz totals, with the way into the quiz and its history. */
export function SaglikliGidaBilinciKart({ userId, detayli = false }: SaglikliGidaBilinciKartProps) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const { summary } = useQuizSummary(String(userId || '0'));
  return (
    <SectionCard title={`🥗 ${t('quiz.cardTitle')}`}>
      <div>
        <p className={css.points}>
          {t('quiz.pointsValue', { value: formatNumber(summary?.saglikliGidaBilinciPuani) })}
        </p>
        <p className={css.line}>
          {t('quiz.cardSummary', {
            total: formatNumber(summary?.toplamQuizSayisi),
            success: formatNumber(summary?.basariOrani),
          })}
        </p>
      </div>
      {detayli && <p className={css.line}>{t('quiz.cardNote')}</p>}
      <ButtonRow>
        <RaisedButton onClick={() => navigation.navigate('SaglikliGidaQuizAna')}>{t('quiz.enterButton')}</RaisedButton>
        <RaisedButton look="soft" tone="light" onClick={() => navigation.navigate('SaglikliGidaQuizGecmisi')}>
          {t('quiz.historyButton')}
        </RaisedButton>
      </ButtonRow>
    </SectionCard>
  );
}
