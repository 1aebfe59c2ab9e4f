import { route } from '../core/navigation/routeEntry.ts';
import { NotThereYet } from '../ui/layout/notThereYet.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    Oduller: OpenParams;
    Leaderboard: OpenParams;
    Challenges: OpenParams;
    ChallengeOlustur: OpenParams;
    ChallengeDetay: OpenParams;
    DunyaSaglik: OpenParams;
    AnaSayfaPaylas: OpenParams;
    SosyalAkisEkrani: OpenParams;
    ArkadasQrEkrani: OpenParams;
    ArkadasKodEkrani: OpenParams;
  }
}

export const socialRoutes = {
  Oduller: route(NotThereYet, 'Leaderboard'),
  Leaderboard: route(NotThereYet, 'Challenges'),
  Challenges: route(NotThereYet, 'ChallengeDetay', { id: 1 }),
  ChallengeOlustur: route(NotThereYet, 'ChallengeDetay', { id: 1 }),
  ChallengeDetay: route(NotThereYet, 'Leaderboard'),
  DunyaSaglik: route(NotThereYet, 'Leaderboard'),
  AnaSayfaPaylas: route(NotThereYet, 'SosyalAkisEkrani'),
  SosyalAkisEkrani: route(NotThereYet, 'AnaSayfaPaylas'),
  ArkadasQrEkrani: route(NotThereYet, 'Profil'),
  ArkadasKodEkrani: route(NotThereYet, 'ArkadasQrEkrani'),
};
