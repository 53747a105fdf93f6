import type { CommandResult } from '#web/hooks/index.ts';

interface Departure {
  /** The ids of mails and conversations. */
  ids: ReadonlySet<string>;
  /** Unknown for items of several folders. */
  folderId: string | undefined;
  result: Promise<CommandResult>;
}

/** What each running command takes out of its folder. */
const running = new Set<Departure>();

/** The latest command that was to take each item out of its folder. They are counted in their order. */
const departures = new Map<string, number>();
let departureCount = 0;
/** What has stayed where it was, as that command failed or was called off. */
const stayed = new Set<string>();

/**
 * Notes the items as leaving their folder until the command has ended, and returns its result. Of mails,
 * it also takes the conversations: their other mails stay.
 */
export function noteLeaving(
  ids: readonly string[],
  folderId: string | undefined,
  result: Promise<CommandResult>,
  sessionIds: readonly string[] = [],
): Promise<CommandResult> {
  const departure = { ids: new Set(ids), folderId, result };
  running.add(departure);
  const count = ++departureCount;
  const changedIds = [...ids, ...sessionIds];
  for (const id of changedIds) {
    departures.set(id, count);
    stayed.delete(id);
  }
  void result.then(({ isSuccess }) => {
    if (!isSuccess) for (const id of changedIds) if (departures.get(id) === count) stayed.add(id);
  });
  return result.finally(() => running.delete(departure));
}

/**
 * Call it when a command starts that takes long. The function that it returns tells whether the user has
 * moved or deleted the item since, or a mail of the conversation, by a command of its own: that one counts,
 * even if it failed.
 */
export function watchDepartures(): (id: string) => boolean {
  const countAtStart = departureCount;
  return (id) => (departures.get(id) ?? 0) > countAtStart;
}

/** Call it when the user retries a command: by then, it is meant for what has stayed, too. */
export function forgetStayed(): void {
  for (const id of stayed) departures.delete(id);
  stayed.clear();
}

/**
 * Whether a running command moves or deletes the item, which its list still shows. On a slow connection,
 * users have long gone on then, and mean no further command for it.
 */
export const isLeaving = (id: string): boolean => running.values().some(({ ids }) => ids.has(id));

/** For commands on everything that a query finds: until a move has ended, it also finds the moved items. */
export const listLeaving = (): string[] => [...running].flatMap(({ ids }) => [...ids]);

/**
 * For commands on a whole folder, which would take what is on its way out of it, too. Resolves to whether
 * all that has left.
 */
export async function waitForLeaving(folderId: string): Promise<boolean> {
  const isFromFolder = (one: Departure) => [undefined, folderId].includes(one.folderId);
  const results = await Promise.all([...running].filter(isFromFolder).map(({ result }) => result));
  if (results.length === 0) return true;
  // A mail that waited for its new folder is only now on its way.
  return results.every(({ isSuccess }) => isSuccess) && waitForLeaving(folderId);
}
