import { mdiLogout } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { getCountryCodeFromValue, getLocalizedCountryName } from '../app/i18n/countries.ts';
import { formatCount } from '../app/i18n/plainTexts.ts';
import { CountryFlag } from '../ui/CountryFlag.tsx';
import { Figure, Figures } from '../ui/Figures.tsx';
import { HeroCard } from '../ui/HeroCard.tsx';
import { Later } from '../ui/Later.tsx';
import { RaisedButton } from '../ui/RaisedButton.tsx';
import css from './HomeHero.module.css';
import type { DayFigures, HomeUser } from './homeService.ts';

interface HomeHeroProps {
  user: HomeUser;
  figures: DayFigures;
  onLogout: () => void;
}

/** The phone looks it up, which takes as long as the whole card. */
const CountryName = ({ country, language }: { country: string; language: string }) =>
  getLocalizedCountryName(country, language);

/** Who is here, and how the day stands. */
export function HomeHero({ user, figures, onLogout }: HomeHeroProps) {
  const { t, i18n } = useTranslation();
  const name = user.name || t(user.isDemo ? 'home.demoLabel' : 'home.userLabel');
  const { language } = i18n;
  const logout = (
    <RaisedButton look="soft" className={css.logout} icon={mdiLogout} onClick={onLogout}>
      {t('settings.logout')}
    </RaisedButton>
  );
  const country = (
    <span className={css.country}>
      <CountryFlag code={getCountryCodeFromValue(user.country)} />
      {t('register.country')}:{' '}
      <Later>
        <CountryName country={user.country} language={language} />
      </Later>
    </span>
  );
  return (
    <HeroCard
      eyebrow={t('home.heroEyebrow')}
      aside={logout}
      picture={user.avatar}
      headline={t('home.welcomeUser', { name })}
      text={country}
    >
      <p>{t('home.heroSubtitle')}</p>
      <Figures>
        <Figure picture="💧" value={formatCount(figures.water, language)} label={t('home.waterGlasses')} />
        <Figure picture="👟" value={formatCount(figures.steps, language)} label={t('home.routes.pedometerTitle')} />
        <Figure picture="🔥" value={formatCount(figures.calories, language)} label={t('common.kcal')} />
      </Figures>
    </HeroCard>
  );
}
