import { i18n } from '../../core/i18n/i18n.ts';
import { type QuizQuestion, setEtiketiniTemizle, type Translatable } from '../../shared/quiz.ts';
import { yerelMetniCoz } from './quizRules.ts';

/**
 * Built-in texts are in the catalogues. An editor's text gets a key of its own, under which its translation is kept;
 * the key follows the wording, so that a reworded text is translated anew.
 */
function keyOf(stored: string, { ceviriAnahtari }: Translatable): string {
  // A newer server may name a key that this version lacks.
  if (ceviriAnahtari && i18n.exists(ceviriAnahtari)) return ceviriAnahtari;
  return `quiz.questionBank.${setEtiketiniTemizle(stored).replace(/[^\p{L}\p{N}]+/gu, '_')}`;
}

const localText = (stored: string, text: Translatable, language: string) =>
  setEtiketiniTemizle(yerelMetniCoz(stored, text, language));

/** A prompt or an option in the interface language. */
export function quizText(stored: string, text: Translatable): string {
  const key = keyOf(stored, text);
  return i18n.exists(key) ? i18n.t(key) : localText(stored, text, i18n.language);
}

/** Has the editors' texts that lack the interface language translated on the web. Screens render again by themselves. */
export async function translateQuizTexts(questions: QuizQuestion[]): Promise<void> {
  const { language } = i18n;
  if (language === 'tr') return; // the stored texts
  const english = questions
    .flatMap((question): [stored: string, text: Translatable][] => [
      [question.soruMetni, question],
      ...question.siklar.map((option): [string, Translatable] => [option.metin, option]),
    ])
    .filter(([stored, text]) => !text.yerelMetinler?.[language] && !i18n.exists(keyOf(stored, text)))
    .map(([stored, text]) => [keyOf(stored, text), localText(stored, text, 'en')]);
  if (english.length === 0) return;
  const { ensureGoogleTranslatedCoverage } = await import('../../core/i18n/translationFill.ts');
  await ensureGoogleTranslatedCoverage({ i18n, language, english: Object.fromEntries(english) });
}
