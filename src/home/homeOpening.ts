import { type DayFigures, type HomeUser, readDayFigures, readHomeUser } from './homeService.ts';

// The start of the app reads the day before it renders, so that home appears once, with its figures.

export interface HomeDay {
  user: HomeUser;
  figures: DayFigures;
}

export async function readHomeDay(): Promise<HomeDay> {
  const user = await readHomeUser();
  return { user, figures: await readDayFigures(user.id) };
}

let prepared: HomeDay | undefined;

/** The next home screen opens with this day. */
export function openWith(day: HomeDay): void {
  prepared = day;
}

/** Returns it once: the next home screen may be another user's. */
export function takeOpeningDay(): HomeDay | undefined {
  const day = prepared;
  prepared = undefined;
  return day;
}
