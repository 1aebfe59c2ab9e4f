import type { ComponentType } from 'react';
import { languageReady } from '../../core/i18n/i18n.ts';
import { DEMO_EMAIL } from '../../shared/demoUser.ts';
import IlkEkran from '../onboarding/IlkEkran.tsx';
import { lazyScreen, type ScreenSource } from './lazyScreen.tsx';

export interface RouteEntry {
  component: ScreenSource<ScreenProps>;
  /** What the Next button opens when the history cannot go forward. */
  nextRoute?: string;
  nextParams?: object;
  /** What the Home button opens; the home screen unless told otherwise. */
  homeRoute?: string;
}

/** What every screen is given: its handle of the navigation, and the route with the parameters it was opened with. */
export interface ScreenProps {
  // biome-ignore lint/suspicious/noExplicitAny: each screen knows its own parameters
  route: { key: string; name: string; params?: any };
  // biome-ignore lint/suspicious/noExplicitAny: the handle is typed where it is used, through useNavigation
  navigation: any;
}

const route = (component: RouteEntry['component'], nextRoute?: string, nextParams?: object): RouteEntry => ({
  component,
  nextRoute,
  nextParams,
});

const screen = (load: () => Promise<{ default: ComponentType<ScreenProps> }>) => lazyScreen<ScreenProps>(load);

// Part of the app's first code.
const firstScreen = { preload: async () => {}, ready: IlkEkran };
// The home screen's English texts come with the first code as well.
const AnaSayfaCanliEntegre = lazyScreen<ScreenProps>(
  () => import('../../home/AnaSayfaCanliEntegre.tsx'),
  languageReady,
);
const NotThereYet = screen(() => import('./NotThereYet.tsx'));
const LoginScreen = screen(() => import('../account/LoginScreen.tsx'));
const KayitOl = screen(() => import('../account/KayitOl.tsx'));
const EmailOnay = screen(() => import('../account/EmailOnay.tsx'));
const SifremiUnuttum = screen(() => import('../account/SifremiUnuttum.tsx'));
const KurumsalKayitEkrani = screen(() => import('../account/KurumsalKayitEkrani.tsx'));
const DavetKullanEkrani = screen(() => import('../account/DavetKullanEkrani.tsx'));
const HesabimEkrani = screen(() => import('../account/HesabimEkrani.tsx'));

const AnaSayfaEkrani = screen(() => import('./AnaSayfaEkrani.tsx'));
const DilSecici = screen(() => import('../settings/DilSecici.tsx'));
const Welcome = screen(() => import('../onboarding/Welcome.tsx'));
const AyarlarEkrani = screen(() => import('../settings/AyarlarEkrani.tsx'));
const BasariHikayeleriEkrani = screen(() => import('../onboarding/BasariHikayeleriEkrani.tsx'));
const TanitimEkrani = screen(() => import('../onboarding/TanitimEkrani.tsx'));
const SuTakipAnimasyon = screen(() => import('../../habits/water/SuTakipAnimasyon.tsx'));

