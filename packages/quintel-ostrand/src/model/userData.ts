import { type Data, isPlainObject } from './ImmutableRecord.ts';
import type { NodePath } from './Path.ts';

/** Settings of single users for single blocks: user id, then block id, then any values. */
export type UserDataTree = Readonly<Record<string, Readonly<Record<string, Data>>>>;

interface ContextMatch {
  isMatch: boolean;
  uid?: string;
  uuids?: string[];
}

/** Reads which user and which blocks a write is for: `userdata/USER/BLOCK,BLOCK`. */
export function matchUserData(context?: string): ContextMatch {
  const full = context && /userdata\/(.+)\/(.*)$/s.exec(context);
  if (full) return { isMatch: true, uid: full[1] ?? '', uuids: (full[2] ?? '').split(',') };
  return { isMatch: context?.includes('userdata') ?? false };
}

export const isEmptyObject = (value: unknown): boolean =>
  isPlainObject(value) && Object.keys(value).length === 0;

/** Copies the tree without the properties whose value satisfies the predicate, at every depth. */
export function omitDeepBy(
  object: Readonly<Record<string, unknown>>,
  predicate: (value: unknown) => boolean,
): Record<string, unknown> {
  const entries = Object.entries(object).map(
    ([key, value]) => [key, isPlainObject(value) ? omitDeepBy(value, predicate) : value] as const,
  );
  return Object.fromEntries(entries.filter(([, value]) => !predicate(value)));
}

function readUserData(data: Data | undefined): UserDataTree {
  return isPlainObject(data?.userData) ? (data.userData as UserDataTree) : {};
}

/**
 * The properties that a change of a node gets. On the root, only the user data that the context
 * names are taken, so that users who write at the same time don't overwrite each other.
 */
export function mergeUserProperties<Properties extends { data?: Data }>(
  value: { document: { data: Data } },
  operation: { path: NodePath; properties: Properties; context?: string },
): Properties {
  const { path, properties, context } = operation;
  // Without new data, those of the document stay.
  if (path.length > 0 || !properties.data) return properties;
  const written = readUserData(properties.data);
  const current = readUserData(value.document.data);
  const { uid, uuids = [] } = matchUserData(context);
  const uids = uid === '*' ? [...Object.keys(written), ...Object.keys(current)] : uid ? [uid] : [];
  const merged: Record<string, Record<string, Data>> = {};
  for (const [user, blocks] of Object.entries(current)) merged[user] = { ...blocks };
  for (const user of uids) {
    const blocks = { ...merged[user] };
    for (const uuid of uuids.filter(Boolean)) {
      const block = written[user]?.[uuid];
      if (block) blocks[uuid] = block;
      else delete blocks[uuid];
    }
    merged[user] = blocks;
  }
  const data = omitDeepBy({ ...properties.data, userData: merged }, isEmptyObject);
  return { ...properties, data };
}
