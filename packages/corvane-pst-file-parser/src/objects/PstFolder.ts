import { Heap, NODE_TYPE_COUNT } from '../format/Heap.ts';
import type { NodeDatabase } from '../format/NodeDatabase.ts';
import { readProperties } from '../format/Properties.ts';
import { check, isErrnoException } from '../format/PstFormatError.ts';
import { readRowIds } from '../format/table.ts';
import { isMessageId, PstMessage } from './PstMessage.ts';
import { FolderProperty } from './propertyIds.ts';

export const NORMAL_FOLDER_NODE_TYPE = 0x02;
const NodeType = { HierarchyTable: 0x0d, ContentsTable: 0x0e };

export class PstFolder {
  readonly nodeId: number;
  readonly displayName: string;
  readonly containerClass: string;
  readonly unreadCount: number;
  readonly hasSubfolders: boolean;
  readonly #database: NodeDatabase;
  readonly #ancestorIds: readonly number[];
  #messageIds: number[] | undefined;

  constructor(database: NodeDatabase, nodeId: number, ancestorIds: readonly number[] = []) {
    check(!ancestorIds.includes(nodeId), `Folder ${nodeId} contains itself`);
    const heap = new Heap(database, database.getNode(nodeId));
    const properties = readProperties(heap, database.codePage);
    this.nodeId = nodeId;
    this.displayName = properties.getString(FolderProperty.displayName);
    this.containerClass = properties.getString(FolderProperty.containerClass);
    this.unreadCount = properties.getNumber(FolderProperty.unreadCount) ?? 0;
    this.hasSubfolders = properties.getBoolean(FolderProperty.hasSubfolders);
    this.#database = database;
    this.#ancestorIds = ancestorIds;
  }

  /** -1 for a search folder, which only points at the mail of other folders. */
  get emailCount(): number {
    return this.#isSearchFolder ? -1 : this.#getMessageIds().length;
  }

  getSubFolders(): PstFolder[] {
    if (this.#isSearchFolder) return [];
    const ancestorIds = [...this.#ancestorIds, this.nodeId];
    return this.#readTable(NodeType.HierarchyTable).map(
      (id) => new PstFolder(this.#database, id, ancestorIds),
    );
  }

  getMessages(offset: number, length: number): PstMessage[] {
    return this.#getMessageIds()
      .slice(offset, offset + length)
      .map((id) => new PstMessage(this.#database, id));
  }

  get #isSearchFolder(): boolean {
    return this.nodeId % NODE_TYPE_COUNT !== NORMAL_FOLDER_NODE_TYPE;
  }

  #getMessageIds(): number[] {
    try {
      this.#messageIds ??= this.#readTable(NodeType.ContentsTable);
    } catch (exception) {
      if (isErrnoException(exception)) throw exception;
      // Each message also names its folder, so a damaged table loses no mail.
      this.#messageIds = this.#database
        .listNodes()
        .filter(({ id, parentId }) => parentId === this.nodeId && isMessageId(id))
        .map(({ id }) => id)
        .toArray();
    }
    return this.#messageIds;
  }

  #readTable(type: number): number[] {
    const node = this.#database.getNode(this.nodeId - NORMAL_FOLDER_NODE_TYPE + type);
    return [...new Set(readRowIds(new Heap(this.#database, node)))];
  }
}
