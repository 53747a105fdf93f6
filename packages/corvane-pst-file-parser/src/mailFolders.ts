/*
 * Turns a tree of folders into a flat list of records. One set of seen ids is shared by the whole
 * recursion, so a folder is listed at most once, under the first parent that reaches it, and a
 * loop ends. A failure to list subfolders comes back as a result, and the first one discards the
 * records gathered so far.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { PstFolder } from './objects/PstFolder.ts';

export const MailFolderContainerClass = 'IPF.Note';
const ImapFolderContainerClass = 'IPF.Imap';

export interface MailFolderRecord {
  id: string;
  parentId?: string;
  name: string;
  total: number;
  unread: number;
}

export function getSubFolders(folder: PstFolder): EitherResult<PstFolder[]> {
  try {
    return ok(folder.getSubFolders());
  } catch {
    const code = GlobalErrCode.PARSE_PST_GET_SUB_FOLDERS_FAILED;
    return err({ code, reason: 'get sub folders failed' });
  }
}

export function inferIsMailFolder(
  folder: Pick<PstFolder, 'containerClass' | 'emailCount'>,
): boolean {
  // Without a class the count decides: -1 keeps a search folder out, while 0 lets an empty folder
  // in.
  return (
    folder.containerClass === MailFolderContainerClass ||
    folder.containerClass === ImapFolderContainerClass ||
    (folder.containerClass === '' && folder.emailCount >= 0)
  );
}

/**
 * Lists the mail folders of a tree, depth first. The top folder is listed only if it holds mail
 * itself, which would otherwise be lost.
 */
export function getMailFolders({
  folder,
  parentFolder,
  seenIds = new Set(),
}: {
  folder: PstFolder;
  parentFolder?: PstFolder;
  /** A damaged file may list a folder under several parents. */
  seenIds?: Set<number>;
}): EitherResult<MailFolderRecord[]> {
  if (seenIds.has(folder.nodeId)) return ok([]);
  seenIds.add(folder.nodeId);

  const records: MailFolderRecord[] = [];
  if (parentFolder ? inferIsMailFolder(folder) : folder.emailCount > 0) {
    // The parent may itself be absent from the list, as an empty top folder is. A search folder
    // with a mail class counts -1, which becomes a total of 0.
    records.push({
      id: String(folder.nodeId),
      parentId: parentFolder && String(parentFolder.nodeId),
      name: folder.displayName,
      total: Math.max(folder.emailCount, 0),
      unread: folder.unreadCount,
    });
  }
  if (!folder.hasSubfolders) return ok(records);
  const children = getSubFolders(folder);
  if (children.isErr()) return children;
  for (const child of children.value) {
    const below = getMailFolders({ folder: child, parentFolder: folder, seenIds });
    if (below.isErr()) return below;
    records.push(...below.value);
  }
  return ok(records);
}
