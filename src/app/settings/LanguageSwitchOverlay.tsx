/*
 * Listens for the start and end of a language switch and covers the app in between with a progress
 * card. The start event sets off a ticker that derives bar, stage and remaining seconds from the
 * elapsed time. The end event stops it, then either completes the bar and hides the card shortly
 * after, or hides it at once if the language did not change.
 */
import { clsx } from 'clsx';
import { useEffect, useRef, useState } from 'react';
import { i18n, LANGUAGE_SWITCH_EVENT } from '../../core/i18n/i18n.ts';
import { phone } from '../../phone/index.ts';
import { Spinner } from '../../ui/layout/Spinner.tsx';
import css from './LanguageSwitchOverlay.module.css';
import { getSecondsLeft, getSimulatedProgress, getSwitchStage } from './switchProgress.ts';

const TICK_MS = 120;
const HIDE_AFTER_MS = 320;

/**
 * Indexed by `stage`: the ticker yields 0 to 2, and only a successful end sets 3.
 */
const STAGES = ['preparing', 'loading', 'refreshing', 'completed'];

const hidden = { visible: false, progress: 0, stage: 0, secondsLeft: 5, language: 'en' };

/** Covers the app while its language changes. */
export function LanguageSwitchOverlay() {
  const [state, setState] = useState(hidden);
  const sheet = useRef<HTMLDivElement>(null);

  // Subscribes once per mount. The timers live in this closure, so the listener and the cleanup
  // work on the same ones, and `i18n.language` is read afresh at each event.
  useEffect(() => {
    let ticker: ReturnType<typeof setInterval> | undefined;
    let hiding: ReturnType<typeof setTimeout> | undefined;
    const clearTimers = () => {
      clearInterval(ticker);
      clearTimeout(hiding);
    };
    const begin = (language: string) => {
      const startedAt = Date.now();
      setState({ visible: true, progress: 10, stage: 0, secondsLeft: 5, language });
      // Works from the start time, so late ticks do not add up to an error. At 1650 ms it shows
      // 62.5 %, stage 1 and 4 seconds left.
      ticker = setInterval(() => {
        const elapsed = Date.now() - startedAt;
        setState({
          visible: true,
          progress: getSimulatedProgress(elapsed),
          stage: getSwitchStage(elapsed),
          secondsLeft: getSecondsLeft(elapsed),
          language,
        });
      }, TICK_MS);
    };
    const heard = phone.events.on(LANGUAGE_SWITCH_EVENT, (event) => {
      const language = event?.language ?? i18n.language ?? 'en';
      // A language applied again changes nothing that the user could see.
      if (event?.switching && language === i18n.language) return;
      // Without this, a switch that starts within the 320 ms of the previous one's ending would be
      // hidden by the old timeout, and a second start would leave two tickers running.
      clearTimers();
      if (event?.switching) {
        begin(language);
        return;
      }
      if (language !== i18n.language) {
        setState(hidden); // it could not be loaded: nothing was completed
        return;
      }
      // `visible` is carried over on purpose: the end of a switch whose start was ignored above
      // leaves the overlay closed.
      setState((before) => ({ ...before, progress: 100, stage: 3, secondsLeft: 0, language }));
      hiding = setTimeout(() => setState((before) => ({ ...before, visible: false })), HIDE_AFTER_MS);
    });
    return () => {
      clearTimers();
      heard.remove();
    };
  }, []);

  const { visible, progress, stage, secondsLeft, language } = state;
  // In the top layer, above an open dialog too.
  useEffect(() => {
    // The element exists only after a render with `visible` set, so it can be opened no earlier
    // than in this effect.
    if (visible) sheet.current?.showPopover();
  }, [visible]);
  if (!visible) return null;

  // In the language being applied once its catalogue is there, until then in the one that the user is leaving.
  const t = i18n.getFixedT(i18n.hasResourceBundle(language, 'translation') ? language : i18n.language);
  // On the simulated curve 50 % is passed after about 1.1 seconds, and the hourglass turns at the
  // next tick.
  const isHalfDone = progress >= 50;
  return (
    <div ref={sheet} className={css.layer} popover="manual" role="status">
      <div className={css.card}>
        <Spinner size={44} />
        <h2 className={css.title}>{t('app.languageSwitch.title')}</h2>
        <p>{t(`app.languageSwitch.${STAGES[stage]}`)}</p>
        <div className={css.row} aria-hidden="true">
          <div className={css.track}>
            <div className={css.fill} style={{ width: `${Math.max(progress, 8)}%` }} />
          </div>
          <span className={clsx(css.hourglass, isHalfDone && css.turned)}>⌛</span>
        </div>
        <p className={css.left}>
          {secondsLeft > 0 ? t('app.languageSwitch.left', { seconds: secondsLeft }) : t('app.languageSwitch.completed')}
        </p>
      </div>
    </div>
  );
}
