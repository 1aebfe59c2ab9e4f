import { useCallback, useState } from 'react';
import { type FriendChallenge, getLocalFriendChallengesForUser } from '../core/store/friendChallenges.ts';
import { getStories, type Story } from '../core/store/stories.ts';
import { useOnShown } from '../ui/useOnShown.ts';
import { hasNewChallenge, type LatestWalk } from './homeRules.ts';
import { type DayFigures, type HomeUser, readDayFigures, readHomeUser, readLatestWalk } from './homeService.ts';

export interface HomeDay {
  user: HomeUser;
  figures: DayFigures;
  stories: Story[];
  latestWalk: LatestWalk | null;
  challenges: FriendChallenge[];
}

const STORIES_SHOWN = 3;

/** All that the phone knows, in one go, so that the screen is drawn once and does not jump. */
async function readHomeDay(): Promise<HomeDay> {
  const user = await readHomeUser();
  const [figures, stories, latestWalk, challenges] = await Promise.all([
    readDayFigures(user.id),
    getStories(),
    readLatestWalk(user.id),
    getLocalFriendChallengesForUser(user.id),
  ]);
  return { user, figures, stories: stories.slice(0, STORIES_SHOWN), latestWalk, challenges };
}

let prepared: HomeDay | null = null;

/** Reads the day before the screen opens, so that it opens with it. */
export async function prepareHomeDay(): Promise<void> {
  prepared = await readHomeDay();
}

/** A screen that has just opened answers to taps first; what the backend adds may come a moment later. */
const FIRST_LOOK_MS = 1000;
const firstLook = () => new Promise((resolve) => setTimeout(resolve, FIRST_LOOK_MS));

const withNews = (day: HomeDay, news: Partial<HomeDay>): HomeDay => {
  const changed = { ...day, ...news };
  return JSON.stringify(changed) === JSON.stringify(day) ? day : changed;
};

/** The home screen's data: what the phone knows at once, then what the sensors and the backend add to it. */
export function useHomeDay() {
  const [day, setDay] = useState(prepared);

  const load = useCallback(async (isShown: () => boolean) => {
    const take = (news: Partial<HomeDay>) => {
      if (isShown()) setDay((before) => before && withNews(before, news));
    };
    const opening = prepared;
    prepared = null;
    const known = opening ?? (await readHomeDay());
    if (isShown()) setDay(known);
    if (opening) await firstLook();
    const { id } = known.user;
    const { refreshChallenges, refreshDayFigures, refreshLatestWalk } = await import('./homeRefresh.ts');
    await Promise.all([
      refreshDayFigures(id).then((figures) => take({ figures })),
      refreshLatestWalk(id).then((latestWalk) => take({ latestWalk })),
      refreshChallenges(id).then((challenges) => take({ challenges })),
    ]);
  }, []);
  useOnShown(load);

  return { day, isNewChallenge: day !== null && hasNewChallenge(day.challenges, day.user.id) };
}
