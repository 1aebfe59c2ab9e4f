/*
 * Shows the horse game's texts in cards: how a round ended, which rules it was about, and the
 * points it earned. The result card hands the missed rules of a lost round to the rule list, which
 * takes a whole level just as well, since both have the same shape.
 */
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { TextLines } from '../shared/TextLines.tsx';
import { categoryKey } from './gameFoods.ts';
import type { HorseGameResult, HorseRuleValues } from './horseRules.ts';

/** The level's rules, or those of them that a lost round has missed. */
export function RuleLines({ rules, mark = '' }: { rules: HorseRuleValues; mark?: string }) {
  const { t } = useTranslation();
  // A rule is either a number or a list of category ids. The ids are translated one by one, so lif
  // and su become their two labels with a comma between them.
  const textOf = (rule: number | string[]) =>
    Array.isArray(rule) ? rule.map((category) => t(categoryKey(category))).join(', ') : formatNumber(rule);
  return (
    <TextLines
      lines={Object.entries(rules).map(([name, rule]) => mark + t(`horseGame.rules.${name}`, { value: textOf(rule) }))}
    />
  );
}

/**
 * Each name is a field of the result and also the end of a translation key, so renaming one means
 * changing both. The order here is the order on the card.
 */
const FIGURES = ['totalScore', 'wrongChoices', 'energy', 'health', 'balance'] as const;

export function ResultCard({ result }: { result: HorseGameResult }) {
  const { t } = useTranslation();
  const outcome = result.won ? 'win' : 'lose';
  return (
    <SectionCard
      tone={result.won ? 'success' : 'warning'}
      title={t(`horseGame.result.${outcome}Title`)}
      aside={<span aria-hidden="true">{result.won ? '🏆' : '🥀'}</span>}
    >
      <p role="status">{t(`horseGame.result.${outcome}Message`)}</p>
      {!result.won && <RuleLines rules={result.missed} mark="❌ " />}
      <TextLines lines={FIGURES.map((name) => t(`horseGame.result.${name}`, { value: formatNumber(result[name]) }))} />
    </SectionCard>
  );
}

export function AwardCard({ points }: { points: number }) {
  const { t } = useTranslation();
  const task = { title: t('horseGame.header.title'), reward: formatNumber(points) };
  return (
    <SectionCard tone="blue" title={t('horseGame.scoreBridge.title')}>
      <TextLines lines={[t('horseGame.scoreBridge.body'), t('horseGame.scoreBridge.taskPayload', task)]} />
    </SectionCard>
  );
}
