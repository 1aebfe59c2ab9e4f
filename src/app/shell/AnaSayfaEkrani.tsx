import { type Destination, navigateTo, type RouteName, useAppNavigation } from '../../core/navigation/routes.ts';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { Tile, TileGrid } from '../../ui/layout/TileGrid.tsx';

const CARDS: [picture: string, label: string, route: RouteName, params?: object][] = [
  ['🔑', 'Giris', 'Giris'],
  ['✍️', 'Kayit Ol', 'KayitOl'],
  ['🏢', 'Kurumsal Kayit', 'KurumsalKayit'],
  ['💌', 'Davet Kullan', 'DavetKullan'],
  ['🏠', 'Ana Sayfa', 'AnaSayfaCanliEntegre'],
  ['👤', 'Profil', 'Profil'],
  ['📸', 'Foto Yukle', 'FotoYukle'],
  ['🔥', 'Kalori Tahmin', 'KaloriTahmin', { key: 'demo-image' }],
  ['🏆', 'Challenges', 'Challenges'],
  ['🎯', 'Challenge Detay', 'ChallengeDetay', { id: 1 }],
  ['💧', 'Su Takip', 'SuTakipAnimasyon'],
  ['🍽️', 'Gunluk Kalori', 'GunlukKalori'],
  ['🎖️', 'Oduller', 'Oduller'],
  ['📈', 'Leaderboard', 'Leaderboard'],
];

/** The basic screens on one page. Its texts are Turkish in every language. */
export default function AnaSayfaEkrani() {
  const navigation = useAppNavigation();
  return (
    <div lang="tr">
      <ScreenBody title="Velmora Giris Merkezi" subtitle="Tum temel sayfalar buradan gorunur ve tiklanabilir durumda.">
        <TileGrid perRow={2}>
          {CARDS.map(([picture, label, route, params]) => (
            <Tile
              key={route + label}
              picture={picture}
              label={label}
              line={route}
              onClick={() => navigateTo(navigation, { route, params } as Destination)}
            />
          ))}
        </TileGrid>
      </ScreenBody>
    </div>
  );
}
