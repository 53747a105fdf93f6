import { SystemFolderIds } from 'corvane-core-sdk';

const foldersWithoutConversations: readonly unknown[] = [
  SystemFolderIds.draft,
  SystemFolderIds.sentitems,
  SystemFolderIds.deleted,
  SystemFolderIds.spam,
];

/** On the desktop, only the plain list of a folder can show conversations. */
export function enableMailSessionModeForQuery(query: object): boolean {
  const [first, ...others] = Object.entries(query).filter(([, value]) => value !== undefined);
  return (
    first?.[0] === 'folderId' &&
    others.length === 0 &&
    !foldersWithoutConversations.includes(first[1])
  );
}
