import { route, screen } from '../core/navigation/routeEntry.ts';

export interface WalkScreenParams {
  /** kcal to burn. */
  hedefKalori?: number;
  /** Body weight in kg. */
  kilo?: number;
  /** The goal's name; in a burn walk the food's title. */
  gida?: string;
  /** "burn-food" walks off a food; anything else walks to a target distance. */
  walkMode?: string;
  consumptionEntryId?: string | number;
  preselectedHeartTrackingEnabled?: boolean;
  /** The caller has asked about heart tracking already. */
  heartTrackingPreferenceResolved?: boolean;
  /** Set by the fall screen. An open walk is shown with or without it. */
  resumeSession?: boolean;
}

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    YurumeyeBasla: WalkScreenParams | undefined;
    YakimHesaplayici: { kalori?: number | string; kilo?: number; gida?: string } | undefined;
    YuruyusKaydi: undefined;
  }
}

const YurumeyeBasla = screen(() => import('./screen/YurumeyeBasla.tsx'));
const YakimHesaplayici = screen(() => import('./burn/YakimHesaplayici.tsx'));
const YuruyusKaydi = screen(() => import('./records/YuruyusKaydi.tsx'));

export const activityRoutes = {
  YurumeyeBasla: route(YurumeyeBasla, 'ProfilVelmoraScore', { userId: '0' }),
  YakimHesaplayici: route(YakimHesaplayici, 'YurumeyeBasla'),
  YuruyusKaydi: route(YuruyusKaydi, 'YurumeyeBasla'),
};
