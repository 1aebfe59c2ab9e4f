import { route, screen } from '../core/navigation/routeEntry.ts';
import type { MedicationRecord } from '../core/records/meddocs/documentTypes.ts';

type OfDocument = { belgeId?: string } | undefined;

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    ReceteRaporTara: undefined;
    BelgeOnizleme: OfDocument;
    OcrSonucu: OfDocument;
    TespitEdilenIlaclar: OfDocument;
    /** `taslakIlac` is a new medicine that is not stored yet. */
    IlacHatirlaticiFormu: { belgeId?: string; ilacId: string; taslakIlac?: MedicationRecord } | undefined;
    TaramaGecmisi: undefined;
    BelgeDetay: OfDocument;
  }
}

const ReceteRaporTara = screen(() => import('./screens/ReceteRaporTaraEkrani.tsx'));
const BelgeOnizleme = screen(() => import('./screens/BelgeOnizlemeEkrani.tsx'));
const OcrSonucu = screen(() => import('./screens/OcrSonucuEkrani.tsx'));
const TespitEdilenIlaclar = screen(() => import('./screens/TespitEdilenIlaclarEkrani.tsx'));
const IlacHatirlaticiFormu = screen(() => import('./screens/IlacHatirlaticiFormEkrani.tsx'));
const TaramaGecmisi = screen(() => import('./screens/TaramaGecmisiEkrani.tsx'));
const BelgeDetay = screen(() => import('./screens/BelgeDetayEkrani.tsx'));

export const meddocsRoutes = {
  ReceteRaporTara: route(ReceteRaporTara, 'TaramaGecmisi'),
  BelgeOnizleme: route(BelgeOnizleme),
  OcrSonucu: route(OcrSonucu),
  TespitEdilenIlaclar: route(TespitEdilenIlaclar, 'BelgeDetay', 'same'),
  IlacHatirlaticiFormu: route(IlacHatirlaticiFormu),
  TaramaGecmisi: route(TaramaGecmisi),
  BelgeDetay: route(BelgeDetay, 'TespitEdilenIlaclar', 'same'),
};
