/*
 * Shows the coach's promise and a grid of tiles built from INTRO_QUICK_LINKS. Each tile opens the
 * preview page with its translated label as title and its feature key.
 */
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { Tile, TileGrid } from '../../ui/layout/TileGrid.tsx';
import css from './IntroLinks.module.css';
import { INTRO_QUICK_LINKS } from './introQuickLinks.ts';

/** The coach and what he promises, over a tile for each feature. */
export function IntroLinks() {
  const { t, i18n } = useTranslation();
  const navigation = useAppNavigation();
  // Compares by the rules of the current language and takes capitals and accents as equal to the
  // plain letter.
  const byLabel = new Intl.Collator(i18n.language, { sensitivity: 'base' });
  // The map makes a new array, so the sort leaves the shared list alone.
  const links = INTRO_QUICK_LINKS.map((link) => ({
    ...link,
    label: t(link.labelKey),
  })).sort((a, b) => byLabel.compare(a.label, b.label));
  return (
    <section className={css.links}>
      <div className={css.hero}>
        <span className={css.coach} aria-hidden="true">
          <span>🏃</span>
        </span>
        <h2 className={css.speech}>{t('onboarding.moreThanCalories')}</h2>
      </div>
      <TileGrid>
        {links.map(({ featureKey, emoji, label }) => (
          <Tile
            key={featureKey}
            picture={emoji}
            label={label}
            onClick={() => navigation.navigate('TanitimEkrani', { title: label, featureKey })}
          />
        ))}
      </TileGrid>
    </section>
  );
}
