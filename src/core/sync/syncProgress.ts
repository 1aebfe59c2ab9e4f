import { phone } from '../../phone/index.ts';

export const SYNC_PROGRESS_EVENT = 've_sync_progress';
declare module '../../phone/contract.ts' {
  interface AppEvents {
    ve_sync_progress: SyncProgressEvent;
  }
}

export interface SyncProgressEvent {
  visible: boolean;
  phase: 'idle' | 'syncing' | 'success' | 'error';
  total: number;
  completed: number;
  failed: number;
  /** 0 to 1. */
  progress: number;
  pending: number;
  estimatedSecondsRemaining: number | null;
  message: string;
}

export const emitSyncProgress = (event: SyncProgressEvent) => phone.events.emit(SYNC_PROGRESS_EVENT, event);

/** While a flush goes on. */
export function syncingProgress(total: number, completed: number, failed: number, elapsedMs = 0): SyncProgressEvent {
  const done = completed + failed;
  const left = total - done;
  const averageMs = done > 0 ? elapsedMs / done : 0;
  return {
    visible: true,
    phase: 'syncing',
    total,
    completed,
    failed,
    progress: total > 0 ? done / total : 0,
    pending: left,
    estimatedSecondsRemaining: averageMs > 0 && left > 0 ? Math.max(1, Math.round((averageMs * left) / 1000)) : null,
    message: 'Telefon kayitlari sunucuya aktariliyor...',
  };
}

/** Nothing was sent: there is no backend, or nothing waits. */
export const idleProgress = (total: number): SyncProgressEvent => ({
  ...syncingProgress(total, 0, 0),
  visible: false,
  phase: 'idle',
  failed: total,
  message: '',
});

export function finalProgress(total: number, completed: number): SyncProgressEvent {
  const waiting = total - completed;
  return {
    ...syncingProgress(total, completed, waiting),
    phase: waiting > 0 ? 'error' : 'success',
    progress: 1,
    pending: waiting,
    estimatedSecondsRemaining: 0,
    message:
      waiting > 0
        ? 'Bazi kayitlar aktarilamadi, internet geldiginde devam edecek.'
        : 'Tum veriler sunucu ile esitlendi.',
  };
}
