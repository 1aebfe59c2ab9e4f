import { screen } from '../../core/navigation/routeEntry.ts';

export const NotThereYet = screen(() => import('./NotThereYetScreen.tsx'));
