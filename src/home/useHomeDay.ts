import { useState } from 'react';
import { HEALTH_METRICS } from '../core/records/daily/healthMetrics.ts';
import {
  getFriendChallengesForUser,
  getLocalFriendChallengesForUser,
} from '../core/records/social/friendChallenges.ts';
import { getStories, type Story } from '../core/records/social/stories.ts';
import { sleep } from '../shared/async.ts';
import { useScreenData } from '../ui/hooks/useScreenData.ts';
import { readHomeDay, takeOpeningDay } from './homeOpening.ts';
import { hasNewChallenge, type LatestWalk } from './homeRules.ts';
import { readLatestWalk } from './homeService.ts';

/** What its cards tell. They are further down and follow a moment later. */
export interface HomeCards {
  stories: Story[];
  latestWalk: LatestWalk | null;
  isNewChallenge: boolean;
}

const STORIES_SHOWN = 3;

async function readHomeCards(userId: string): Promise<HomeCards> {
  const [stories, latestWalk, challenges] = await Promise.all([
    getStories(userId),
    readLatestWalk(userId),
    getLocalFriendChallengesForUser(userId),
  ]);
  return {
    stories: stories.slice(0, STORIES_SHOWN),
    latestWalk,
    isNewChallenge: hasNewChallenge(challenges, userId),
  };
}

/** Right after the start, taps go first; the refresh may come this much later. */
const FIRST_REFRESH_DELAY_MS = 1000;

/** The home screen's data: what the phone knows at once, then what the sensors and the backend add to it. */
export function useHomeDay() {
  const [opening] = useState(takeOpeningDay);
  const [refreshDelay] = useState(() => opening && sleep(FIRST_REFRESH_DELAY_MS));
  const loadRefresh = async () => {
    await refreshDelay;
    return import('./homeRefresh.ts');
  };

  const figures = useScreenData({
    read: readHomeDay,
    refresh: async ({ id }) => (await loadRefresh()).refreshDayFigures(id),
    watch: [HEALTH_METRICS],
  });
  const cards = useScreenData({
    read: ({ id }) => readHomeCards(id),
    async refresh({ id }) {
      const { refreshLatestWalk, refreshProfile } = await loadRefresh();
      await Promise.all([refreshLatestWalk(id), getFriendChallengesForUser(id), refreshProfile(id)]);
    },
  });

  const known = figures.data ?? opening;
  // The sensor's count may be ahead of the stored one.
  const steps = Math.max(known?.figures.steps ?? 0, figures.remote?.steps ?? 0);
  return { day: known && { ...known, figures: { ...known.figures, steps } }, cards: cards.data, status: figures };
}
