/*
 * Gives access to a folder's description, messages and subfolders. The constructor reads only the
 * description, while the contents come on demand from separate table nodes whose ids are computed
 * from the folder's own. Damage leads to a default description or to a scan of the database's
 * nodes, but errors of the operating system pass through.
 */
import { Heap } from '../format/Heap.ts';
import type { NodeDatabase } from '../format/NodeDatabase.ts';
import { isOfType, MESSAGE_NODE_TYPE, NORMAL_FOLDER_NODE_TYPE } from '../format/nodeTypes.ts';
import { readProperties } from '../format/Properties.ts';
import { readOrRecover } from '../format/PstFormatError.ts';
import { readRowIds } from '../format/table.ts';
import { PstMessage } from './PstMessage.ts';
import { FolderProperty } from './propertyIds.ts';

const TableType = { HierarchyTable: 0x0d, ContentsTable: 0x0e };

export class PstFolder {
  readonly nodeId: number;
  readonly displayName: string;
  readonly containerClass: string;
  readonly unreadCount: number;
  readonly hasSubfolders: boolean;
  readonly #database: NodeDatabase;
  /**
   * Filled on first use by the count or by a page of messages, then kept, so that both work on the
   * same list.
   */
  #messageIds: number[] | undefined;

  constructor(database: NodeDatabase, nodeId: number) {
    const description = readOrRecover(
      () => describeFolder(database, nodeId),
      // What is in the folder is stored apart from its name.
      () => ({ displayName: `${nodeId}`, containerClass: '', unreadCount: 0, hasSubfolders: true }),
    );
    this.nodeId = nodeId;
    this.displayName = description.displayName;
    this.containerClass = description.containerClass;
    this.unreadCount = description.unreadCount;
    this.hasSubfolders = description.hasSubfolders;
    this.#database = database;
  }

  /** -1 for a search folder, which only points at the mail of other folders. */
  get emailCount(): number {
    return this.#isSearchFolder ? -1 : this.#getMessageIds().length;
  }

  /**
   * Nothing is cached here: each call reads the table again and builds new folders, which read
   * their descriptions at once.
   */
  getSubFolders(): PstFolder[] {
    if (this.#isSearchFolder) return [];
    return this.#listContents(TableType.HierarchyTable, NORMAL_FOLDER_NODE_TYPE).map(
      (id) => new PstFolder(this.#database, id),
    );
  }

  /**
   * A range that passes the end gives fewer messages or none. Creating a message reads nothing
   * from the file yet.
   */
  getMessages(offset: number, length: number): PstMessage[] {
    return this.#getMessageIds()
      .slice(offset, offset + length)
      .map((id) => new PstMessage(this.#database, id));
  }

  get #isSearchFolder(): boolean {
    return !isOfType(this.nodeId, NORMAL_FOLDER_NODE_TYPE);
  }

  #getMessageIds(): number[] {
    this.#messageIds ??= this.#listContents(TableType.ContentsTable, MESSAGE_NODE_TYPE);
    return this.#messageIds;
  }

  #listContents(tableType: number, contentType: number): number[] {
    const database = this.#database;
    return readOrRecover(
      () => {
        // This swaps the type in the lowest five bits: folder 0x122 has its subfolders in node
        // 0x12d (0x122 - 2 + 0x0d) and its messages in node 0x12e.
        const table = database.getNode(this.nodeId - NORMAL_FOLDER_NODE_TYPE + tableType);
        // The set drops repeated rows and keeps the table's order.
        return [...new Set(readRowIds(new Heap(database, table)))];
      },
      // Each message and folder also names the folder that it is in.
      () =>
        database
          .listNodes()
          .filter(({ id, parentId }) => parentId === this.nodeId && isOfType(id, contentType))
          .map(({ id }) => id)
          .toArray(),
    );
  }
}

function describeFolder(database: NodeDatabase, nodeId: number) {
  const heap = new Heap(database, database.getNode(nodeId));
  const properties = readProperties(heap, database.codePage);
  // For `hasSubfolders`, a stored 0x100 is masked to 0 and so means none.
  return {
    displayName: properties.getString(FolderProperty.displayName),
    containerClass: properties.getString(FolderProperty.containerClass),
    unreadCount: properties.getNumber(FolderProperty.unreadCount) ?? 0,
    // One that doesn't say may have some. Only the lowest byte counts.
    hasSubfolders: ((properties.getNumber(FolderProperty.hasSubfolders) ?? 1) & 0xff) !== 0,
  };
}
