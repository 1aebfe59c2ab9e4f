import { useTranslation } from 'react-i18next';
import { type Destination, navigateTo, type RouteName, useAppNavigation } from '../../core/navigation/routes.ts';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { Tile, TileGrid } from '../../ui/layout/TileGrid.tsx';

const CARDS: [picture: string, labelKey: string, route: RouteName, params?: object][] = [
  ['🔑', 'auth.login', 'Giris'],
  ['✍️', 'auth.signup', 'KayitOl'],
  ['🏢', 'app.hub.company', 'KurumsalKayit'],
  ['💌', 'app.hub.invite', 'DavetKullan'],
  ['🏠', 'home.title', 'AnaSayfaCanliEntegre'],
  ['👤', 'profile.title', 'Profil'],
  ['📸', 'app.hub.photo', 'FotoYukle'],
  ['🔥', 'onboarding.calorieEstimate', 'KaloriTahmin', { key: 'demo-image' }],
  ['🏆', 'home.challenges', 'Challenges'],
  ['🎯', 'onboarding.challengeDetail', 'ChallengeDetay', { id: 1 }],
  ['💧', 'home.routes.waterTitle', 'SuTakipAnimasyon'],
  ['🍽️', 'onboarding.dailyCalories', 'GunlukKalori'],
  ['🎖️', 'app.hub.awards', 'Oduller'],
  ['📈', 'home.leadership', 'Leaderboard'],
];

/** The basic screens on one page. */
export default function AnaSayfaEkrani() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  return (
    <ScreenBody title={t('app.hub.title')} subtitle={t('app.hub.subtitle')}>
      <TileGrid perRow={2}>
        {CARDS.map(([picture, labelKey, route, params]) => (
          <Tile
            key={route}
            picture={picture}
            label={t(labelKey)}
            line={<span translate="no">{route}</span>}
            onClick={() => navigateTo(navigation, { route, params } as Destination)}
          />
        ))}
      </TileGrid>
    </ScreenBody>
  );
}
