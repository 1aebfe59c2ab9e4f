/*
 * Draws a heart icon and the translated rate beside it; the caller decides through `isBeating`
 * whether the icon gets the beating class. A missing rate and a rate of 0 both show `UNKNOWN`.
 */
import { mdiHeart } from '@mdi/js';
import { clsx } from 'clsx';
import { useTranslation } from 'react-i18next';
import { formatNumber, UNKNOWN } from '../core/i18n/format.ts';
import { Icon } from '../ui/layout/Icon.tsx';
import css from './vitals.module.css';

/** A heart rate in large type beside a heart. */
export function PulseFigure({ bpm, isBeating }: { bpm?: number; isBeating: boolean }) {
  const { t } = useTranslation();
  return (
    <div className={css.pulse}>
      <span className={css.heart}>
        <Icon path={mdiHeart} size={36} className={clsx(isBeating && css.beating)} />
      </span>
      <p className={css.figure}>{bpm ? t('app.heart.bpm', { value: formatNumber(bpm) }) : UNKNOWN}</p>
    </div>
  );
}
