import { route } from '../core/navigation/routeEntry.ts';
import { NotThereYet } from '../ui/layout/notThereYet.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    ReceteRaporTara: OpenParams;
    BelgeOnizleme: OpenParams;
    OcrSonucu: OpenParams;
    TespitEdilenIlaclar: OpenParams;
    IlacHatirlaticiFormu: OpenParams;
    TaramaGecmisi: OpenParams;
    BelgeDetay: OpenParams;
  }
}

export const meddocsRoutes = {
  ReceteRaporTara: route(NotThereYet, 'TaramaGecmisi'),
  BelgeOnizleme: route(NotThereYet, 'OcrSonucu'),
  OcrSonucu: route(NotThereYet, 'TespitEdilenIlaclar'),
  TespitEdilenIlaclar: route(NotThereYet, 'BelgeDetay'),
  IlacHatirlaticiFormu: route(NotThereYet, 'BelgeDetay'),
  TaramaGecmisi: route(NotThereYet, 'BelgeDetay'),
  BelgeDetay: route(NotThereYet, 'TespitEdilenIlaclar'),
};
