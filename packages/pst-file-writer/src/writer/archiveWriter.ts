import { type BasicError, type EitherResult, err, ok } from 'corvane-err-utils';
import { pstWriterError, toPSTFileWriterCause } from '../binary/pstWriterError.ts';
import { UNICODE_EMPTY_PST } from '../messaging/emptyPst.ts';
import type { PstMessage } from '../messaging/pstMessage.ts';
import { type StorableMessage, toStorableMessage } from '../messaging/storableMessage.ts';
import { type EncodedMessage, encodeUnicodeMessage } from '../messaging/unicodeMessage.ts';
import type { IncrementalNdbWriter } from '../ndb/incrementalNdbWriter.ts';
import { FolderContents } from './folderContents.ts';
import { FolderNames } from './folderNames.ts';
import {
  type FolderContentsRecord,
  type FolderRecord,
  validateUnicodeFolderHierarchyTableCapacity,
} from './writeUnicodeFolderPst.ts';

const NODE_ID_STEP = 32;
const FIRST_CUSTOM_FOLDER_NODE_ID = 0x8082;
const FIRST_MESSAGE_NODE_ID = 0x10004;
/** Half of a table's heap. Folders that take less always fit, and need no slow check. */
const SAFE_HIERARCHY_BYTE_LENGTH = 2 ** 28;
const FOLDER_ROW_OVERHEAD = 32;

/** A folder of the file that is being written; only its writer makes one and accepts it. */
export class PstFolderRef {
  readonly nodeId: number;
  readonly #owner: PstArchiveWriter;

  constructor(owner: PstArchiveWriter, nodeId: number) {
    this.#owner = owner;
    this.nodeId = nodeId;
  }

  belongsTo(writer: PstArchiveWriter): boolean {
    return this.#owner === writer;
  }
}

/** Fills a new file with folders and mails, one at a time. */
export interface PstArchiveWriter {
  /** The top of the folder tree that people see. */
  readonly root: PstFolderRef;

  /**
   * Creates a folder. A name that cannot be stored is fixed, one that a sibling has is numbered.
   */
  createFolder(parent: PstFolderRef, folder: { name: string }): EitherResult<PstFolderRef>;

  /**
   * Adds a mail to a folder. `PST_WRITER_INVALID_MESSAGE` means that this mail cannot be stored:
   * nothing of it was written, and the next one may follow. Every other failure ends the file.
   */
  addMessage(folder: PstFolderRef, message: PstMessage): Promise<EitherResult<unknown>>;
}

/** What the mails of a file leave behind for its folder tables. */
export interface ArchiveContents {
  folders: readonly FolderRecord[];
  contents: ReadonlyMap<number, FolderContentsRecord>;
}

interface PreparedMessage extends EncodedMessage {
  message: StorableMessage;
}

