/*
 * Turns the folders of a finished population into the nodes that complete the file: the message
 * store and other fixed nodes first, then one property context per folder, then the tables of each
 * folder. Folder records are joined with their contents by node id and grouped by parent, and both
 * the contexts and the hierarchy rows are built from that same data. The contents tables come in
 * already encoded, while the hierarchy tables are encoded here. The capacity check builds the same
 * kind of hierarchy table early, so that a folder that does not fit can be refused when it is
 * created.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { type PropertyRecord, property } from '../ltp/property.ts';
import { encodeUnicodePropertyContext } from '../ltp/propertyContext.ts';
import { PST_PROPERTY_ID as id } from '../ltp/propertyId.ts';
import { encodePstTable } from '../ltp/tableContext.ts';
import { UNICODE_EMPTY_PST } from '../messaging/emptyPst.ts';
import {
  encodeTableTemplates,
  encodeUnicodeOutlookInfrastructureNodes,
  toNode,
} from '../messaging/fixedNodes.ts';
import {
  encodeUnicodeOutlookCompatibleMessageStore,
  type PstStore,
} from '../messaging/messageStore.ts';
import { encodeUnicodeOutlookNameToIdMap } from '../messaging/nameToIdMap.ts';
import { encodeUnicodeOutlookSearchManagementQueue } from '../messaging/searchManagementQueue.ts';
import { PST_TABLE_LAYOUT } from '../messaging/tableLayouts.ts';
import type { NdbNode } from '../ndb/incrementalNdbWriter.ts';

const { folderNames, nodeIds } = UNICODE_EMPTY_PST;
/**
 * The remainder of a node id by 32 is its type, the rest its index. Folder 0x8082 has type 2 and
 * base 0x8080, so its tables become 0x808d, 0x808e and 0x808f.
 */
const NORMAL_FOLDER_NODE_TYPE = 2;
const NODE_TYPE_MODULUS = 32;
/** A folder and its tables share the index of their node ids; the types differ. */
const FOLDER_TABLE_NODE_TYPE = { hierarchy: 0x0d, contents: 0x0e, associatedContents: 0x0f };

/** A folder that the caller created. */
export interface FolderRecord {
  nodeId: number;
  parentNodeId: number;
  displayName: string;
}

/** The mails of a folder: how many there are, and the table that lists them. */
export interface FolderContentsRecord {
  contentCount: number;
  unreadCount: number;
  table: Pick<NdbNode, 'data' | 'subnodes'>;
}

export interface UnicodeFolderPstInput {
  store: PstStore;
  folders: readonly FolderRecord[];
  /** By the node id of the folder; folders without mails have none. */
  contents: ReadonlyMap<number, FolderContentsRecord>;
}

/**
 * Contents are undefined for a folder without mails, which then reports zero counts and gets an
 * empty contents table.
 */
interface FolderProfile extends FolderRecord {
  contents: FolderContentsRecord | undefined;
}
type ChildrenByParent = ReadonlyMap<number, readonly FolderProfile[]>;

/**
 * Shared by the system folders and the search management queue, so that both describe the same
 * folder.
 */
const DELETED_ITEMS: FolderRecord = {
  nodeId: nodeIds.deletedItems,
  parentNodeId: nodeIds.ipmSubTree,
  displayName: folderNames.deletedItems,
};

/**
 * Returns all nodes that a file needs besides those of its mails, each encoded when it is
 * requested.
 */
export function* encodeUnicodeFolderPst(
  input: UnicodeFolderPstInput,
): Generator<EitherResult<NdbNode>> {
  // The folder ids stand after the spread, so they win over fields of the same name in the store.
  const store = encodeUnicodeOutlookCompatibleMessageStore({
    ...input.store,
    ipmSubTreeFolderNodeId: nodeIds.ipmSubTree,
    deletedItemsFolderNodeId: nodeIds.deletedItems,
    finderFolderNodeId: nodeIds.searchRoot,
  });
  yield toNode(nodeIds.messageStore, store);
  yield toNode(nodeIds.nameToIdMap, encodeUnicodeOutlookNameToIdMap());
  yield ok({
    nodeId: nodeIds.searchManagementQueue,
    data: encodeUnicodeOutlookSearchManagementQueue([DELETED_ITEMS, ...input.folders]),
  });
  yield ok({ nodeId: nodeIds.searchActivityList, data: encodeSearchActivityList() });
  yield* encodeUnicodeOutlookInfrastructureNodes();
  yield* encodeTableTemplates();

  const profiles = [...systemFolders(), ...input.folders].map((folder) => ({
    ...folder,
    contents: input.contents.get(folder.nodeId),
  }));
  // The root is its own parent, but not its own child.
  const childrenByParent: ChildrenByParent = Map.groupBy(
    profiles.filter(({ nodeId, parentNodeId }) => nodeId !== parentNodeId),
    ({ parentNodeId }) => parentNodeId,
  );
  for (const profile of profiles) {
    const properties = encodeUnicodePropertyContext(describeFolder(profile, childrenByParent));
    yield toNode(profile.nodeId, properties, profile.parentNodeId);
  }
  for (const profile of profiles) yield* folderTableNodes(profile, childrenByParent);
}

