import { figuresOfReading } from '../../../shared/dayFigure.ts';
import { getBusinessDayKey } from '../../day/businessDay.ts';
import { changeValues } from '../../store/json.ts';
import { isOwn } from '../../store/owners.ts';
import { endpoint, fetchForUser, sharedByUser } from '../../sync/remote.ts';
import { SYNC_QUEUE, type SyncOperation } from '../../sync/syncQueue.ts';
import { DAILY_ARCHIVES, type DailyArchive, getDailyArchives, withArchive } from './dailyArchives.ts';
import { archiveStaleHealthMetrics } from './healthMetrics.ts';
import { mergeDayFigure } from './metricTrend.ts';

/** Longer than a phone is likely to be without a network. */
const DAYS = 31;
const DAYS_OF_NEW_PHONE = 365;

type PastDay = Pick<DailyArchive, 'dayKey' | 'metrics'>;

/** The figures that a waiting write belongs to: of them the server does not know all. */
const unsentFigures = ({ entity, payload }: SyncOperation) =>
  (entity.startsWith('consumption')
    ? ['calories']
    : figuresOfReading(payload as { metric: string; source?: string })
  ).map((figure) => `${figure} ${payload.dayKey}`);

/** Their 0 is a figure: a day whose meals were all removed, or whose points and minus points are equal. */
const CAN_BE_ZERO = ['calories', 'score_card'];

/** The archive with those of the day's figures that it lacks or has otherwise. */
function withPastDay(archives: DailyArchive[], userId: string, { dayKey, metrics }: PastDay, unsent: Set<string>) {
  const known = archives.find((row) => row.dayKey === dayKey && isOwn(userId)(row))?.metrics ?? {};
  const news: DailyArchive['metrics'] = {};
  for (const [metric, value] of Object.entries(metrics)) {
    const figure = CAN_BE_ZERO.includes(metric) ? value : mergeDayFigure(metric, known[metric], value);
    if (figure !== known[metric] && !unsent.has(`${metric} ${dayKey}`)) news[metric] = figure;
  }
  return Object.keys(news).length > 0 ? withArchive(archives, { userId, dayKey, metrics: news }) : archives;
}

/**
 * Puts the server's figures of the past days into the phone's archive. Only there the records of all the user's phones
 * are added up, also those that came days later.
 */
export const refreshPastDays = sharedByUser(async (userId) => {
  await archiveStaleHealthMetrics(); // what is still in the list would take the place of the server's figure
  const isKnownHere = (await getDailyArchives()).some(isOwn(userId));
  const path = endpoint('health_metric', 'days', { user_id: userId, days: isKnownHere ? DAYS : DAYS_OF_NEW_PHONE });
  const reply = await fetchForUser<{ days?: PastDay[] }>(userId, path, '[Days] past days not fetched:');
  if (!reply?.days?.length) return;
  const days = reply.days
    .filter(({ dayKey }) => dayKey < getBusinessDayKey())
    .sort((a, b) => (a.dayKey < b.dayKey ? -1 : 1));
  await changeValues<[DailyArchive[], SyncOperation[]]>([DAILY_ARCHIVES, SYNC_QUEUE], (stored, queue) => {
    const unsent = new Set(queue.flatMap(unsentFigures));
    return [days.reduce((archives, day) => withPastDay(archives, userId, day, unsent), stored), queue];
  });
});
