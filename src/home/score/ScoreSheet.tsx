import { useTranslation } from 'react-i18next';
import { formatNumber, formatPoints } from '../../core/i18n/format.ts';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import css from './ScoreSheet.module.css';
import { formatSignedPoints, type ScoreCardResult } from './scoreRules.ts';

export interface ScoreSheetProps {
  result: ScoreCardResult;
  allTime: number;
}

const toneOf = (points: number | null) => (!points ? undefined : points > 0 ? 'success' : 'danger');

/** The card itself, on the screen and in the shared picture. */
export function ScoreSheet({ result: { detaylar, toplam }, allTime }: ScoreSheetProps) {
  const { t } = useTranslation();
  const totals = { today: formatPoints(toplam), total: formatNumber(allTime) };
  return (
    <section className={css.sheet}>
      <dl className={css.band}>
        {Object.entries(totals).map(([name, figure]) => (
          <div key={name} className={css.block}>
            <dt className={css.name}>{t(`scoreCard.${name}`)}</dt>
            <dd className={css.figure}>{figure}</dd>
            <dd className={css.hint}>{t(`scoreCard.${name}Hint`)}</dd>
          </div>
        ))}
      </dl>
      <div className={css.rows}>
        <ValueRows>
          {detaylar.map(({ baslik, puan, aciklama }) => (
            <ValueRow
              key={baslik}
              label={<span className={css.category}>{baslik}</span>}
              value={formatSignedPoints(puan)}
              description={aciklama}
              tone={toneOf(puan)}
            />
          ))}
        </ValueRows>
        <div className={css.closing}>
          <span>{t('scoreCard.today')}</span>
          <span>{totals.today}</span>
        </div>
      </div>
    </section>
  );
}
