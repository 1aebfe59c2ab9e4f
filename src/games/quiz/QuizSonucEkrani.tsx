/*
 * Shows the outcome of one saved quiz, found by the session id in the route. The screen reads the
 * session for the current user and passes its result to Result, which derives picture, message and
 * confetti from the success rate. Without a result a card says that it is being prepared, and the
 * buttons for a new quiz and the history stay usable.
 */
import { mdiRestart } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatNumber, formatPercent } from '../../core/i18n/format.ts';
import { type ScreenProps, useAppNavigation } from '../../core/navigation/routes.ts';
import { type QuizResult, quizOturumuDetayiniGetir } from '../../core/records/games/quizSessions.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { Confetti } from '../../ui/layout/Confetti.tsx';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { HeroCard } from '../../ui/layout/HeroCard.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { QuizBosDurum } from './QuizBosDurum.tsx';
import { QuizHistoryButton } from './QuizHistoryButton.tsx';
import { resultBand } from './quizRules.ts';

/**
 * The keys must match the bands that resultBand returns, since the band picks the picture.
 */
const PICTURES = { excellent: '🏆', good: '🌟', starting: '🌱' };

export default function QuizSonucEkrani({ route }: ScreenProps<'SaglikliGidaQuizSonuc'>) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const oturumId = route.params?.oturumId ?? '';
  // The read depends on the id as well as the user, so the id is passed as the scope too.
  const status = useScreenData({ read: (user) => quizOturumuDetayiniGetir(user.id, oturumId), scope: oturumId });
  // Undefined means that the read has given nothing yet. A null session is an answer, so it goes
  // on to the card below instead of waiting here.
  if (status.data === undefined) return <PendingState page of={status} />;
  const result = status.data?.sonuc;
  return (
    <ScreenBody title={t('quiz.resultTitle')} subtitle={result && t('quiz.resultSubtitle')}>
      {result ? <Result {...result} /> : <QuizBosDurum aciklama={t('quiz.resultPreparing')} />}
      <RaisedButton icon={mdiRestart} onClick={() => navigation.replace('SaglikliGidaQuizSorular')}>
        {t('quiz.solveAgain')}
      </RaisedButton>
      <QuizHistoryButton label={t('quiz.historyTitle')} />
    </ScreenBody>
  );
}

/**
 * One band drives three things, so they cannot disagree: a rate of 85 gives the trophy, the
 * excellent message and confetti, while 84 gives the star and no confetti.
 */
function Result({ kazanilanPuan, toplamSoru, dogruSayisi, yanlisSayisi, basariOrani }: QuizResult) {
  const { t } = useTranslation();
  const band = resultBand(basariOrani);
  return (
    <>
      <HeroCard picture={PICTURES[band]} figure={formatNumber(kazanilanPuan)} text={t('quiz.earnedCoursePoints')}>
        <p>{t(`quiz.resultMessages.${band}`)}</p>
      </HeroCard>
      <Figures perRow={2}>
        <Figure label={t('quiz.correct')} value={formatNumber(dogruSayisi)} />
        <Figure label={t('quiz.wrong')} value={formatNumber(yanlisSayisi)} />
        <Figure label={t('quiz.totalQuestions')} value={formatNumber(toplamSoru)} />
        <Figure label={t('quiz.successRateLabel')} value={formatPercent(basariOrani / 100)} />
      </Figures>
      {band === 'excellent' && <Confetti />}
    </>
  );
}
