/*
 * Shows a user's finished quizzes under a card of overall totals. Two reads feed it: the list of
 * sessions and the summary, and nothing but a pending state appears until both are there. Pressing
 * a row opens the result screen with that session's id.
 */
import { useTranslation } from 'react-i18next';
import { formatDateTime, formatNumber, formatPercent } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { QUIZ_SESSIONS, quizOturumlariniGetir } from '../../core/records/games/quizSessions.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { ListRow, RowList } from '../../ui/layout/ListRow.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { useQuizSummary } from '../../ui/quiz/useQuizSummary.ts';
import { StatBar } from '../shared/StatBar.tsx';
import { TextLines } from '../shared/TextLines.tsx';
import { QuizBosDurum } from './QuizBosDurum.tsx';

export default function QuizGecmisiEkrani() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  // Watching QUIZ_SESSIONS ties the list to the stored sessions, so a change to them can refresh
  // it.
  const list = useScreenData({ read: (user) => quizOturumlariniGetir(user.id), watch: [QUIZ_SESSIONS] });
  // What remains after taking out the summary is the state of that read, kept so that it can be
  // handed to PendingState.
  const { summary, ...totals } = useQuizSummary();
  const quizzes = list.data;
  // The pending state gets the read that is still missing: the totals once the list is there, else
  // the list. An empty list is truthy, so a user without quizzes passes this line and sees the
  // empty card below.
  if (!quizzes || !summary) return <PendingState page of={quizzes ? totals : list} />;
  // The rate is stored as a percentage, while the bar and formatPercent take a fraction: 85
  // becomes 0.85.
  const share = summary.basariOrani / 100;
  // Rows are numbered downwards from the length of the list: with three quizzes the first row is
  // number 3 and the last is number 1.
  return (
    <ScreenBody title={t('quiz.historyTitle')} subtitle={t('quiz.historySubtitle')}>
      <SectionCard title={t('quiz.summaryTitle')}>
        <TextLines
          lines={[
            t('quiz.summaryPoints', { value: formatNumber(summary.saglikliGidaBilinciPuani) }),
            t('quiz.summaryTotalQuiz', { value: formatNumber(summary.toplamQuizSayisi) }),
            t('quiz.summaryTotalCorrect', { value: formatNumber(summary.toplamDogru) }),
          ]}
        />
        <StatBar label={t('quiz.successRate')} value={formatPercent(share)} share={share} color="var(--success)" />
      </SectionCard>
      {quizzes.length === 0 ? (
        <QuizBosDurum baslik={t('quiz.emptyHistoryTitle')} aciklama={t('quiz.emptyHistoryBody')} />
      ) : (
        <SectionCard>
          <RowList>
            {quizzes.map((quiz, i) => (
              <ListRow
                key={quiz.id}
                title={t('quiz.historyCardTitle', { number: formatNumber(quizzes.length - i) })}
                line={
                  <>
                    {formatDateTime(quiz.bitisTarihi)}
                    <br />
                    {t('quiz.historyCardMeta', {
                      correct: formatNumber(quiz.dogruSayisi),
                      wrong: formatNumber(quiz.yanlisSayisi),
                      points: formatNumber(quiz.kazanilanPuan),
                    })}
                  </>
                }
                onClick={() => navigation.navigate('SaglikliGidaQuizSonuc', { oturumId: quiz.id })}
              />
            ))}
          </RowList>
        </SectionCard>
      )}
    </ScreenBody>
  );
}
