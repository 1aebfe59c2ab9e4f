import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { DEFAULT_FEATURE_PREVIEW, FEATURE_PREVIEW_CONTENT } from './featurePreviews.ts';
import { ScreenMiniPreview } from './ScreenMiniPreview.tsx';
import css from './TanitimEkrani.module.css';

interface TanitimEkraniProps {
  route: { params?: { title?: string; featureKey?: string } };
}

/** Presents one feature to somebody who has not signed in yet. In English, but for the title that it is given. */
export default function TanitimEkrani({ route }: TanitimEkraniProps) {
  const { i18n } = useTranslation();
  const navigation = useAppNavigation();
  const { title = 'Ozellik', featureKey = '' } = route.params ?? {};
  const content = FEATURE_PREVIEW_CONTENT.get(featureKey) ?? DEFAULT_FEATURE_PREVIEW;
  const colors = { '--accent': content.accent, '--panel': content.panel } as CSSProperties;
  return (
    <main lang="en" className={css.page} style={colors}>
      <div className={css.card}>
        <ScreenMiniPreview title={title} content={content} featureKey={featureKey} />
        <header className={css.hero}>
          <span className={css.icon} aria-hidden="true">
            {content.icon}
          </span>
          <div className={css.words}>
            <p className={css.badge}>{content.badge}</p>
            <h1 className={css.title} lang={i18n.language}>
              {title}
            </h1>
          </div>
          <p className={css.description}>{content.description}</p>
        </header>
        <section>
          <h2 className={css.heading}>What is in this module?</h2>
          <ul className={css.details}>
            {content.details.map((detail) => (
              <li key={detail}>{detail}</li>
            ))}
          </ul>
        </section>
        <section>
          <h2 className={css.heading}>What does it give you?</h2>
          <ul className={css.benefits}>
            {content.benefits.map((benefit) => (
              <li key={benefit}>{benefit}</li>
            ))}
          </ul>
        </section>
        <aside className={css.note}>
          <b>Safe preview</b>
          <p>The view above is a passive mini preview of the real page. No button or link is active.</p>
        </aside>
        <div className={css.leave}>
          <RaisedButton
            wide
            style={{ background: 'var(--deep)' }}
            onClick={() => navigation.canGoBack() && navigation.goBack()}
          >
            Back to List
          </RaisedButton>
        </div>
      </div>
    </main>
  );
}