/** Tests whether a folder's hierarchy table can hold these children besides its built-in ones. */
export function validateUnicodeFolderHierarchyTableCapacity(
  children: readonly FolderRecord[],
  parentNodeId: number,
): EitherResult<undefined> {
  // Built-in rows take room too: a check for the IPM subtree counts the deleted items folder, and
  // one for the root counts its children but not the root itself.
  const builtIn = systemFolders().filter(
    (folder) => folder.parentNodeId === parentNodeId && folder.nodeId !== parentNodeId,
  );
  // Counts and the subfolder flag have a fixed width, so placeholders of zero and false do not
  // change the size that is being tested.
  const profiles = [...builtIn, ...children].map((child) => ({ ...child, contents: undefined }));
  // Encodes the whole table only to learn whether it fails, and drops the result; the cost grows
  // with the number of children.
  return encodeHierarchyTable(profiles, new Map()).applyOnOk(() => undefined);
}

function encodeHierarchyTable(
  children: readonly FolderProfile[],
  childrenByParent: ChildrenByParent,
) {
  const rows = children.map((child) => ({
    rowId: child.nodeId,
    properties: describeFolder(child, childrenByParent),
  }));
  return encodePstTable(PST_TABLE_LAYOUT.hierarchy, rows);
}

function systemFolders(): FolderRecord[] {
  const { rootFolder, ipmSubTree, searchRoot, spamSearchFolder } = nodeIds;
  const belowRoot = (nodeId: number, displayName: string) => ({
    nodeId,
    parentNodeId: rootFolder,
    displayName,
  });
  // The root goes through the same helper as its children and so gets itself as parent, which the
  // grouping by parent has to filter out.
  return [
    belowRoot(rootFolder, folderNames.rootFolder),
    belowRoot(ipmSubTree, folderNames.ipmSubTree),
    belowRoot(searchRoot, folderNames.searchRoot),
    DELETED_ITEMS,
    belowRoot(spamSearchFolder, folderNames.spamSearchFolder),
  ];
}

/** What a folder tells of itself, and its parent's hierarchy table of it. */
function describeFolder(
  { nodeId, displayName, contents }: FolderProfile,
  childrenByParent: ChildrenByParent,
): PropertyRecord[] {
  // The map has a key only for parents with at least one child, so the presence of the key is
  // enough for the subfolder flag.
  return [
    property.unicode(id.displayName, displayName),
    property.integer32(id.contentCount, contents?.contentCount ?? 0),
    property.integer32(id.contentUnreadCount, contents?.unreadCount ?? 0),
    property.boolean(id.subfolders, childrenByParent.has(nodeId)),
  ];
}

function* folderTableNodes(
  { nodeId, contents }: FolderProfile,
  childrenByParent: ChildrenByParent,
): Generator<EitherResult<NdbNode>> {
  // Other node types have no tables made here, though their property context has been yielded like
  // that of any folder.
  if (nodeId % NODE_TYPE_MODULUS !== NORMAL_FOLDER_NODE_TYPE) return;
  const base = nodeId - NORMAL_FOLDER_NODE_TYPE;
  yield toNode(
    base + FOLDER_TABLE_NODE_TYPE.hierarchy,
    encodeHierarchyTable(childrenByParent.get(nodeId) ?? [], childrenByParent),
  );
  const contentsNodeId = base + FOLDER_TABLE_NODE_TYPE.contents;
  // A filled table already has its blocks in the file, so only the node that refers to them is
  // made.
  yield contents
    ? ok({ nodeId: contentsNodeId, ...contents.table })
    : toNode(contentsNodeId, encodePstTable(PST_TABLE_LAYOUT.contents));
  yield toNode(
    base + FOLDER_TABLE_NODE_TYPE.associatedContents,
    encodePstTable(PST_TABLE_LAYOUT.associatedContents),
  );
}

function encodeSearchActivityList(): Uint8Array {
  const list = Buffer.alloc(4);
  list.writeUInt32LE(nodeIds.spamSearchFolder);
  return list;
}