export class PstArchiveWriterImplementation implements PstArchiveWriter {
  readonly root = new PstFolderRef(this, UNICODE_EMPTY_PST.nodeIds.ipmSubTree);
  readonly #database: IncrementalNdbWriter;
  readonly #storeKey: Uint8Array;
  readonly #startedAt = new Date();
  readonly #folders: FolderRecord[] = [];
  readonly #childNamesByParent = new Map([
    [this.root.nodeId, new FolderNames(UNICODE_EMPTY_PST.folderNames.deletedItems)],
  ]);
  readonly #contentsByFolder = new Map<number, FolderContents>();
  #hierarchyByteLength = 0;
  #nextFolderNodeId = FIRST_CUSTOM_FOLDER_NODE_ID;
  #nextMessageNodeId = FIRST_MESSAGE_NODE_ID;
  #acceptingContent = true;
  #pendingOperation: Promise<EitherResult<unknown>> | undefined;
  #terminalError: BasicError | undefined;

  constructor(database: IncrementalNdbWriter, storeKey: Uint8Array) {
    this.#database = database;
    this.#storeKey = storeKey;
  }

  createFolder(parent: PstFolderRef, { name }: { name: string }): EitherResult<PstFolderRef> {
    const usable = this.#checkUse(parent);
    if (usable.isErr()) return usable;
    const siblings = this.#childNamesByParent.get(parent.nodeId) ?? new FolderNames();
    this.#childNamesByParent.set(parent.nodeId, siblings);
    const nodeId = this.#nextFolderNodeId;
    const folder = { nodeId, parentNodeId: parent.nodeId, displayName: siblings.take(name) };
    const fits = this.#checkCapacity(folder);
    if (fits.isErr()) return fits;
    this.#nextFolderNodeId += NODE_ID_STEP;
    this.#folders.push(folder);
    return ok(new PstFolderRef(this, nodeId));
  }

  async addMessage(folder: PstFolderRef, message: PstMessage): Promise<EitherResult<unknown>> {
    const usable = this.#checkUse(folder);
    if (usable.isErr()) return usable;
    const prepared = this.#prepareMessage(folder, message);
    if (prepared.isErr()) return prepared;
    this.#nextMessageNodeId += NODE_ID_STEP;
    this.#pendingOperation = this.#writePreparedMessage(folder, prepared.value);
    const written = await this.#pendingOperation;
    this.#pendingOperation = undefined;
    if (written.isErr()) this.#recordTerminalError(written.value);
    return written;
  }

  /** Ends the population and returns what it left behind, or the first failure. */
  async finish(): Promise<EitherResult<ArchiveContents>> {
    this.#acceptingContent = false;
    if (this.#pendingOperation) {
      this.#recordTerminalError(
        invalidState('populate callback returned before addMessage completed').value,
      );
      await this.#pendingOperation;
    }
    if (this.#terminalError) return err(this.#terminalError);
    const contents = new Map<number, FolderContentsRecord>();
    for (const [nodeId, folderContents] of this.#contentsByFolder) {
      const finished = await folderContents.finish();
      if (finished.isErr()) return finished;
      contents.set(nodeId, finished.value);
    }
    return ok({ folders: this.#folders, contents });
  }

  /** Accepts nothing more and waits for the operation in flight. */
  async invalidate(): Promise<void> {
    this.#acceptingContent = false;
    await this.#pendingOperation;
  }

  #prepareMessage(folder: PstFolderRef, message: PstMessage): EitherResult<PreparedMessage> {
    try {
      const storable = toStorableMessage(message, this.#startedAt);
      if (storable.isErr()) return storable;
      const encoded = encodeUnicodeMessage({
        message: storable.value,
        nodeId: this.#nextMessageNodeId,
        parentNodeId: folder.nodeId,
        storeKey: this.#storeKey,
      });
      return encoded.isErr()
        ? cannotEncode(encoded.value)
        : ok({ ...encoded.value, message: storable.value });
    } catch (cause) {
      // Records from outside can break their types, which must cost only that mail.
      return cannotEncode(toPSTFileWriterCause(cause));
    }
  }

  async #writePreparedMessage(
    folder: PstFolderRef,
    { message, node, row }: PreparedMessage,
  ): Promise<EitherResult<unknown>> {
    for (const { source } of message.attachments) {
      if (source.byteLength > 0) continue;
      const verified = await this.#database.verifyEmptySource(source);
      if (verified.isErr()) return verified;
    }
    const written = await this.#database.writeNode(node);
    if (written.isErr()) return written;
    const contents =
      this.#contentsByFolder.get(folder.nodeId) ?? new FolderContents(this.#database);
    this.#contentsByFolder.set(folder.nodeId, contents);
    return contents.add(row, message.isRead);
  }

  #checkCapacity(folder: FolderRecord): EitherResult<undefined> {
    this.#hierarchyByteLength += 2 * folder.displayName.length + FOLDER_ROW_OVERHEAD;
    if (this.#hierarchyByteLength < SAFE_HIERARCHY_BYTE_LENGTH) return ok();
    const siblings = this.#folders.filter((other) => other.parentNodeId === folder.parentNodeId);
    return validateUnicodeFolderHierarchyTableCapacity([...siblings, folder], folder.parentNodeId);
  }

  /** Tests whether the writer may be used now, and for this folder. */
  #checkUse(folder: PstFolderRef): EitherResult<unknown> {
    if (this.#pendingOperation) {
      const error = invalidState('PST Writer accepts only one in-flight message operation');
      this.#recordTerminalError(error.value);
      return error;
    }
    if (!this.#acceptingContent) {
      return invalidState('PST Writer can only be used inside its active populate callback');
    }
    if (this.#terminalError) return err(this.#terminalError);
    if (!folder.belongsTo(this)) {
      const error = pstWriterError(
        'PST_WRITER_INVALID_FOLDER_REFERENCE',
        'Folder reference belongs to a different PST Writer',
      );
      this.#recordTerminalError(error.value);
      return error;
    }
    return ok();
  }

  /** The first failure stays: the file cannot be finished after it. */
  #recordTerminalError(error: BasicError): void {
    this.#terminalError ??= error;
  }
}

function cannotEncode(cause: unknown) {
  return pstWriterError('PST_WRITER_INVALID_MESSAGE', 'Message cannot be encoded', cause);
}

function invalidState(reason: string) {
  return pstWriterError('PST_WRITER_INVALID_WRITER_STATE', reason);
}
