import { useNavigation } from '@react-navigation/core';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { Tile, TileGrid } from '../../ui/layout/TileGrid.tsx';

const CARDS: [picture: string, label: string, route: string, params?: object][] = [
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
  const navigation = useNavigation();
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
              onClick={() => navigation.navigate(route, params)}
            />
          ))}
        </TileGrid>
      </ScreenBody>
    </div>
  );
}
