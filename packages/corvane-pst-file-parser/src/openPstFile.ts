import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { findCodePage } from './findCodePage.ts';
import { NodeDatabase } from './format/NodeDatabase.ts';
import { isErrnoException, PstFormatError, toError } from './format/PstFormatError.ts';
import { getMailFolders, type MailFolderRecord } from './mailFolders.ts';
import { PstFolder } from './objects/PstFolder.ts';
import type { PstMessage } from './objects/PstMessage.ts';
import { getRootMailFolder } from './rootMailFolder.ts';

const ROOT_FOLDER_NODE_ID = 0x122;

export interface MailRange {
  folderId: string;
  offset: number;
  length: number;
}

export interface MailPage<Mail> {
  mailList: Mail[];
  total: number;
  hasMore: boolean;
}

/** An open PST file. All reading is synchronous. */
export interface PstFileParser {
  getMailFolders(): EitherResult<MailFolderRecord[]>;
  getMailList(range: MailRange): EitherResult<MailPage<PstMessage>>;
  /**
   * Each of the calls above starts a step that may read only so much, including through the mails
   * that it returns. This starts another, for the attachments of one mail.
   */
  resetReadBudget(): void;
  close(): void;
}

/** Runs a read and turns its exception into an error record. */
export function attemptRead<T>(read: () => EitherResult<T>): EitherResult<T> {
  try {
    return read();
  } catch (thrown) {
    const cause = toError(thrown);
    const fallback = isErrnoException(cause)
      ? GlobalErrCode.IO_READ_FILE_ERROR
      : GlobalErrCode.PARSE_PST_FILE_DAMAGED;
    const code = cause instanceof PstFormatError ? cause.code : fallback;
    return err({ code, reason: cause.message, cause });
  }
}

export function openPstFile(path: string): EitherResult<PstFileParser> {
  return attemptRead(() => {
    const file = new NodeDatabase(path);
    if (file.isAnsi) file.codePage = findCodePage(file);
    return ok(createParser(file));
  });
}

function createParser(file: NodeDatabase): PstFileParser {
  // Folders are read one after another, and listing a large one again for each range is slow.
  let current: PstFolder | undefined;
  return {
    getMailFolders: () =>
      attemptRead(() => {
        file.budget.reset();
        const root = getRootMailFolder(file, new PstFolder(file, ROOT_FOLDER_NODE_ID));
        if (root.isErr()) return root;
        if (!root.value) throw new PstFormatError('The file names no top folder');
        return getMailFolders({ folder: root.value });
      }),
    getMailList: ({ folderId, offset, length }) =>
      attemptRead(() => {
        file.budget.reset();
        if (current?.nodeId !== Number(folderId)) current = new PstFolder(file, Number(folderId));
        const total = current.emailCount;
        const mailList = current.getMessages(offset, length);
        return ok({ mailList, total, hasMore: offset + length < total });
      }),
    resetReadBudget: () => file.budget.reset(),
    close: () => file.close(),
  };
}
