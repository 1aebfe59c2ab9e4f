/*
 * Keeps the state of one horse game round for the screen: feeding moves it forward, finishing
 * evaluates and saves it, and resetting opens the next one. Sound and vibration accompany each of
 * these steps.
 */
import { useCallback, useEffect, useState } from 'react';
import { playGameSound } from '../../device/gameSound.ts';
import { phone } from '../../phone/index.ts';
import { useResultSave } from '../shared/useResultSave.ts';
import type { GameFood } from './gameFoods.ts';
import { evaluateHorseGame, feedHorse, type HorseGameResult, NEW_ROUND } from './horseRules.ts';
import { applyHorseGameScore } from './horseService.ts';

const RESTART_NOTICE_MS = 1400;

/**
 * The vibrator may be absent, and the sound is not awaited, so play goes on without either.
 */
function signal(sound: Parameters<typeof playGameSound>[0], vibration: number | number[]) {
  phone.vibrator?.vibrate(vibration);
  void playGameSound(sound);
}

export function useHorseFeedingGame() {
  const [game, setGame] = useState(NEW_ROUND);
  const [result, setResult] = useState<HorseGameResult>();
  /** The food whose feedback is open. */
  const [feedback, setFeedback] = useState<GameFood>();
  const [roundId, setRoundId] = useState(0);
  const [isJustRestarted, setJustRestarted] = useState(false);
  const saving = useResultSave(applyHorseGameScore);

  useEffect(() => {
    // Round 0 is the first one, so opening the screen shows no restart notice.
    if (roundId === 0) return;
    setJustRestarted(true);
    const timer = setTimeout(() => setJustRestarted(false), RESTART_NOTICE_MS);
    return () => clearTimeout(timer);
  }, [roundId]);

  // Stable, so that a feeding does not render the lanes' 96 cards again.
  const feed = useCallback(
    (food: GameFood) => {
      // A finished round takes no more food, so the evaluated result keeps matching the game
      // shown.
      if (result) return;
      signal('tap', 18);
      // The updater form receives the latest round, which spares the callback a dependency on game
      // that would change it at each feeding.
      setGame((round) => feedHorse(round, food));
      setFeedback(food);
    },
    [result],
  );

  return {
    game,
    result,
    feedback,
    roundId,
    isJustRestarted,
    saving,
    feed,
    clearFeedback: () => setFeedback(undefined),
    // Works on the local outcome, because the result state changes only with the next render. Lost
    // rounds are not saved.
    finishGame() {
      const outcome = evaluateHorseGame(game);
      setResult(outcome);
      if (!outcome.won) return signal('fail', 45);
      signal('success', [0, 35, 45, 35]);
      void saving.save(outcome);
    },
    resetGame() {
      signal('reset', 25);
      setGame(NEW_ROUND);
      setResult(undefined);
      setFeedback(undefined);
      setRoundId(roundId + 1);
      saving.nextRound();
    },
  };
}
