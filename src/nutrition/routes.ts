import { route, screen } from '../core/navigation/routeEntry.ts';
import type { Donation } from './donation/donationRules.ts';
import type { PaymentPage, PaymentResult } from './donation/donationService.ts';
import type { EstimateParams } from './estimate/estimateService.ts';
import type { BarcodeContext } from './estimate/prediction.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    OdemeWebView: PaymentPage;
    BagisOdeme: Donation;
    OdemeSonuc: PaymentResult;
    GunlukKalori: undefined;
    KaloriHedefEkrani: undefined;
    FotoYukle: { barcodeContext?: BarcodeContext } | undefined;
    KaloriTahmin: EstimateParams | undefined;
    YemekFotoEkrani: { barcodeContext?: BarcodeContext; sourceNote?: string } | undefined;
    /** "admin" counts only in an administrator's session. */
    BarkodGidaEkrani: { mode?: 'admin' | 'member' } | undefined;
  }
}

const paymentPage = screen(() => import('./donation/OdemeWebView.tsx'));
const donation = screen(() => import('./donation/BagisOdemeEkrani.tsx'));
const paymentResult = screen(() => import('./donation/OdemeSonuc.tsx'));
const daily = screen(() => import('./daily/GunlukKaloriEkrani.tsx'));
const survey = screen(() => import('./survey/KaloriHedefEkrani.tsx'));
const photo = screen(() => import('./photo/FotoYukleEkrani.tsx'));
const estimate = screen(() => import('./estimate/KaloriTahminEkrani.tsx'));
const bridge = screen(() => import('./barcode/YemekFotoEkrani.tsx'));
const barcode = screen(() => import('./barcode/BarkodGidaEkrani.tsx'));

export const nutritionRoutes = {
  OdemeWebView: route(paymentPage), // the result is reached only by a payment
  BagisOdeme: route(donation),
  OdemeSonuc: route(paymentResult, 'AnaSayfaCanliEntegre'),
  GunlukKalori: route(daily, 'Oduller'),
  KaloriHedefEkrani: route(survey, 'GunlukKalori'),
  FotoYukle: route(photo),
  KaloriTahmin: route(estimate, 'GunlukKalori'),
  YemekFotoEkrani: route(bridge, 'FotoYukle', 'same'),
  BarkodGidaEkrani: route(barcode, 'AnaSayfaCanliEntegre'),
};
