import type { MailRecounts } from 'corvane-request-routes';
import type { BaseDeps } from '../../base/baseDeps.ts';

type Counts = { id: string; total: number; unread: number };

/** Delivers the folder and tag counts that come back from mail operations to the navigation. */
export interface RecountQueue {
  /**
   * To be called as an operation is sent. Each response counts all folders and tags, so the returned
   * function drops the counts that a push or the response to a later operation has replaced already.
   */
  start(): (recounts: MailRecounts | undefined) => MailRecounts | undefined;
  /** Publishes within a second, so that the lists update first and a batch costs few updates. */
  defer(recounts: MailRecounts | undefined): void;
  /** Publishes at once, together with whatever is waiting. */
  publish(recounts: MailRecounts | undefined): void;
}

const delayMs = 1000;

export function createRecountQueue({
  globalEventBus,
  onDispose,
}: Pick<BaseDeps, 'globalEventBus' | 'onDispose'>): RecountQueue {
  const folders = new Map<string, Counts>();
  const tags = new Map<string, Counts>();
  /** Which operation or push each folder and tag was last counted by. */
  const latest = { folders: new Map<string, number>(), tags: new Map<string, number>() };
  let startedCount = 0;
  let isFlushing = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  // What arrives meanwhile is newer than the waiting counts and those of late responses, which must not
  // replace it.
  const unsubscribe = globalEventBus.subscribe({
    MailNavigationUpdate({ updateFolders = [], updateTags = [] }) {
      if (isFlushing) return;
      startedCount++;
      notePushed(updateFolders, folders, latest.folders);
      notePushed(updateTags, tags, latest.tags);
    },
  });
  function notePushed(
    items: readonly { id: string; unread?: number }[],
    waiting: Map<string, Counts>,
    counted: Map<string, number>,
  ) {
    for (const { id, unread } of items) {
      if (unread === undefined) continue;
      waiting.delete(id);
      counted.set(id, startedCount);
    }
  }
  onDispose(() => {
    clearTimeout(timer);
    unsubscribe();
  });

  // Only the counts: a late record must not undo a rename or bring back a deleted folder.
  function add(recounts: MailRecounts | undefined) {
    for (const { id, total, unread } of recounts?.folders ?? [])
      folders.set(id, { id, total, unread });
    for (const { id, total, unread } of recounts?.tags ?? []) tags.set(id, { id, total, unread });
    return folders.size + tags.size > 0;
  }

  function flush() {
    clearTimeout(timer);
    timer = undefined;
    const update = { updateFolders: [...folders.values()], updateTags: [...tags.values()] };
    folders.clear();
    tags.clear();
    isFlushing = true;
    globalEventBus.emit('MailNavigationUpdate', update);
    isFlushing = false;
  }

  return {
    start() {
      const operation = ++startedCount;
      const dropOlder = (kind: keyof typeof latest, counts: MailRecounts[typeof kind] = []) =>
        counts.filter(({ id }) => {
          const isOlder = (latest[kind].get(id) ?? 0) > operation;
          if (!isOlder) latest[kind].set(id, operation);
          return !isOlder;
        });
      return (recounts) =>
        recounts && {
          folders: dropOlder('folders', recounts.folders),
          tags: dropOlder('tags', recounts.tags),
        };
    },
    defer(recounts) {
      if (add(recounts)) timer ??= setTimeout(flush, delayMs);
    },
    publish(recounts) {
      if (add(recounts)) flush();
    },
  };
}
