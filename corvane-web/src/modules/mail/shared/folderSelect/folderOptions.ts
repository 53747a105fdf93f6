import type { IFolderNavItem } from 'corvane-core-sdk';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { foldText } from 'corvane-spec';

export const FixedSystemFolderIdsInFolderSelect: readonly string[] = [
  SystemFolderIds.inbox,
  SystemFolderIds.sentitems,
  SystemFolderIds.spam,
  SystemFolderIds.deleted,
];

export interface FolderOption {
  id: string;
  name: string;
  disabled: boolean;
  children: FolderOption[];
}

export interface FolderSearchResult extends Omit<FolderOption, 'children'> {
  /** The names of its ancestors, from the top down. */
  pathSegments: string[];
}

export interface FolderOptionRules {
  enableSystemFolder?: boolean;
  enablePopFolder?: boolean;
  /** Hides these folders with everything below them. */
  hiddenFolderIds?: readonly string[];
  /** Disables these folders with everything below them. */
  disabledFolderIds?: readonly string[];
}

type Folder = Pick<IFolderNavItem, 'id' | 'parentId' | 'isSystem' | 'isPopAccount'>;

/** System folders, then the user's own, then those of POP accounts. */
export function buildFolderOptions(
  folders: readonly Folder[],
  getName: (id: string) => string,
  rules: FolderOptionRules,
): FolderOption[] {
  const { hiddenFolderIds = [], disabledFolderIds = [] } = rules;
  const system = rules.enableSystemFolder
    ? FixedSystemFolderIdsInFolderSelect.map((id) => ({ id }))
    : [];
  const custom = folders.filter(({ isSystem, isPopAccount }) => !isSystem && !isPopAccount);
  const pop = rules.enablePopFolder ? folders.filter(({ isPopAccount }) => isPopAccount) : [];
  const byParent = Map.groupBy(custom, ({ parentId }) => parentId);
  const listedIds = new Set([...system, ...custom, ...pop].map(({ id }) => id));
  // Below a folder that the picker leaves out, such as the inbox, the user's own are still offered.
  const isTopLevel = ({ parentId }: Folder) =>
    !listedIds.has(parentId) && !hiddenFolderIds.includes(parentId);

  function toOption({ id }: { id: string }, isBelowDisabled = false): FolderOption[] {
    if (hiddenFolderIds.includes(id)) return [];
    const disabled = isBelowDisabled || disabledFolderIds.includes(id);
    const children = (byParent.get(id) ?? []).flatMap((child) => toOption(child, disabled));
    return [{ id, name: getName(id), disabled, children }];
  }

  return [...system, ...custom.filter(isTopLevel), ...pop].flatMap((folder) => toOption(folder));
}

/** Parents come before their children. */
export function listFolderOptions(
  options: readonly FolderOption[],
  pathSegments: string[] = [],
): FolderSearchResult[] {
  return options.flatMap(({ children, ...option }) => [
    { ...option, pathSegments },
    ...listFolderOptions(children, [...pathSegments, option.name].filter(Boolean)),
  ]);
}

/** Matches each folder's own name, never its path. */
export function searchFolderOptions(
  options: readonly FolderOption[],
  keyword: string,
): FolderSearchResult[] {
  const wanted = foldText(keyword.trim());
  if (!wanted) return [];
  return listFolderOptions(options).filter(({ name }) => foldText(name).includes(wanted));
}

export function findAncestorIds(
  options: readonly FolderOption[],
  folderId: string | undefined,
): string[] | undefined {
  for (const { id, children } of options) {
    if (id === folderId) return [];
    const below = findAncestorIds(children, folderId);
    if (below) return [id, ...below];
  }
  return undefined;
}

/** Keeps the parent, which tells folders of the same name apart best. */
export const shortenPath = (segments: readonly string[]) =>
  (segments.length > 2 ? ['…', segments.at(-1)] : segments).join('/');