/** Every screen of the app. Two names may share a screen; each is a route of its own in the stack. */
export const routeTable = {
  IlkEkran: route(firstScreen, 'Login'),
  Home: route(AnaSayfaEkrani, 'AnaSayfaCanliEntegre'),
  MainScreen: route(AnaSayfaEkrani, 'AnaSayfaCanliEntegre'),
  AnaSayfa: route(AnaSayfaCanliEntegre, 'Profil'),
  AnaSayfaCanliEntegre: route(AnaSayfaCanliEntegre, 'Profil'),
  Login: route(LoginScreen, 'KayitOl'),
  Giris: route(LoginScreen, 'KayitOl'),
  KayitOl: route(KayitOl, 'EmailOnay', { email: DEMO_EMAIL }),
  EmailOnay: route(EmailOnay),
  SifremiUnuttum: route(SifremiUnuttum, 'Login'),
  KurumsalKayit: route(KurumsalKayitEkrani, 'KurumsalPanel', { kurumsalId: 'demo-kurumsal' }),
  KurumsalKayitEkrani: route(KurumsalKayitEkrani, 'KurumsalPanel', { kurumsalId: 'demo-kurumsal' }),
  DavetKullan: route(DavetKullanEkrani, 'AnaSayfaCanliEntegre'),
  KurumsalPanel: route(NotThereYet),
  KurumsalDashboard: route(NotThereYet),
  AdminPanel: route(NotThereYet, 'Profil'),
  AdminGidaDetay: route(NotThereYet, 'AdminPanel'),
  AdminUyeDetay: route(NotThereYet, 'AdminPanel'),
  Profil: route(NotThereYet, 'ProfilAcilKontak'),
  KurumsalYasal: route(NotThereYet, 'Profil'),
  ProfilDetaylari: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
  ProfilBolumDetayi: route(NotThereYet, 'Profil'),
  ProfilAcilKontak: route(NotThereYet, 'DusmeAlgilama'),
  DusmeAlgilama: route(NotThereYet),
  OdemeWebView: route(NotThereYet), // the result is reached only by a payment
  BagisOdeme: route(NotThereYet),
  OdemeSonuc: route(NotThereYet, 'AnaSayfaCanliEntegre'),
  GunlukKalori: route(NotThereYet, 'Oduller'),
  KaloriHedefEkrani: route(NotThereYet, 'GunlukKalori'),
  Oduller: route(NotThereYet, 'Leaderboard'),
  Leaderboard: route(NotThereYet, 'Challenges'),
  UykuTakipEkrani: route(NotThereYet, 'PpgMeasure'),
  PpgMeasure: route(NotThereYet, 'Profil'),
  KalpAtisTakip: route(NotThereYet, 'PpgMeasure'),
  Pedometre: route(NotThereYet, 'YurumeyeBasla'),
  FotoYukle: route(NotThereYet, 'KaloriTahmin', { key: 'demo-image' }),
  KaloriTahmin: route(NotThereYet, 'GunlukKalori'),
  Challenges: route(NotThereYet, 'ChallengeDetay', { id: 1 }),
  SuTakipAnimasyon: route(SuTakipAnimasyon, 'SuYarisi'),
  SuYarisi: route(NotThereYet, 'Oduller'),
  ChallengeOlustur: route(NotThereYet, 'ChallengeDetay', { id: 1 }),
  ChallengeDetay: route(NotThereYet, 'Leaderboard'),
  ProfilVelmoraScore: route(NotThereYet, 'Oduller', { userId: '0' }),
  YurumeyeBasla: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
  DunyaSaglik: route(NotThereYet, 'Leaderboard'),
  VucutHedef: route(NotThereYet, 'Profil'),
  DilSecici: route(DilSecici, 'AyarlarEkrani'),
  Welcome: route(Welcome, 'IlkEkran'),
  AnaSayfaPaylas: route(NotThereYet, 'SosyalAkisEkrani'),
  AyarlarEkrani: route(AyarlarEkrani, 'DilSecici'),
  GunlukGorevler: route(NotThereYet, 'Oduller'),
  OyunMerkezi: route(NotThereYet, 'AtiDogruBesle'),
  NefesEkrani: route(NotThereYet, 'UykuTakipEkrani'),
  SosyalAkisEkrani: route(NotThereYet, 'AnaSayfaPaylas'),
  UykuAnalizEkrani: route(NotThereYet, 'UykuTakipEkrani'),
  UykuIstatistikDetayEkrani: route(NotThereYet, 'UykuAnalizEkrani'),
  VieEkrani: route(NotThereYet, 'Profil'),
  YakimHesaplayici: route(NotThereYet, 'YurumeyeBasla', { kalori: 300, kilo: 70, gida: 'Yuruyus' }),
  YemekFotoEkrani: route(NotThereYet, 'FotoYukle'),
  YuruyusKaydi: route(NotThereYet, 'YurumeyeBasla'),
  BarkodGidaEkrani: route(NotThereYet, 'AnaSayfaCanliEntegre'),
  BasariHikayeleriEkrani: route(BasariHikayeleriEkrani, 'Profil'),
  Hesabim: route(HesabimEkrani),
  ZiptaPuanTopla: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
  AtiDogruBesle: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
  VelmoraFriend: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
  GidaSepetiOyunu: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
  ArkadasQrEkrani: route(NotThereYet, 'Profil'),
  ArkadasKodEkrani: route(NotThereYet, 'ArkadasQrEkrani'),
  RuhHaliEkrani: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
  ReceteRaporTara: route(NotThereYet, 'TaramaGecmisi'),
  BelgeOnizleme: route(NotThereYet, 'OcrSonucu'),
  OcrSonucu: route(NotThereYet, 'TespitEdilenIlaclar'),
  TespitEdilenIlaclar: route(NotThereYet, 'BelgeDetay'),
  IlacHatirlaticiFormu: route(NotThereYet, 'BelgeDetay'),
  TaramaGecmisi: route(NotThereYet, 'BelgeDetay'),
  BelgeDetay: route(NotThereYet, 'TespitEdilenIlaclar'),
  SaglikliGidaQuizAna: route(NotThereYet, 'SaglikliGidaQuizSorular'),
  SaglikliGidaQuizSorular: route(NotThereYet, 'SaglikliGidaQuizSonuc'),
  SaglikliGidaQuizSonuc: route(NotThereYet, 'SaglikliGidaQuizGecmisi'),
  SaglikliGidaQuizGecmisi: route(NotThereYet, 'SaglikliGidaQuizAna'),
  SaglikliGidaAlisverisi: route(NotThereYet, 'ProfilVelmoraScore', { userId: '0' }),
  TanitimEkrani: route(TanitimEkrani),
} satisfies Record<string, RouteEntry>;

export type RouteName = keyof typeof routeTable;
