import i18next from 'i18next';
import { type Alarm, type AlarmTable, forget, isMedicine, isOnTime, takeDue, waitFor } from './alarmRules.ts';
import { appState } from './appState.ts';
import { answerTo, openTable } from './database.ts';
import { dialogs } from './dialogs.ts';
import { composeNotice, showNotice } from './notices.ts';
import { openedNotices } from './worker.ts';

type Change = (table: AlarmTable) => void;

const kept = openTable('velmora-alarms', 'alarms');
const otherTabs = new BroadcastChannel('velmora-alarms');
let timer: ReturnType<typeof setTimeout> | undefined;
let waiting: Change[] = [];
let turn: Promise<void> | undefined;

/** Planning a medicine changes hundreds of alarms in one go: all that come until the table has been read are one write. */
export function changeAlarms(change: Change): Promise<void> {
  waiting.push(change);
  return look();
}

function look(): Promise<void> {
  turn ??= takeTurn();
  return turn;
}

/** Takes out what is due, makes the changes and sets the timer. In this order: a change may reuse the id of a due one. */
async function takeTurn(): Promise<void> {
  let changes: Change[] | undefined;
  const takeChanges = () => {
    const taken = waiting;
    waiting = [];
    turn = undefined;
    return taken;
  };
  let due: Alarm[] = [];
  let wait = 0;
  try {
    await kept.write(async (rows) => {
      const alarms = await answerTo<Alarm[] | undefined>(rows.get('all'));
      changes = takeChanges();
      const now = Date.now();
      const table: AlarmTable = new Map(alarms?.map((alarm) => [alarm.id, alarm]));
      const size = table.size;
      due = takeDue(table, now);
      for (const change of changes) change(table);
      wait = waitFor(table, now);
      if (changes.length > 0 || due.length > 0 || table.size < size) rows.put([...table.values()], 'all');
    });
  } finally {
    changes ??= takeChanges(); // the table could not be read, and whoever waits hears of it
  }
  clearTimeout(timer);
  timer = setTimeout(lookAgain, wait);
  if (changes.length > 0) otherTabs.postMessage('changed');
  for (const alarm of due) ring(alarm).catch((error) => console.warn('[Alarms] It will ring again:', error));
}

const lookAgain = () => look().catch((error) => console.warn('[Alarms] The table could not be read:', error));

async function ring(alarm: Alarm): Promise<void> {
  const composed = alarm.userInfo ? await composeNotice(alarm.id) : null;
  if (composed !== false) await tell(alarm, composed);
  await changeAlarms((table) => forget(table, alarm));
}

async function tell(alarm: Alarm, composed: string | null): Promise<void> {
  const { id, channelId, title, at, userInfo } = alarm;
  const text = composed ?? alarm.message;
  const onTime = isOnTime(alarm, Date.now());
  const time = new Date(at).toLocaleTimeString(i18next.language || 'en', { hour: '2-digit', minute: '2-digit' });
  const message = onTime ? text : `${time} · ${text}`;
  try {
    await showNotice({ channelId, title, message, userInfo }, { id, at });
  } catch (error) {
    console.warn('[Alarms] The notice could not be shown:', error);
    if (isMedicine(alarm)) void dialogs.alert(title, message); // a dose must not pass unseen
  }
  if (!onTime) return;
  if (isMedicine(alarm)) speak({ voiceEventKey: 'onMedicationDue', voiceMessage: text });
  else if (userInfo) speak(composed ? { ...userInfo, voiceMessage: composed } : userInfo);
  else speak({ voiceEventKey: 'onWaterReminderNeeded' }); // all other alarms are these
}

/** Hands it to the voice coach, who would otherwise show the same notice a second time. */
function speak(userInfo: Record<string, string>): void {
  let params = {};
  try {
    params = JSON.parse(userInfo.voiceParams ?? '{}');
  } catch {
    // whatever it was, the notice is on the screen
  }
  openedNotices.put({ ...userInfo, voiceParams: JSON.stringify({ ...params, skipNotificationOutput: true }) });
}

/** Rings from now on, beginning with what fell due while the app was closed. */
export function startAlarms(): void {
  otherTabs.onmessage = lookAgain;
  appState.onChange((state) => {
    if (state === 'active') void lookAgain(); // a frozen page has missed its timer
  });
  void lookAgain();
}
