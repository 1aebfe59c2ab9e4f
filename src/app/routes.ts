/*
 * Connects each route name with the screen it opens and with the parameters a caller may pass. The
 * first screen is imported statically, while the others sit behind dynamic imports that load on
 * demand. `appRoutes` then wraps them with `route`, in some cases together with the name of
 * another route. Several names may lead to one screen, so a name says nothing certain about which
 * module is behind it.
 */
import { route, screen } from '../core/navigation/routeEntry.ts';
import IlkEkran from './onboarding/IlkEkran.tsx';

/**
 * Merges these names into the `RouteParams` interface of the navigation module. It exists for the
 * type checker only and registers nothing at run time, so a new route needs an entry here and one
 * in `appRoutes`. Where `undefined` is part of a union, the parameters can be left out altogether.
 */
declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    IlkEkran: undefined;
    Home: undefined;
    MainScreen: undefined;
    Login: { email?: string } | undefined;
    Giris: { email?: string } | undefined;
    KayitOl: { email?: string } | undefined;
    EmailOnay: { email?: string } | undefined;
    SifremiUnuttum: { email?: string } | undefined;
    KurumsalKayit: undefined;
    KurumsalKayitEkrani: undefined;
    DavetKullan: { kod?: string } | undefined;
    DilSecici: undefined;
    Welcome: undefined;
    AyarlarEkrani: undefined;
    BasariHikayeleriEkrani: undefined;
    Hesabim: undefined;
    TanitimEkrani: { title?: string; featureKey?: string } | undefined;
  }
}

// Part of the app's first code.
const firstScreen = { preload: async () => {}, ready: IlkEkran };
/**
 * `screen` receives a function and not a promise, so evaluating this module does not by itself
 * start the import.
 */
const LoginScreen = screen(() => import('./account/LoginScreen.tsx'));
const KayitOl = screen(() => import('./account/KayitOl.tsx'));
const EmailOnay = screen(() => import('./account/EmailOnay.tsx'));
const SifremiUnuttum = screen(() => import('./account/SifremiUnuttum.tsx'));
const KurumsalKayitEkrani = screen(() => import('./account/KurumsalKayitEkrani.tsx'));
const DavetKullanEkrani = screen(() => import('./account/DavetKullanEkrani.tsx'));
const HesabimEkrani = screen(() => import('./account/HesabimEkrani.tsx'));
const AnaSayfaEkrani = screen(() => import('./shell/AnaSayfaEkrani.tsx'));
const DilSecici = screen(() => import('./settings/DilSecici.tsx'));
const Welcome = screen(() => import('./onboarding/Welcome.tsx'));
const AyarlarEkrani = screen(() => import('./settings/AyarlarEkrani.tsx'));
const BasariHikayeleriEkrani = screen(() => import('./onboarding/BasariHikayeleriEkrani.tsx'));
const TanitimEkrani = screen(() => import('./onboarding/TanitimEkrani.tsx'));

export const appRoutes = {
  IlkEkran: route(firstScreen, 'Login'),
  Home: route(AnaSayfaEkrani, 'AnaSayfaCanliEntegre'),
  MainScreen: route(AnaSayfaEkrani, 'AnaSayfaCanliEntegre'),
  Login: route(LoginScreen, 'KayitOl'),
  Giris: route(LoginScreen, 'KayitOl'),
  KayitOl: route(KayitOl),
  EmailOnay: route(EmailOnay),
  SifremiUnuttum: route(SifremiUnuttum, 'Login'),
  KurumsalKayit: route(KurumsalKayitEkrani),
  KurumsalKayitEkrani: route(KurumsalKayitEkrani),
  DavetKullan: route(DavetKullanEkrani),
  DilSecici: route(DilSecici, 'AyarlarEkrani'),
  Welcome: route(Welcome, 'IlkEkran'),
  AyarlarEkrani: route(AyarlarEkrani, 'DilSecici'),
  BasariHikayeleriEkrani: route(BasariHikayeleriEkrani, 'Profil'),
  Hesabim: route(HesabimEkrani),
  TanitimEkrani: route(TanitimEkrani),
};
