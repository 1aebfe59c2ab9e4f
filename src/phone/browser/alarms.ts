import i18next from 'i18next';
import {
  ALARMS_NAME,
  type Alarm,
  type AlarmTable,
  forget,
  isMedicine,
  isOnTime,
  isPastDose,
  plannedAlarms,
  takeDue,
  waitFor,
  wordsOf,
} from './alarmRules.ts';
import { alarmStore, readAlarms, writeAlarms } from './alarmStore.ts';
import { appState } from './appState.ts';
import { dialogs } from './dialogs.ts';
import { readSetting, writeSetting } from './localSettings.ts';
import { forTheCoach } from './noticeOptions.ts';
import { closeNotices, composeNotice, showNotice } from './notices.ts';
import { openedNotices } from './worker.ts';

type Change = (table: AlarmTable) => void;

/** When the table could not be read. */
const RETRY_MS = 60_000;

const otherTabs = new BroadcastChannel(ALARMS_NAME);
let timer: ReturnType<typeof setTimeout> | undefined;
let waiting: Change[] = [];
let turn: Promise<void> | undefined;

/**
 * A medicine's reminder changes hundreds of alarms at once: changes that arrive before the table has been read share
 * one write.
 */
export function changeAlarms(change: Change): Promise<void> {
  waiting.push(change);
  return look();
}

function look(): Promise<void> {
  turn ??= takeTurn();
  return turn;
}

/**
 * Takes out the due alarms, applies the changes and sets the timer. In this order, because a change may reuse the id of
 * a due alarm.
 */
async function takeTurn(): Promise<void> {
  let changes: Change[] | undefined;
  const takeChanges = () => {
    const taken = waiting;
    waiting = [];
    turn = undefined;
    return taken;
  };
  let due: Alarm[] = [];
  let wait = RETRY_MS;
  try {
    await alarmStore.write(async (rows) => {
      const table = await readAlarms(rows);
      changes = takeChanges();
      const now = Date.now();
      const size = table.size;
      due = takeDue(table, now);
      for (const change of changes) change(table);
      wait = waitFor(table, now);
      if (changes.length > 0 || due.length > 0 || table.size < size) writeAlarms(rows, table);
    });
    if (changes?.length) otherTabs.postMessage('changed');
  } catch (error) {
    due = notYetRung(due);
    throw error;
  } finally {
    changes ??= takeChanges(); // the table could not be read, and the caller gets the error
    clearTimeout(timer);
    timer = setTimeout(lookAgain, wait);
    for (const alarm of due) ring(alarm).catch((error) => console.warn('[Alarms] It will ring again:', error));
  }
}

/** On a full phone what rings can neither be claimed nor taken out of the table, but `localStorage` has room of its own. */
function notYetRung(due: Alarm[]): Alarm[] {
  const rungUntil = Number(readSetting('alarms-rung-until'));
  const newest = due.at(-1);
  if (newest) writeSetting('alarms-rung-until', String(newest.at));
  return due.filter(({ at }) => at > rungUntil);
}

function lookAgain(): void {
  look().catch((error) => console.warn('[Alarms] The table could not be read:', error));
  closeNotices((notice) => isPastDose(notice, Date.now())).catch(() => {});
}

async function ring(alarm: Alarm): Promise<void> {
  const composed = alarm.userInfo ? await composeNotice(alarm.id) : null;
  if (composed !== false) await tell(alarm, composed);
  await changeAlarms((table) => forget(table, alarm));
}

async function tell(alarm: Alarm, composed: string | null): Promise<void> {
  const { channelId, title, userInfo } = alarm;
  const now = Date.now();
  const message = wordsOf(composed ? { ...alarm, message: composed, language: i18next.language } : alarm, now);
  try {
    await showNotice({ channelId, title, message, userInfo }, alarm);
  } catch (error) {
    console.warn('[Alarms] The notice could not be shown:', error);
    if (isMedicine(alarm)) void dialogs.alert(title, message, [], true); // a dose must not pass unseen
  }
  if (isOnTime(alarm, now)) openedNotices.put(forTheCoach(alarm, composed));
}

export const readPlannedAlarms = async () => plannedAlarms(await alarmStore.read(readAlarms));

/** Starts ringing, beginning with what fell due while the app was closed. */
export function startAlarms(): void {
  otherTabs.onmessage = lookAgain;
  appState.onChange((state) => {
    if (state === 'active') lookAgain(); // a frozen page has missed its timer
  });
  lookAgain();
}
