import type { EitherResult } from 'corvane-err-utils';
import { createUserIsolatedAsyncCacheObject } from './userIsolatedCacheObject.ts';

type LocalState = Readonly<Record<string, boolean | undefined>>;

export interface LocalStateStore {
  /** Whether a mark is set; nothing until the stored marks have arrived. */
  get: (name: string) => boolean | undefined;
  set: (name: string, value: boolean) => void;
  /** Calls the listener with the name of each mark that is set; returns an unsubscribe function. */
  subscribe: (listener: (name: string) => void) => () => void;
}

/**
 * Keeps marks of what a user has already seen, such as a guide, beyond the life of the page. This
 * client uses `useLocalState`.
 */
export function getUserIsolatedLocalStateStore({
  getUserId,
  appId,
}: {
  getUserId: () => Promise<EitherResult<string>>;
  appId: string;
}): LocalStateStore {
  const stored = createUserIsolatedAsyncCacheObject({
    appId,
    getUserId,
    key: 'localState',
    typeCheck: isLocalState,
  });
  const listeners = new Set<(name: string) => void>();
  let marks: LocalState | undefined;
  let isReady = false;

  function notify(name: string) {
    for (const listener of listeners) listener(name);
  }

  async function readStoredMarks() {
    const result = await stored.getValue();
    // What cannot be read is not overwritten either: then the marks live as long as the page.
    if (result.isErr()) return;
    const earlier = marks ?? {};
    const merged = { ...result.value, ...earlier };
    marks = merged;
    isReady = true;
    for (const name of Object.keys(merged)) {
      if (merged[name] !== earlier[name]) notify(name);
    }
    void stored.setValue(marks);
  }

  void readStoredMarks();
  return {
    get: (name) => marks && (marks[name] ?? false),
    set(name, value) {
      marks = { ...marks, [name]: value };
      notify(name);
      if (isReady) void stored.setValue(marks);
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}

function isLocalState(item: unknown): item is LocalState {
  return (
    typeof item === 'object' &&
    item !== null &&
    Object.values(item).every((value) => value === undefined || typeof value === 'boolean')
  );
}
