import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { TextLines } from '../shared/TextLines.tsx';
import type { HorseGameResult } from './horseRules.ts';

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
