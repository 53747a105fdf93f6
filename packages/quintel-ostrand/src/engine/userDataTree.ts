/*
 * Updates the tree of user, block and properties by copying the levels that change and sharing the
 * rest.
 */
import type { Data, UserDataTree } from '../model/index.ts';

/** Overlays what a block has for the user. */
export function mergeProperties(
  data: UserDataTree = {},
  uid: string,
  uuid: string,
  properties: Data,
): UserDataTree {
  // May be undefined for a new user; spreading that adds nothing, so missing levels need no
  // special case.
  const blocks = data[uid];
  return { ...data, [uid]: { ...blocks, [uuid]: { ...blocks?.[uuid], ...properties } } };
}

export function deleteData(data: UserDataTree = {}, uid: string, uuid: string): UserDataTree {
  // Nothing to delete gives back the same object.
  if (data[uid]?.[uuid] === undefined) return data;
  const { [uuid]: _, ...blocks } = data[uid];
  return { ...data, [uid]: blocks };
}

export function deleteProperties(
  data: UserDataTree = {},
  uid: string,
  uuid: string,
  keys: readonly string[],
): UserDataTree {
  const block = data[uid]?.[uuid];
  if (!block) return data;
  // The block's entry stays, even if no property is left in it.
  return { ...data, [uid]: { ...data[uid], [uuid]: omit(block, keys) } };
}

export const omit = (data: Data, keys: readonly string[]): Data =>
  Object.fromEntries(Object.entries(data).filter(([key]) => !keys.includes(key)));
