/** "refused": the backend turned this version down for good. It stays on the phone and is not sent again. */
export type SyncStatus = 'pending' | 'synced' | 'refused';

export const toSyncStatus = (stored: unknown): SyncStatus =>
  stored === 'synced' || stored === 'refused' ? stored : 'pending';

/** Whether the backend has yet to see this version of a row or record. */
export const isUnsent = ({ syncStatus }: { syncStatus?: string }) => toSyncStatus(syncStatus) === 'pending';
