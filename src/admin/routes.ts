/*
 * Adds the admin screens to the navigation: the block below merges their parameters into
 * `RouteParams`, and the table at the end ties each route name to a screen whose module comes
 * through a dynamic import.
 */
import { route, screen } from '../core/navigation/routeEntry.ts';
import type { AdminUser } from './panel/panelRules.ts';

declare module '../core/navigation/routes.ts' {
  interface RouteParams {
    KurumsalPanel: { kurumsalId?: string } | undefined;
    KurumsalDashboard: { kurumsalId?: string } | undefined;
    AdminPanel: undefined;
    AdminGidaDetay: { foodId?: string } | undefined;
    AdminUyeDetay: { user?: AdminUser } | undefined;
  }
}

/**
 * Serves two route names, so both open the same component.
 */
const dashboard = screen(() => import('./corporate/KurumsalDashboard.tsx'));
const panel = screen(() => import('./panel/KullanicilarListesiEkrani.tsx'));
const food = screen(() => import('./panel/AdminGidaDetayEkrani.tsx'));
const member = screen(() => import('./panel/AdminUyeDetayEkrani.tsx'));

export const adminRoutes = {
  KurumsalPanel: route(dashboard),
  KurumsalDashboard: route(dashboard),
  AdminPanel: route(panel, 'Profil'),
  AdminGidaDetay: route(food, 'AdminPanel'),
  AdminUyeDetay: route(member, 'AdminPanel'),
};
