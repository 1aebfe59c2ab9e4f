import { route } from '../core/navigation/routeEntry.ts';
import { NotThereYet } from '../ui/layout/notThereYet.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    OdemeWebView: OpenParams;
    BagisOdeme: OpenParams;
    OdemeSonuc: OpenParams;
    GunlukKalori: OpenParams;
    KaloriHedefEkrani: OpenParams;
    FotoYukle: OpenParams;
    KaloriTahmin: OpenParams;
    YemekFotoEkrani: OpenParams;
    BarkodGidaEkrani: OpenParams;
  }
}

export const nutritionRoutes = {
  OdemeWebView: route(NotThereYet), // the result is reached only by a payment
  BagisOdeme: route(NotThereYet),
  OdemeSonuc: route(NotThereYet, 'AnaSayfaCanliEntegre'),
  GunlukKalori: route(NotThereYet, 'Oduller'),
  KaloriHedefEkrani: route(NotThereYet, 'GunlukKalori'),
  FotoYukle: route(NotThereYet, 'KaloriTahmin', { key: 'demo-image' }),
  KaloriTahmin: route(NotThereYet, 'GunlukKalori'),
  YemekFotoEkrani: route(NotThereYet, 'FotoYukle'),
  BarkodGidaEkrani: route(NotThereYet, 'AnaSayfaCanliEntegre'),
};
