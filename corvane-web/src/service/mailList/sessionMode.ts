import { SystemFolderIds, SystemTagIds } from 'corvane-core-sdk/constants';

type KnownFolders = { folders?: readonly { id: string; topParentId?: string }[] };

const discardFolderIds = new Set<string | undefined>([
  SystemFolderIds.deleted,
  SystemFolderIds.spam,
]);

/** Drafts, sent mail, and everything in or below Deleted and Spam are listed mail by mail. */
export function isFolderSupportSessionMode(
  folderId: string | undefined,
  { folders }: KnownFolders = {},
): boolean {
  if (!folderId) return true;
  if (folderId === SystemFolderIds.draft || folderId === SystemFolderIds.sentitems) return false;
  const topParentId = folders?.find(({ id }) => id === folderId)?.topParentId;
  return !discardFolderIds.has(folderId) && !discardFolderIds.has(topParentId);
}

/** The web-mail server groups conversations only for a query of one folder, flag or tag. */
export function enableSessionModeForWebmailServerApi<
  Query extends { folderId?: string; flagId?: unknown; tagId?: string },
>(query: Query, known?: KnownFolders): boolean {
  const [field, ...otherFields] = Object.keys(query);
  if (otherFields.length > 0) return false;
  if (field === 'folderId') return isFolderSupportSessionMode(query.folderId, known);
  if (field === 'tagId') return query.tagId !== SystemTagIds.important;
  return field === 'flagId';
}
