import { useScreenData } from '../ui/hooks/useScreenData.ts';

/** Data that only the server has: other people's records are never stored on the phone. */
export function useServerData<Remote>(load: () => Promise<Remote>, scope?: string) {
  const { remote, refreshError, error, isRefreshing, reload } = useScreenData({
    read: async () => null,
    refresh: load,
    scope,
  });
  const failure = refreshError ?? error;
  return {
    /** Stays when a later load fails. */
    data: remote,
    error: failure,
    isLoading: remote === undefined && failure === undefined,
    isRefreshing,
    reload,
  };
}

/** Several at once, for the page's refresh button. */
export const refreshAll = (...parts: Pick<ServerData<unknown>, 'isRefreshing' | 'reload'>[]) => ({
  isRefreshing: parts.some(({ isRefreshing }) => isRefreshing),
  reload: () => Promise.all(parts.map(({ reload }) => reload())),
});

export type ServerData<Remote> = ReturnType<typeof useServerData<Remote>>;
