import {
  fullerSummary,
  getLocalQuizSummary,
  kullaniciQuizOzetiniGetir,
  QUIZ_SESSIONS,
} from '../../core/records/games/quizSessions.ts';
import { isAccountId } from '../../shared/demoUser.ts';
import { useScreenData } from '../hooks/useScreenData.ts';

/** Quiz totals: the phone's at once, then those of all phones. "0" or no id means the current user. */
export function useQuizSummary(userId = '0') {
  const idFor = (user: { id: string }) => (isAccountId(userId) ? userId : user.id);
  const { data, remote, error, reload } = useScreenData({
    read: (user) => getLocalQuizSummary(idFor(user)),
    refresh: (user) => kullaniciQuizOzetiniGetir(idFor(user)),
    watch: [QUIZ_SESSIONS],
    scope: userId,
  });
  return { summary: data && fullerSummary(data, remote), error, reload };
}
