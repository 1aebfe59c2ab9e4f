import { route, screen } from '../core/navigation/routeEntry.ts';
import type { FriendInviteIdentity } from '../core/records/social/friendProfile.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    Oduller: undefined;
    Leaderboard: undefined;
    Challenges: undefined;
    ChallengeOlustur: undefined;
    ChallengeDetay: { id: number | string } | undefined;
    DunyaSaglik: undefined;
    AnaSayfaPaylas: undefined;
    SosyalAkisEkrani: undefined;
    /** The screen works for the current user, whoever is named here. */
    ArkadasQrEkrani: FriendInviteIdentity | undefined;
    ArkadasKodEkrani: undefined;
  }
}

const OdullerEkrani = screen(() => import('./rewards/OdullerEkrani.tsx'));
const Leaderboard = screen(() => import('./leaderboard/Leaderboard.tsx'));
const ChallengeListeEkrani = screen(() => import('./challenges/ChallengeListeEkrani.tsx'));
const ChallengeOlusturEkrani = screen(() => import('./challenges/ChallengeOlusturEkrani.tsx'));
const ChallengeDetayEkrani = screen(() => import('./challenges/ChallengeDetayEkrani.tsx'));
const DunyaSaglik = screen(() => import('./world/DunyaSaglik.tsx'));
const AnaSayfaPaylas = screen(() => import('./share/AnaSayfaPaylas.tsx'));
const SosyalAkisEkrani = screen(() => import('./feed/SosyalAkisEkrani.tsx'));
const ArkadasQrEkrani = screen(() => import('./friends/ArkadasQrEkrani.tsx'));
const ArkadasKodEkrani = screen(() => import('./friends/ArkadasKodEkrani.tsx'));

export const socialRoutes = {
  Oduller: route(OdullerEkrani, 'Leaderboard'),
  Leaderboard: route(Leaderboard, 'Challenges'),
  Challenges: route(ChallengeListeEkrani),
  ChallengeOlustur: route(ChallengeOlusturEkrani),
  ChallengeDetay: route(ChallengeDetayEkrani, 'Leaderboard'),
  DunyaSaglik: route(DunyaSaglik, 'Leaderboard'),
  AnaSayfaPaylas: route(AnaSayfaPaylas, 'SosyalAkisEkrani'),
  SosyalAkisEkrani: route(SosyalAkisEkrani, 'AnaSayfaPaylas'),
  ArkadasQrEkrani: route(ArkadasQrEkrani, 'Profil'),
  ArkadasKodEkrani: route(ArkadasKodEkrani, 'ArkadasQrEkrani'),
};
