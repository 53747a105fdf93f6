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

/** Notes the items as leaving their folder until the command has ended, and returns its result. */
export function noteLeaving(
  ids: readonly string[],
  folderId: string | undefined,
  result: Promise<CommandResult>,
): Promise<CommandResult> {
  const departure = { ids: new Set(ids), folderId, result };
  running.add(departure);
  return result.finally(() => running.delete(departure));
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
