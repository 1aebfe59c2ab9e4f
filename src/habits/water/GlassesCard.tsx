/*
 * Draws the card for today's water: the amount in millilitres, three figures, the row of glasses
 * and two buttons. It keeps no state of its own. A press only calls the handler it was given, and
 * the card shows another amount once the parent renders it again with a new count. Millilitres are
 * worked out here from glasses times GLASS_ML, and the hint about tilting appears only when
 * phone.motion is truthy.
 */
import { mdiMinus, mdiPhoneRotateLandscape, mdiPlus } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { phone } from '../../phone/index.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import css from './GlassesCard.module.css';
import { GlassRow } from './GlassRow.tsx';
import { GLASS_ML } from './waterRules.ts';

interface GlassesCardProps {
  /**
   * Drives the millilitres and the first figure, while GlassRow gets the filled number instead.
   */
  count: number;
  /** The glasses drawn full; they follow the count a moment later. */
  filled: number;
  /** In glasses, like the count. */
  target: number;
  /**
   * Passed on to GlassRow as it is; no figure on this card depends on it.
   */
  pours: number[];
  /**
   * Neither button is disabled at zero or at the target, so any limit on the count is up to the
   * handlers.
   */
  onAdd: () => void;
  onRemove: () => void;
}

/** What was drunk today, in figures and as glasses, and the two buttons that change it. */
export function GlassesCard({ count, filled, target, pours, onAdd, onRemove }: GlassesCardProps) {
  const { t } = useTranslation();
  return (
    <section className={css.card}>
      <p className={css.amount} role="status">
        {t('app.water.milliliters', { value: formatNumber(count * GLASS_ML) })}
      </p>
      <Figures>
        <Figure value={count} label={t('waterAnim.drunkSoFar')} />
        <Figure value={target} label={t('waterAnim.targetShort')} />
        <Figure value={formatNumber(target * GLASS_ML)} label={t('waterAnim.totalShort')} />
      </Figures>
      <GlassRow filled={filled} total={target} pours={pours} />
      <div className={css.buttons}>
        <RaisedButton
          look="soft"
          tone="light"
          className={css.remove}
          aria-label={t('waterAnim.removeOne')}
          onClick={onRemove}
        >
          <Icon path={mdiMinus} />
        </RaisedButton>
        <RaisedButton icon={mdiPlus} className={css.add} onClick={onAdd}>
          {t('waterAnim.addWater')}
        </RaisedButton>
      </div>
      {phone.motion && (
        <p className={css.hint}>
          <Icon path={mdiPhoneRotateLandscape} size={20} />
          {t('waterAnim.tiltHint')}
        </p>
      )}
    </section>
  );
}
