/*
 * Lays out the first screen: brand and greeting, then the buttons that lead in, then sample cards
 * and the feature tiles. Login and both sign-ups go through navigation, while the demo button
 * stores a session first and leaves by the openHome it was given. The buttons stand outside the
 * Later wrappers, which hold four of the previews and, nested twice, the tiles.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { ButtonRow, RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { Later } from '../../ui/layout/Later.tsx';
import { HeartRatePreview } from './HeartRatePreview.tsx';
import { IntroLinks } from './IntroLinks.tsx';
import css from './IntroPage.module.css';
import { startDemoSession } from './introSession.ts';
import { AICaloriePreview, FallDetectPreview, PhotoPreview, StepCaloriePreview, WaterTracker } from './previews.tsx';

/**
 * Each emoji is also its React key, so none may appear twice.
 */
const SATELLITES = ['❤️', '💧', '🥗', '🌙'];

/** Shows what the app does, and the ways in. */
export function IntroPage({ openHome }: { openHome: () => void }) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const [isStarting, setIsStarting] = useState(false);

  // The button is busy from before the first wait until the start has ended. startDemoSession
  // calls openHome as its last step, so after a failure the visitor is still here; the catch logs
  // it, and the line after it frees the button for another try.
  const startDemo = async () => {
    setIsStarting(true);
    await startDemoSession(openHome).catch((error) => console.warn('[IlkEkran] demo not started:', error));
    setIsStarting(false);
  };

  // Joined here so that the paragraph reads as one sentence, with the three words parted by commas
  // and a full stop added below.
  const info = [t('home.heartbeat'), t('home.steps'), t('home.calories')].join(', ');

  return (
    <main className={css.page}>
      <header className={css.head}>
        <div className="brand">
          <img src="/icon.svg" alt="" />
          {t('common.appName')}
          {SATELLITES.map((emoji) => (
            <span key={emoji} className={css.satellite} aria-hidden="true">
              {emoji}
            </span>
          ))}
        </div>
        <h1 className={css.title}>{t('home.title')}</h1>
        <p className={css.info}>{`${t('common.welcome')}. ${info}.`}</p>
      </header>

      <div className={css.doors}>
        <ButtonRow>
          <RaisedButton look="soft" tone="light" onClick={() => navigation.navigate('Login')}>
            {t('auth.login')}
          </RaisedButton>
          <RaisedButton look="soft" onClick={() => navigation.navigate('KayitOl')}>
            {t('auth.signup')}
          </RaisedButton>
          <RaisedButton look="soft" tone="light" onClick={() => navigation.navigate('KurumsalKayitEkrani')}>
            {t('onboarding.corporate')}
          </RaisedButton>
        </ButtonRow>
        <RaisedButton wide busy={isStarting} onClick={startDemo}>
          {t('onboarding.startDemo')}
        </RaisedButton>
      </div>

      <div className={css.previews}>
        <AICaloriePreview />
        <HeartRatePreview />
        <Later>
          <FallDetectPreview />
          <WaterTracker />
          <PhotoPreview />
          <StepCaloriePreview />
        </Later>
      </div>

      <Later>
        <Later>
          <IntroLinks />
        </Later>
      </Later>
    </main>
  );
}
