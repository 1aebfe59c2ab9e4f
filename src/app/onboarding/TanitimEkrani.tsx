/*
 * Builds the preview page of one feature from the title and key in its route. The key selects the
 * content, which supplies the icon, the colours and the group of texts; the same content and key
 * go on to ScreenMiniPreview for the picture. The button at the end goes back, and does nothing
 * when there is no screen to go back to.
 */
import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { DEFAULT_FEATURE_PREVIEW, FEATURE_PREVIEW_CONTENT } from './featurePreviews.ts';
import { ScreenMiniPreview } from './ScreenMiniPreview.tsx';
import css from './TanitimEkrani.module.css';

/**
 * The params and both their fields may be missing, so the page has a default for each.
 */
interface TanitimEkraniProps {
  route: { params?: { title?: string; featureKey?: string } };
}

/** Presents one feature to somebody who has not signed in yet. */
export default function TanitimEkrani({ route }: TanitimEkraniProps) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  // The defaults replace undefined only; an empty title that was passed on stays empty.
  const { title = t('app.preview.untitled'), featureKey = '' } = route.params ?? {};
  // A key that the map does not hold gets the general texts and colours, so the page is never
  // without content.
  const content = FEATURE_PREVIEW_CONTENT.get(featureKey) ?? DEFAULT_FEATURE_PREVIEW;
  // One translated text holds the whole list: 'One • Two' becomes ['One', 'Two'], with the blanks
  // around the bullet dropped. The parts serve as React keys, so they must differ within a list.
  const listOf = (name: string) => t(`${content.texts}.${name}`).split(/\s*•\s*/);
  // Everything inside the page inherits these two properties. The cast is needed because
  // CSSProperties does not know custom names.
  const colors = { '--accent': content.accent, '--panel': content.panel } as CSSProperties;
  return (
    <main className={css.page} style={colors}>
      <div className={css.card}>
        <ScreenMiniPreview title={title} content={content} featureKey={featureKey} />
        <header className={css.hero}>
          <span className={css.icon} aria-hidden="true">
            {content.icon}
          </span>
          <div className={css.words}>
            <p className={css.badge}>{t(content.badgeKey)}</p>
            <h1 className={css.title}>{title}</h1>
          </div>
          <p className={css.description}>{t(`${content.texts}.description`)}</p>
        </header>
        <section>
          <h2 className={css.heading}>{t('app.preview.detailsTitle')}</h2>
          <ul className={css.details}>
            {listOf('details').map((detail) => (
              <li key={detail}>{detail}</li>
            ))}
          </ul>
        </section>
        <section>
          <h2 className={css.heading}>{t('app.preview.benefitsTitle')}</h2>
          <ul className={css.benefits}>
            {listOf('benefits').map((benefit) => (
              <li key={benefit}>{benefit}</li>
            ))}
          </ul>
        </section>
        <aside className={css.note}>
          <b>{t('app.preview.noteTitle')}</b>
          <p>{t('app.preview.note')}</p>
        </aside>
        <div className={css.leave}>
          <RaisedButton
            wide
            style={{ background: 'var(--deep)' }}
            onClick={() => navigation.canGoBack() && navigation.goBack()}
          >
            {t('app.preview.back')}
          </RaisedButton>
        </div>
      </div>
    </main>
  );
}
