import { useFocusEffect } from '@react-navigation/core';
import { startTransition, useCallback, useEffect, useRef, useState } from 'react';
import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { onDayChange } from '../../core/day/dayChange.ts';
import { getCurrentUser, type UserInfo } from '../../core/session/session.ts';
import { onUserChange } from '../../core/session/signOuts.ts';
import { phone } from '../../phone/index.ts';

export interface ScreenDataSource<Data, Remote> {
  /** Reads from the phone alone, and writes nothing that is watched. `user.id` is the id that records are stored under. */
  read: (user: UserInfo) => Promise<Data>;
  /** Asks the server or the sensors. When it ends, `read` runs again and its own result is `remote`. */
  refresh?: (user: UserInfo) => Promise<Remote>;
  /** `read` runs again when one of these records is written: declared records, slots, keys or key prefixes. */
  watch?: (string | { key: string })[];
  /** What the two depend on besides user and day, such as a route parameter. A change starts over. */
  scope?: string | number;
}

interface State<Data, Remote> {
  scope?: string | number;
  /** User and day of the data. */
  owner?: string;
  user?: UserInfo;
  data?: Data;
  remote?: Remote;
  /** The last read failed. Earlier data stays. */
  error?: unknown;
  refreshError?: unknown;
  isRefreshing?: boolean;
}

/** Each ends when a section that is loading has shown the phone's data. */
const unrendered = new Set<Promise<void>>();

/**
 * A screen's data: the phone's at once, refreshed after. It loads whenever the screen is shown, the app returns to the
 * front, the network comes back, or the day or the user changes. A stale result is dropped, and nothing runs while the
 * screen is covered.
 */
export function useScreenData<Data, Remote = void>(source: ScreenDataSource<Data, Remote>) {
  const { scope } = source;
  const [stored, setState] = useState<State<Data, Remote>>({ scope });
  const latestSource = useRef(source);
  latestSource.current = source;
  const loader = useRef<{ load: () => Promise<void>; reread: () => Promise<unknown> }>(undefined);

  // Also while covered: going back must not show the former user's data, not even for a moment.
  useEffect(() => {
    const listener = onUserChange(() => setState({}));
    return () => listener.remove();
  }, []);

  const afterCommit = useRef<(() => void)[]>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs whenever a new state has been rendered
  useEffect(() => {
    for (const resume of afterCommit.current.splice(0)) resume();
  }, [stored]);

  useFocusEffect(
    useCallback(() => {
      let isActive = true;
      let lastRead = 0;
      let lastLoad = 0;
      let loadShown = 0;
      // A transition, so that rendering never delays a tap, and an optimistic value gives way without a flicker.
      const update = (change: (before: State<Data, Remote>) => State<Data, Remote>) =>
        startTransition(() => setState(change));
      const patch = (fields: State<Data, Remote>) => update((before) => ({ ...before, ...fields }));

      let latestRead: Promise<UserInfo | undefined>;
      /**
       * Resolves with the user, or undefined when the read failed. One whose result is not shown ends with the newer read:
       * until then the screen has older data, and an optimistic value must not give way to that.
       */
      const reread = () => {
        latestRead = read();
        return latestRead;
      };
      const read = async () => {
        const own = ++lastRead;
        const load = lastLoad;
        // A load's first result is shown even if a write has asked for another read, or busy writers would starve the screen.
        const isLatest = () => isActive && (own === lastRead || (load === lastLoad && loadShown !== load));
        try {
          const user = await getCurrentUser();
          const owner = `${user.id} ${getBusinessDayKey()}`;
          const data = await latestSource.current.read(user);
          if (isLatest()) {
            loadShown = load;
            update((before) => {
              const kept = before.owner === owner && before.scope === scope ? before : {};
              return { ...kept, scope, owner, user, data, error: undefined };
            });
          } else if (isActive) await latestRead;
          return user;
        } catch (error) {
          console.warn('[Screen] read failed:', error);
          if (isLatest()) update((before) => ({ ...(before.scope === scope && before), scope, error }));
          return undefined;
        }
      };

      const load = async () => {
        const own = ++lastLoad;
        const isLatest = () => isActive && own === lastLoad;
        const committed = new Promise<void>((resolve) => afterCommit.current.push(resolve));
        unrendered.add(committed);
        void committed.then(() => unrendered.delete(committed));
        const user = await reread();
        const { refresh } = latestSource.current;
        if (!user || !refresh || !isLatest()) return;
        await Promise.all(unrendered); // or the refresh would hold up what the phone has for this screen
        if (!isLatest()) return;
        patch({ isRefreshing: true });
        const outcome = await refresh(user).then(
          (remote) => ({ remote, refreshError: undefined }),
          (refreshError) => {
            console.warn('[Screen] refresh failed:', refreshError);
            return { refreshError };
          },
        );
        if (isLatest()) await reread();
        if (isLatest()) patch({ ...outcome, isRefreshing: false });
      };

      // A burst of writes costs one read, and one more after its last.
      let rereading: Promise<unknown> | undefined;
      let isQueued = false;
      const rereadSoon = async () => {
        if (isQueued) return;
        isQueued = true;
        await rereading;
        isQueued = false;
        if (isActive) rereading = reread();
      };

      const isWatched = (key: string) =>
        latestSource.current.watch?.some((one) => key.startsWith(typeof one === 'string' ? one : one.key));
      const listeners = [
        onDayChange(load),
        onUserChange(load),
        phone.appState.onChange((state) => state === 'active' && load()),
        phone.network.onChange((connected) => connected && load()),
        phone.events.on('ve_store_change', (keys) => keys.some(isWatched) && rereadSoon()),
      ];
      loader.current = { load, reread };
      void load();
      return () => {
        isActive = false;
        loader.current = undefined;
        for (const listener of listeners) listener.remove();
        for (const resume of afterCommit.current.splice(0)) resume();
      };
    }, [scope]),
  );

  const reload = useCallback(async () => void (await loader.current?.load()), []);
  const reread = useCallback(async () => void (await loader.current?.reread()), []);
  const {
    user,
    data,
    remote,
    error,
    refreshError,
    isRefreshing = false,
  } = stored.scope === scope ? stored : ({} as typeof stored);
  return {
    user,
    /** Undefined until the first read has succeeded. */
    data,
    remote,
    isLoading: data === undefined && error === undefined,
    error,
    isRefreshing,
    refreshError,
    /** Reads and refreshes again. */
    reload,
    /** Reads the phone again. */
    reread,
  };
}
