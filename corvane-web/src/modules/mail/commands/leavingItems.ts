/** What each running command takes out of its folder, by the ids of mails and conversations. */
const running = new Set<ReadonlySet<string>>();

/** Notes the items as leaving until the command has ended, and returns its result. */
export function noteLeaving<Result>(
  ids: readonly string[],
  result: Promise<Result>,
): Promise<Result> {
  const leaving = new Set(ids);
  running.add(leaving);
  return result.finally(() => running.delete(leaving));
}

/**
 * Whether a running command moves or deletes the item, which its list still shows. On a slow connection,
 * users have long gone on then, and mean no further command for it.
 */
export const isLeaving = (id: string): boolean => running.values().some((ids) => ids.has(id));

/** For commands on everything that a query finds: until a move has ended, it also finds the moved items. */
export const listLeaving = (): string[] => [...running].flatMap((ids) => [...ids]);
