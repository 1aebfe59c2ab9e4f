/*
 * Drives a quiz for the question screen: it draws the questions, holds position and answers, and
 * saves the result at the end. The run and its answers stay in component state until bitir stores
 * them and moves on to the result screen. Going forward needs an answer to the current question,
 * going back does not.
 */
import { useEffect, useRef, useState } from 'react';
import { i18n } from '../../core/i18n/i18n.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { getCurrentUser } from '../../core/session/session.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { type QuizAnswerMap, type QuizSession, TooFewQuestions } from './quizRules.ts';
import { quizBaslat, quizSonucuKaydet } from './quizService.ts';
import { translateQuizTexts } from './quizTexts.ts';

const tell = (what: 'chooseAnswer' | 'saveFailed') =>
  void phone.dialogs.alert(i18n.t(`quiz.questionScreen.${what}Title`), i18n.t(`quiz.questionScreen.${what}Body`));

/** One quiz, from its draw to its saved result. Closing the screen drops it. */
export function useQuizRun() {
  const navigation = useAppNavigation();
  const [run, setRun] = useState<QuizSession>();
  const [index, setIndex] = useState(0);
  const [answers, setAnswers] = useState<QuizAnswerMap>({});
  const saving = useBusy();
  // Holds the id once the save has worked. A later finish then reuses it instead of saving the run
  // again, while after a failure it is still unset and the next press retries.
  const savedId = useRef<string>(undefined);

  useEffect(() => {
    // Guards against a draw that ends after the screen has closed: the run is then dropped and no
    // alert appears.
    let isOpen = true;
    getCurrentUser()
      .then(({ id }) => quizBaslat(id))
      .then(
        (started) => isOpen && setRun(started),
        async (error) => {
          console.warn('[Quiz] not started:', error);
          if (!isOpen) return;
          const body = error instanceof TooFewQuestions ? 'quiz.notEnoughBody' : 'quiz.questionScreen.startFailedBody';
          const buttons = [{ text: i18n.t('quiz.questionScreen.goBack') }];
          await phone.dialogs.alert(i18n.t('quiz.questionScreen.startFailedTitle'), i18n.t(body), buttons);
          // Checked again, because the user may have left while the alert was open, and going back
          // would then close a different screen.
          if (isOpen && navigation.isFocused()) navigation.goBack();
        },
      );
    return () => {
      isOpen = false;
    };
  }, [navigation]);

  // Read on each render, so that a render in a new language runs the effect below again.
  const { language } = i18n;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each language has gaps of its own
  useEffect(() => {
    if (run) void logErrors('[Quiz] texts not translated:', translateQuizTexts(run.sorular));
  }, [run, language]);

  const question = run?.sorular[index];
  const total = run?.sorular.length ?? 0;
  const chosenId = question && answers[question.id];
  // Before the draw the total is 0 and this compares 0 with -1, so it is false.
  const isLast = index === total - 1;

  async function bitir(finished: QuizSession) {
    try {
      savedId.current ??= (await quizSonucuKaydet(finished, answers)).id;
    } catch (error) {
      console.warn('[Quiz] result not saved:', error);
      return tell('saveFailed');
    }
    // If the user moved to another screen during the save, the result stays stored but does not
    // take over that screen.
    if (navigation.isFocused()) navigation.replace('SaglikliGidaQuizSonuc', { oturumId: savedId.current });
  }

  return {
    question,
    index,
    total,
    chosenId,
    isLast,
    isSaving: saving.isBusy,
    // Keyed by question id, so choosing again replaces the earlier answer and the other answers
    // stay.
    secimiKaydet: (optionId: string) => question && setAnswers((before) => ({ ...before, [question.id]: optionId })),
    onceki: () => setIndex(Math.max(0, index - 1)),
    // No question can be passed without an answer, so the last one completes the quiz.
    sonraki() {
      if (!run || !chosenId) tell('chooseAnswer');
      else if (isLast) void saving.run(() => bitir(run));
      else setIndex(index + 1);
    },
  };
}
