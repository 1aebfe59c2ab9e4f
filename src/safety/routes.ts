import { route, screen } from '../core/navigation/routeEntry.ts';

/** All optional. The screen shows the stored countdown, whatever the two times say. */
export interface FallScreenParams {
  /** A cancel goes back to the walk. */
  returnToWalking?: boolean;
  countdownStartedAt?: number;
  countdownSeconds?: number;
}

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    ProfilAcilKontak: undefined;
    DusmeAlgilama: FallScreenParams | undefined;
  }
}

const ProfilAcilKontak = screen(() => import('./contactsScreen/ProfilAcilKontak.tsx'));
const DusmeAlgilama = screen(() => import('./fallScreen/DusmeAlgilama.tsx'));

export const safetyRoutes = {
  ProfilAcilKontak: route(ProfilAcilKontak, 'DusmeAlgilama'),
  DusmeAlgilama: route(DusmeAlgilama),
};
