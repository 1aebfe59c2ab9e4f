import { declarationOf, keyOfUser } from '../store/declarations.ts';
import { longList, type Slot } from '../store/json.ts';
import type { SyncOperation } from './syncQueue.ts';

/** Logs a write that the backend turned down. Journeys fail on this line. The payload stays out of the log. */
export const warnRefused = (path: string, message: unknown) =>
  console.warn(`[Sync] refused: ${path} ${String(message ?? '')}`);

/** An operation that has its final answer. */
export interface Answered {
  operation: SyncOperation;
  status: 'synced' | 'refused';
  /** The backend's own time of the record, where it tells one. */
  changedAt?: string;
}

/** The rows of this entity of which a write still waits: the backend's copy of them is older than the phone's. */
export const waitingRowIds = (queue: SyncOperation[], entity: string) =>
  new Set(queue.filter((operation) => operation.entity === entity).map(rowIdOf));

const rowIdOf = ({ entity, payload }: SyncOperation) => {
  const field = (declarationOf(entity)?.sentAs?.rowIdFields ?? ['id']).find((name) => payload[name] != null);
  return field ? String(payload[field]) : null;
};

/** A stored value with a `syncStatus`, and how it changes once its operations are answered. */
interface Mark {
  slot: Slot<unknown>;
  mark: (value: never, waiting: SyncOperation[]) => unknown;
}

interface Marked {
  id: string;
  updatedAt?: string;
  syncStatus?: string;
}

export const marksOf = (answered: Answered[]): Mark[] =>
  [...Map.groupBy(answered, ({ operation }) => operation.entity)].flatMap(([entity, answers]): Mark[] => {
    const record = declarationOf(entity);
    if (!record) return [];
    if (!record.perUser) return [{ slot: longList(record.key), mark: markRows(entity, answers) }];
    const statusKey = record.sentAs?.statusKey;
    const byUser = Map.groupBy(answers, ({ operation }) => String(operation.payload.userId));
    return [...byUser].map(([userId, saves]) =>
      statusKey
        ? { slot: { key: statusKey(userId), initial: 'pending' }, mark: markStatus(entity, userId, saves) }
        : { slot: { key: keyOfUser(record, userId), initial: null }, mark: markRecord(saves) },
    );
  });

/** Skips the rows of which a newer write waits. */
const markRows = (entity: string, answers: Answered[]) => (rows: Marked[], queue: SyncOperation[]) => {
  const statuses = new Map(answers.map(({ operation, status }) => [rowIdOf(operation), status]));
  for (const id of waitingRowIds(queue, entity)) statuses.delete(id);
  const changes = (row: Marked) => statuses.has(row.id) && statuses.get(row.id) !== row.syncStatus;
  return rows.some(changes)
    ? rows.map((row) => (changes(row) ? { ...row, syncStatus: statuses.get(row.id) } : row))
    : rows;
};

/** Marks a user's record, but only if it is still the version that was sent. */
const markRecord = (answers: Answered[]) => (record: Marked) => {
  const answer = answers.findLast(({ operation }) => operation.payload.updatedAt === record.updatedAt);
  return answer ? { ...record, syncStatus: answer.status, changedAt: answer.changedAt } : record;
};

/** Sets the separate status of a user's record, unless a newer save of it waits. */
const markStatus = (entity: string, userId: string, answers: Answered[]) => (status: string, queue: SyncOperation[]) =>
  queue.some((operation) => operation.entity === entity && operation.payload.userId === userId)
    ? status
    : answers.at(-1)?.status;
