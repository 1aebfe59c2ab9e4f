/*
 * Connects the friend game's screen with its stored records. Opening rolls the day over if needed,
 * and the screen data is then read from storage and watches both records. Player actions are
 * passed as rules to changeAvatar, so the new values come back through the watched records and not
 * through local state. Local state holds just the last move and the celebrated target. Dialogs for
 * the greeting, a reached goal, food warnings, the goal lock and the day's result start from here,
 * too.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type FriendFood, friendGoalKey, friendStateKey } from '../../core/records/games/friendGame.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { useResultSave } from '../shared/useResultSave.ts';
import { doActivity, feedAvatar, getTodayKey, resetDay, warningKeyOf } from './friendRules.ts';
import {
  acknowledgeDailyIntro,
  changeAvatar,
  type FinishedDay,
  finishFriendDay,
  getLocalFriend,
  lockGoal,
  markGoalCelebrated,
  openFriendGame,
} from './friendService.ts';
import type { FriendActivity } from './friendTables.ts';
import { messageText, targetOf } from './friendTexts.ts';
import { isReached } from './goalRules.ts';

/** What the avatar did last, for its animation. */
export interface FriendMove {
  /**
   * Counts up with each move, so that eating the same food twice in a row still makes two
   * different moves.
   */
  turn: number;
  kind: 'eating' | 'moving';
  emoji: string;
}

const TAG = '[Friend] not saved:';

export function useVelmoraFriend() {
  const { t } = useTranslation();
  const { alert } = phone.dialogs;
  // The user whose game was opened by this screen. It's set after openFriendGame succeeds, so a
  // failed opening is tried again at the next read.
  const openedFor = useRef<string>(undefined);
  const status = useScreenData({
    // Only an opening rolls the day over: UTC midnight, mid-afternoon in some places, must not wipe a running game.
    async read({ id }) {
      if (openedFor.current !== id) await openFriendGame(id);
      openedFor.current = id;
      return getLocalFriend(id);
    },
    watch: [friendStateKey, friendGoalKey],
  });
  const { data: friend } = status;
  const userId = status.user?.id ?? '';
  const [move, setMove] = useState<FriendMove>();
  const [celebratedTarget, setCelebratedTarget] = useState<number>();

  const tellResult = ({ summary }: FinishedDay) =>
    alert(
      t(summary.healthyRange ? 'friendGame.finishGoodTitle' : 'friendGame.finishWarnTitle'),
      messageText(summary.message, t),
    );
  const saving = useResultSave<void, FinishedDay>(finishFriendDay, tellResult);

  const greet = useEffectEvent(() => {
    // Nothing happens without a loaded friend, or if today's greeting was already acknowledged.
    if (!friend || friend.state.introShownDay === getTodayKey(new Date())) return;
    void alert(t('friendGame.dailyPopupTitle'), t('friendGame.dailyPopupBody')).then(() =>
      logErrors(TAG, acknowledgeDailyIntro(userId)),
    );
  });
  // Runs when the user changes and not at each change of the friend; the effect event still sees
  // the latest friend.
  useEffect(() => {
    if (userId) greet();
  }, [userId]);

  const celebrate = useEffectEvent((target: number) => {
    setCelebratedTarget(target);
    // Stored without waiting for the dialog to close, so the same target isn't celebrated again at
    // the next opening.
    void logErrors(TAG, markGoalCelebrated(userId));
    void alert(t('friendGame.goalCelebrateTitle'), t('friendGame.goalCelebrateBody', targetOf(target)));
  });
  // Undefined while loading, false if the goal isn't reached, otherwise the target weight.
  const reachedTarget = friend && isReached(friend.goalPlan, friend.state.weight) && friend.goalPlan.targetWeight;
  // The target if it's reached and differs from the last one celebrated, else false. With target
  // 78 reached, a stored null gives 78 and a stored 78 gives false.
  const uncelebrated = reachedTarget !== friend?.goalPlan.lastCompletedTargetWeight && reachedTarget;
  useEffect(() => {
    if (uncelebrated) celebrate(uncelebrated);
  }, [uncelebrated]);

  const tellFailure = (error: unknown) => {
    console.warn(TAG, error);
    phone.toasts.show(t('app.storage.title'), 'long');
  };
  const play = (rule: Parameters<typeof changeAvatar>[1], shown?: Omit<FriendMove, 'turn'>) => {
    // Each action starts a new round of saving, so the outcome of an earlier finished day no
    // longer applies.
    saving.nextRound();
    // Without a move to show, as in resetDay, the last one is cleared, and the turns start at 1
    // again.
    setMove((last) => shown && { ...shown, turn: (last?.turn ?? 0) + 1 });
    changeAvatar(userId, rule).catch(tellFailure);
  };
  const tellLocked = (target: number) =>
    alert(t('friendGame.goalLockedTitle'), t('friendGame.goalLockedBody', targetOf(target)));
  const lock = async (wanted: number) => {
    // The stored plan decides: if a goal is already in force, the dialog names that goal's target
    // and not the wanted one.
    const { isNew, target } = await lockGoal(userId, wanted);
    if (isNew) await alert(t('friendGame.goalPinnedTitle'), t('friendGame.goalPinnedBody', targetOf(target)));
    else await tellLocked(target);
  };

  return {
    status,
    friend,
    move,
    celebratedTarget,
    saving,
    tellLocked,
    feed(food: FriendFood) {
      play((state) => feedAvatar(state, food), { kind: 'eating', emoji: food.emoji });
      const warning = warningKeyOf(food);
      if (warning)
        void alert(t(food.type === 'limited' ? 'friendGame.cautionTitle' : 'friendGame.warningTitle'), t(warning));
    },
    exercise: (activity: FriendActivity) =>
      play((state) => doActivity(state, activity), { kind: 'moving', emoji: activity.emoji }),
    resetDay: () => play(resetDay),
    finishDay() {
      // After a failure the same saving is retried; a new round would start over.
      if (saving.hasFailed) return saving.retry();
      saving.nextRound();
      return saving.save();
    },
    askToLock: (target: number) =>
      void alert(t('friendGame.goalConfirmTitle'), t('friendGame.goalConfirmBody', targetOf(target)), [
        { text: t('common.no'), style: 'cancel' },
        { text: t('common.yes'), onPress: () => void lock(target).catch(tellFailure) },
      ]),
  };
}
