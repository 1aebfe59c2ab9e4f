/*
 * Asks the questions of a quiz one at a time. The state lives in useQuizRun: this screen renders
 * its current question and hands choices and button presses back to it. Question keeps no answer
 * of its own, so going back shows the earlier choice again. On the last question the forward
 * button becomes the finish button and shows that the result is being saved.
 */
import { mdiCheck } from '@mdi/js';
import { useEffect, useId, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import type { QuizQuestion } from '../../shared/quiz.ts';
import { ProgressBar } from '../../ui/charts/ProgressBar.tsx';
import { ButtonRow, RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import { LoadingState } from '../../ui/layout/LoadingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import css from './QuizSorulariEkrani.module.css';
import { quizText } from './quizTexts.ts';
import { useQuizRun } from './useQuizRun.ts';

/**
 * A category needs an entry here and a text under quiz.categories, because a hit in this map is
 * what makes the screen look that text up.
 */
const CATEGORY_PICTURES = new Map([
  ['protein', '🥚'],
  ['seker', '🍬'],
  ['icecek', '🥤'],
  ['sebze', '🥦'],
  ['genel_beslenme', '🍽️'],
  ['lif', '🌾'],
  ['etiket_okuma', '🏷️'],
]);

export default function QuizSorulariEkrani() {
  const { t } = useTranslation();
  const { question, index, total, chosenId, isLast, isSaving, secimiKaydet, onceki, sonraki } = useQuizRun();
  // There is no question until the draw is done. After a failed start this state stays behind the
  // hook's alert until the screen goes back.
  if (!question) return <LoadingState page showLabel label={t('quiz.questionScreen.loadingQuestions')} />;
  // The index counts from zero, so the first of 20 questions reads as 1 of 20 and fills a
  // twentieth of the bar.
  const progress = t('quiz.questionScreen.progress', { current: formatNumber(index + 1), total: formatNumber(total) });
  return (
    <ScreenBody>
      <div className={css.progress}>
        <p>{progress}</p>
        <ProgressBar share={(index + 1) / total} label={progress} />
      </div>
      <Question key={question.id} question={question} chosenId={chosenId} onChoose={secimiKaydet} />
      <ButtonRow>
        <RaisedButton look="soft" tone="light" disabled={index === 0 || isSaving} onClick={onceki}>
          {t('quiz.questionScreen.previous')}
        </RaisedButton>
        <RaisedButton busy={isSaving} busyLabel={t('quiz.questionScreen.saving')} onClick={sonraki}>
          {t(isLast ? 'quiz.questionScreen.finish' : 'quiz.questionScreen.next')}
        </RaisedButton>
      </ButtonRow>
    </ScreenBody>
  );
}

interface QuestionProps {
  question: QuizQuestion;
  chosenId?: string;
  onChoose: (optionId: string) => void;
}

/**
 * The parent keys this by question id, so each question mounts anew. The focus effect relies on
 * that: it has no dependencies and would otherwise run for the first question alone.
 */
function Question({ question, chosenId, onChoose }: QuestionProps) {
  const { t } = useTranslation();
  // One generated id serves as the heading's id, the label of the radio group and the shared name
  // that makes the radios exclude one another.
  const promptId = useId();
  // The heading takes focus from code because of its tabIndex of -1, which also keeps it out of
  // the Tab order.
  const prompt = useRef<HTMLHeadingElement>(null);
  // A screen reader reads the new question, and Tab leads to its options.
  useEffect(() => prompt.current?.focus(), []);
  const { kategori, puan, soruMetni, siklar } = question;
  // A category that the map lacks still shows: it gets the salad picture and its own name with
  // spaces for underscores, so tam_tahil reads as tam tahil.
  const picture = CATEGORY_PICTURES.get(kategori);
  return (
    <div className={css.question}>
      <section className={css.card}>
        <div className={css.category}>
          <span aria-hidden="true">{picture ?? '🥗'}</span>
          {picture ? t(`quiz.categories.${kategori}`) : kategori.replaceAll('_', ' ')}
        </div>
        <h1 id={promptId} ref={prompt} tabIndex={-1}>
          {quizText(soruMetni, question)}
        </h1>
        <p className={css.worth}>{t('quiz.questionScreen.pointValue', { points: formatNumber(puan) })}</p>
      </section>
      <div className={css.options} role="radiogroup" aria-labelledby={promptId}>
        {siklar.map((option) => (
          <label key={option.id} className={css.option}>
            <input type="radio" name={promptId} checked={option.id === chosenId} onChange={() => onChoose(option.id)} />
            <span className={css.mark}>
              <Icon path={mdiCheck} size={18} />
            </span>
            <span>{quizText(option.metin, option)}</span>
          </label>
        ))}
      </div>
    </div>
  );
}
