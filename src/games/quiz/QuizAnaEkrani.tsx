/*
 * Opens the quiz section with the size of the question pool, the user's results so far and the
 * ways into a quiz and its history. The pool decides what is shown: with too few questions for one
 * quiz, an empty state replaces the figures and buttons. The explanation at the bottom appears in
 * both cases.
 */
import { mdiPlay } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatNumber, formatPercent, UNKNOWN } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { QUIZ_QUESTIONS } from '../../core/records/games/quizBank.ts';
import { QUIZ_LENGTH } from '../../shared/quiz.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { HeroCard } from '../../ui/layout/HeroCard.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { useQuizSummary } from '../../ui/quiz/useQuizSummary.ts';
import { QuizBosDurum } from './QuizBosDurum.tsx';
import { QuizHistoryButton } from './QuizHistoryButton.tsx';
import { adminQuizSorulariniGetir, aktifSoruSayisiniGetir } from './quizBank.ts';

export default function QuizAnaEkrani() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  // The watched key is the question bank, as the number shown here depends on its questions.
  const pool = useScreenData({
    read: aktifSoruSayisiniGetir,
    refresh: adminQuizSorulariniGetir,
    watch: [QUIZ_QUESTIONS],
  });
  // This hook has to stay above the early return below, because React needs the same hooks in the
  // same order at each render.
  const { summary } = useQuizSummary();
  // Compares with undefined because 0 is a real answer: an empty pool must reach the empty state,
  // not the pending one.
  if (pool.data === undefined) return <PendingState page of={pool} />;
  // A pool of exactly QUIZ_LENGTH questions is enough to start. The summary may still be missing
  // here, so its figures are read optionally. The success rate is stored as 0 to 100 and divided
  // for the formatter, so 80 becomes 0.8.
  return (
    <ScreenBody title={t('quiz.screenTitle')} subtitle={t('quiz.screenSubtitle')}>
      {pool.data < QUIZ_LENGTH ? (
        <QuizBosDurum baslik={t('quiz.notEnoughTitle')} aciklama={t('quiz.notEnoughBody')} />
      ) : (
        <>
          <HeroCard eyebrow={t('quiz.readyPoolLabel')} picture="🥗" figure={formatNumber(pool.data)}>
            <p>{t('quiz.readyPoolMeta')}</p>
          </HeroCard>
          <Figures>
            <Figure label={t('quiz.coursePoints')} value={formatNumber(summary?.saglikliGidaBilinciPuani)} />
            <Figure label={t('quiz.completedQuizzes')} value={formatNumber(summary?.toplamQuizSayisi)} />
            <Figure
              label={t('quiz.successRate')}
              value={summary ? formatPercent(summary.basariOrani / 100) : UNKNOWN}
            />
          </Figures>
          <RaisedButton icon={mdiPlay} onClick={() => navigation.navigate('SaglikliGidaQuizSorular')}>
            {t('quiz.startAction')}
          </RaisedButton>
          <QuizHistoryButton label={t('quiz.historyAction')} />
        </>
      )}
      <SectionCard title={t('quiz.howItWorksTitle')} hint={t('quiz.howItWorksBody')} />
    </ScreenBody>
  );
}
