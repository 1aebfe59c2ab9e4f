import { useNavigation } from '@react-navigation/core';
import { type Dispatch, type SetStateAction, useCallback, useEffect, useRef, useState } from 'react';
import { getLocalFriendChallengesForUser } from '../core/records/social/friendChallenges.ts';
import { getStories, type Story } from '../core/records/social/stories.ts';
import { onSignOut } from '../core/session/signOuts.ts';
import { useOnShown } from '../ui/hooks/useOnShown.ts';
import { hasNewChallenge, type LatestWalk } from './homeRules.ts';
import { type DayFigures, type HomeUser, readDayFigures, readHomeUser, readLatestWalk } from './homeService.ts';

/** What the screen begins with. */
export interface HomeDay {
  user: HomeUser;
  figures: DayFigures;
}

/** What its cards tell. They are further down and follow a moment later. */
export interface HomeCards {
  stories: Story[];
  latestWalk: LatestWalk | null;
  isNewChallenge: boolean;
}

const STORIES_SHOWN = 3;

export async function readHomeDay(): Promise<HomeDay> {
  const user = await readHomeUser();
  return { user, figures: await readDayFigures(user.id) };
}

async function readHomeCards(userId: string): Promise<HomeCards> {
  const [stories, latestWalk, challenges] = await Promise.all([
    getStories(),
    readLatestWalk(userId),
    getLocalFriendChallengesForUser(userId),
  ]);
  return {
    stories: stories.slice(0, STORIES_SHOWN),
    latestWalk,
    isNewChallenge: hasNewChallenge(challenges, userId),
  };
}

let prepared: HomeDay | null = null;

/** The next home screen opens with a day that was read before. */
export function openWith(day: HomeDay): void {
  prepared = day;
}

/** It is for one screen, also when that is covered at once: the next one may be another user's. */
function takePrepared(): HomeDay | null {
  const day = prepared;
  prepared = null;
  return day;
}

/** A screen that has just opened answers to taps first; what the backend adds may come a moment later. */
const FIRST_LOOK_MS = 1000;
const firstLook = () => new Promise((resolve) => setTimeout(resolve, FIRST_LOOK_MS));

/** Nothing is drawn again for news that tell what is known. */
const withNews =
  <T>(news: Partial<T>) =>
  (before: T | null): T => {
    const after = { ...before, ...news } as T;
    return before && JSON.stringify(after) === JSON.stringify(before) ? before : after;
  };

/** The home screen's data: what the phone knows at once, then what the sensors and the backend add to it. */
export function useHomeDay() {
  const navigation = useNavigation();
  const [day, setDay] = useState(takePrepared);
  const unused = useRef(day);
  const [cards, setCards] = useState<HomeCards | null>(null);

  const load = useCallback(async (isShown: () => boolean) => {
    const take = <T>(set: Dispatch<SetStateAction<T | null>>, news: Partial<T>) => {
      if (isShown()) set(withNews(news));
    };
    const opening = unused.current;
    unused.current = null;
    const known = opening ?? (await readHomeDay());
    take(setDay, known);
    const { id } = known.user;
    take(setCards, await readHomeCards(id));

    if (opening) await firstLook();
    const { refreshChallenges, refreshDayFigures, refreshLatestWalk } = await import('./homeRefresh.ts');
    await Promise.all([
      refreshDayFigures(id).then((figures) => take(setDay, { figures })),
      refreshLatestWalk(id).then((latestWalk) => take(setCards, { latestWalk })),
      refreshChallenges(id).then((all) => take(setCards, { isNewChallenge: hasNewChallenge(all, id) })),
    ]);
  }, []);
  useOnShown(load);

  // Whoever goes back to this screen after a sign-out must not see the former user's day, not even for a moment.
  useEffect(() => {
    const signOuts = onSignOut(() => {
      if (navigation.isFocused()) return;
      unused.current = null;
      setDay(null);
      setCards(null);
    });
    return () => signOuts.remove();
  }, [navigation]);

  return { day, cards };
}
