/*
 * Nests flat lists of folder ids by the parents that `foldersIdMap` records. The two filters below
 * choose ids and leave the linking to one builder, which creates entries on demand, so a child may
 * come before its parent. Siblings keep the order of the ids.
 */
import type { NavigationValue } from 'corvane-core-sdk';

export interface FolderTreeEntry {
  id: string;
  children: FolderTreeEntry[];
}

type FoldersIdMap = NavigationValue['foldersIdMap'];

/** Returns the roots. A folder whose parent exists but isn't among `ids` is left out. */
export function generateFolderIdsTree(ids: readonly string[], foldersIdMap: FoldersIdMap) {
  const entries = new Map<string, FolderTreeEntry>();
  function getEntry(id: string) {
    const entry = entries.get(id) ?? { id, children: [] };
    entries.set(id, entry);
    return entry;
  }

  const roots: FolderTreeEntry[] = [];
  for (const id of ids) {
    const folder = foldersIdMap[id];
    if (!folder) continue;
    // The entry of a parent outside `ids` is reachable from no root, which drops its whole branch.
    // A cycle ends alike: x below y and y below x hang on each other.
    const siblings = foldersIdMap[folder.parentId] ? getEntry(folder.parentId).children : roots;
    siblings.push(getEntry(id));
  }
  return roots;
}

export function generateCustomFoldersTree({
  folders,
  foldersIdMap,
}: Pick<NavigationValue, 'folders' | 'foldersIdMap'>) {
  const custom = folders.filter(({ isSystem, isPopAccount }) => !isSystem && !isPopAccount);
  return generateFolderIdsTree(
    custom.map(({ id }) => id),
    foldersIdMap,
  );
}

export function generatePopFoldersTree({
  folders,
  foldersIdMap,
}: Pick<NavigationValue, 'folders' | 'foldersIdMap'>) {
  return generateFolderIdsTree(
    folders.filter(({ isPopAccount }) => isPopAccount).map(({ id }) => id),
    foldersIdMap,
  );
}
