import { activityRoutes } from '../../activity/routes.ts';
import { adminRoutes } from '../../admin/routes.ts';
import type { RouteEntry } from '../../core/navigation/routeEntry.ts';
import type { RouteName } from '../../core/navigation/routes.ts';
import { gamesRoutes } from '../../games/routes.ts';
import { habitsRoutes } from '../../habits/routes.ts';
import { homeRoutes } from '../../home/routes.ts';
import { meddocsRoutes } from '../../meddocs/routes.ts';
import { nutritionRoutes } from '../../nutrition/routes.ts';
import { profileRoutes } from '../../profile/routes.ts';
import { safetyRoutes } from '../../safety/routes.ts';
import { sleepRoutes } from '../../sleep/routes.ts';
import { socialRoutes } from '../../social/routes.ts';
import { vitalsRoutes } from '../../vitals/routes.ts';
import { appRoutes } from '../routes.ts';

/** Every screen of the app. Two names may share a screen; each is a route of its own in the stack. */
export const routeTable: Record<RouteName, RouteEntry> = {
  ...appRoutes,
  ...homeRoutes,
  ...nutritionRoutes,
  ...safetyRoutes,
  ...activityRoutes,
  ...sleepRoutes,
  ...vitalsRoutes,
  ...habitsRoutes,
  ...socialRoutes,
  ...meddocsRoutes,
  ...profileRoutes,
  ...gamesRoutes,
  ...adminRoutes,
};
