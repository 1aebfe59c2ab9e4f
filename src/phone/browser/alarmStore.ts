import { ALARMS_NAME, type Alarm, type AlarmTable } from './alarmRules.ts';
import { answerTo, openTable } from './database.ts';

/** Shared by the pages and the service worker. Its transactions keep two of them from ringing the same alarm. */
export const alarmStore = openTable(ALARMS_NAME, 'alarms');

export async function readAlarms(rows: IDBObjectStore): Promise<AlarmTable> {
  const alarms = await answerTo<Alarm[] | undefined>(rows.get('all'));
  return new Map(alarms?.map((alarm) => [alarm.id, alarm]));
}

export const writeAlarms = (rows: IDBObjectStore, table: AlarmTable) => void rows.put([...table.values()], 'all');
