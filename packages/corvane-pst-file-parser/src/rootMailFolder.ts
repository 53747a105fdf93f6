/*
 * Finds the folder at which the visible mail folders begin. The message store names it by an entry
 * id, which is validated and reduced to a node id, and that id is then looked up among the
 * subfolders of the file's root. Failures to read the store become error records, while an invalid
 * or unmatched id gives a successful result of undefined, which callers must handle.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { Heap } from './format/Heap.ts';
import type { NodeDatabase } from './format/NodeDatabase.ts';
import { isOfType, NORMAL_FOLDER_NODE_TYPE } from './format/nodeTypes.ts';
import { type Properties, readProperties } from './format/Properties.ts';
import { toError } from './format/PstFormatError.ts';
import { getSubFolders } from './mailFolders.ts';
import type { PstFolder } from './objects/PstFolder.ts';

const MESSAGE_STORE_NODE_ID = 0x21;
const IPM_SUBTREE_ENTRY_ID = 0x35e0;
const RECORD_KEY = 0x0ff9;
const ENTRY_ID_LENGTH = 24;
const ENTRY_ID_NODE_OFFSET = 20;

export class MessageStoreWithIpmSubtree {
  readonly #properties: Pick<Properties, 'getBytes'>;

  constructor(properties: Pick<Properties, 'getBytes'>) {
    this.#properties = properties;
  }

  /** The top of the folder tree that users see, if the store names it validly. */
  getIpmSubtreeNodeId(): number | undefined {
    const entryId = this.#properties.getBytes(IPM_SUBTREE_ENTRY_ID);
    // The 24 bytes are 4 of flags, which must be zero, 16 of the store's key and 4 of the node id.
    if (entryId?.length !== ENTRY_ID_LENGTH || entryId.readUInt32LE(0) !== 0) return undefined;
    const recordKey = this.#properties.getBytes(RECORD_KEY);
    // A store without a record key skips this comparison. With one, an entry id that belongs to
    // another store is refused.
    if (recordKey && !recordKey.equals(entryId.subarray(4, ENTRY_ID_NODE_OFFSET))) return undefined;
    const nodeId = entryId.readUInt32LE(ENTRY_ID_NODE_OFFSET);
    return isOfType(nodeId, NORMAL_FOLDER_NODE_TYPE) ? nodeId : undefined;
  }
}

export function readIpmSubtreeNodeId(file: NodeDatabase): EitherResult<number | undefined> {
  try {
    const properties = readProperties(new Heap(file, file.getNode(MESSAGE_STORE_NODE_ID)));
    return ok(new MessageStoreWithIpmSubtree(properties).getIpmSubtreeNodeId());
  } catch (thrown) {
    const cause = toError(thrown);
    return err({
      code: GlobalErrCode.PARSE_PST_GET_DESCRIPTOR_INDEX_NODE_FAILED,
      reason: `read PST Message Store failed: ${cause.message}`,
      cause,
    });
  }
}

export function getRootMailFolder(
  file: NodeDatabase,
  rootFolder: PstFolder,
): EitherResult<PstFolder | undefined> {
  const folders = getSubFolders(rootFolder);
  if (folders.isErr()) return folders;
  // An undefined id matches no folder and so also ends as undefined.
  return readIpmSubtreeNodeId(file).applyOnOk((id) =>
    folders.value.find(({ nodeId }) => nodeId === id),
  );
}
