import { Element, type Node, type Operation, Path, setNodeByKey } from '../model/index.ts';
import type { EngineController, Plugin } from './Plugin.ts';

/** From the ids of elements to their keys. */
export type UuidTable = Record<string, string>;

export interface UuidDiff {
  adds: { uuid: string; key: string }[];
  removes: string[];
  updates: { oldUUID: string; newUUID: string | undefined }[];
}

const createDiff = (): UuidDiff => ({ adds: [], removes: [], updates: [] });
const createTable = (): UuidTable => Object.create(null);

function readUuid(node: Node | undefined, uuidKey: string): string | undefined {
  const uuid = node instanceof Element ? node.data[uuidKey] : undefined;
  return typeof uuid === 'string' && uuid !== '' ? uuid : undefined;
}

/**
 * Returns a function that gives inserted elements ids of their own, and reports what an operation
 * does to the ids. It adds those that it makes to the table.
 */
export function createMapOperations(
  gen: () => string,
  uuidKey: string,
  getUUIDs: () => UuidTable,
): (operation: Operation, document: Element) => { op: Operation; diff: UuidDiff } {
  const addUuid = (key: string, diff: UuidDiff) => {
    const uuid = gen();
    getUUIDs()[uuid] = key;
    diff.adds.push({ uuid, key });
    return uuid;
  };
  const complete = (node: Node, diff: UuidDiff): Node => {
    if (!(node instanceof Element)) return node;
    const children = node.nodes.map((child) => complete(child, diff));
    const isSame = children.every((child, index) => child === node.nodes[index]);
    const parent = isSame ? node : node.set('nodes', children);
    const uuid = readUuid(node, uuidKey);
    if (uuid && !(uuid in getUUIDs())) return parent;
    return parent.set('data', { ...node.data, [uuidKey]: addUuid(node.key, diff) });
  };

  return (operation, document) => {
    const diff = createDiff();
    if (operation.type === 'insert_node') {
      const node = complete(operation.node, diff);
      return { op: node === operation.node ? operation : { ...operation, node }, diff };
    }
    if (operation.type === 'remove_node') {
      const uuid = readUuid(operation.node, uuidKey);
      if (uuid) diff.removes.push(uuid);
      return { op: operation, diff };
    }
    const { data } = operation.type === 'set_node' ? operation.properties : {};
    if (operation.type !== 'set_node' || !data || operation.path.length === 0) {
      return { op: operation, diff };
    }
    // New data keep the element's id, and don't take another element's.
    const element = document.getNodeByPath(operation.path);
    const old = readUuid(element, uuidKey);
    const wanted = typeof data[uuidKey] === 'string' ? data[uuidKey] : undefined;
    if (!element || wanted === old) return { op: operation, diff };
    const owner = wanted ? getUUIDs()[wanted] : undefined;
    const isTaken = owner !== undefined && owner !== element.key;
    const uuid = wanted && !isTaken ? wanted : (old ?? addUuid(element.key, diff));
    if (old && uuid !== old) diff.updates.push({ oldUUID: old, newUUID: uuid });
    const properties = { ...operation.properties, data: { ...data, [uuidKey]: uuid } };
    return { op: { ...operation, properties }, diff };
  };
}

/** The first element with an id owns it; the keys of the others are `duplications`. */
export function getUUIDSFromDocument(
  document: Element,
  uuidKey: string,
): { uuids: UuidTable; duplications: string[] } {
  const uuids = createTable();
  const duplications: string[] = [];
  document.forEachDescendant((node) => {
    const uuid = readUuid(node, uuidKey);
    if (!uuid) return;
    if (uuid in uuids) duplications.push(node.key);
    else uuids[uuid] = node.key;
  });
  return { uuids, duplications };
}

export function diffUUIDS(a: UuidTable, b: UuidTable): UuidDiff {
  const diff = createDiff();
  const invert = (table: UuidTable) =>
    new Map(Object.entries(table).map(([uuid, key]) => [key, uuid]));
  const [before, after] = [invert(a), invert(b)];
  for (const [key, oldUUID] of before) {
    const newUUID = after.get(key);
    if (newUUID !== oldUUID) diff.updates.push({ oldUUID, newUUID });
    if (newUUID === undefined) diff.removes.push(oldUUID);
  }
  for (const [key, uuid] of after) if (!before.has(key)) diff.adds.push({ uuid, key });
  return diff;
}

/** Not a step of the user's, so the history doesn't record it. */
export function setNodeUUID(
  controller: EngineController,
  { key, type, data }: Element,
  uuid: string,
  uuidKey: string,
): void {
  controller.withoutSaving(() => {
    controller.command(setNodeByKey, key, { type, data: { ...data, [uuidKey]: uuid } });
  });
}

/**
 * Gives every new element an id that stays with it when the document is stored or copied. User data
 * are kept by these ids.
 */
export function createNodeUuidPlugin({
  uuidKey = 'uuid',
  gen = () => crypto.randomUUID(),
}: {
  uuidKey?: string;
  gen?: () => string;
} = {}): Plugin {
  const tables = new WeakMap<EngineController, UuidTable>();
  /** Made at the first change of the structure: opening a long document doesn't wait for it. */
  const getTable = (controller: EngineController) => {
    const table =
      tables.get(controller) ?? getUUIDSFromDocument(controller.value.document, uuidKey).uuids;
    tables.set(controller, table);
    return table;
  };
  const forEachUuid = (node: Node, fn: (uuid: string, key: string) => void) => {
    const read = (each: Node) => {
      const uuid = readUuid(each, uuidKey);
      if (uuid) fn(uuid, each.key);
    };
    read(node);
    if (node instanceof Element) node.forEachDescendant(read);
  };

  return {
    key: 'ostrand:node-uuid',
    models: [],
    mapOperation(operation, controller, next) {
      const mapped = next() ?? operation;
      const isStructural = ['insert_node', 'remove_node', 'set_node'].includes(mapped.type);
      if (!isStructural) return mapped;
      const table = getTable(controller);
      const mapOperation = createMapOperations(gen, uuidKey, () => table);
      const { op, diff } = mapOperation(mapped, controller.value.document);
      if (op.type === 'insert_node') {
        forEachUuid(op.node, (uuid, key) => {
          table[uuid] ??= key;
        });
      }
      if (op.type === 'remove_node') {
        // An undo brings the element back, with its id.
        forEachUuid(op.node, (uuid, key) => {
          if (table[uuid] === key) delete table[uuid];
        });
      }
      const changed =
        op.type === 'set_node' ? controller.value.document.getNodeByPath(op.path)?.key : undefined;
      for (const { oldUUID, newUUID } of diff.updates) {
        // It can be another element's, of which this one has been split off.
        if (table[oldUUID] === changed) delete table[oldUUID];
        if (newUUID && changed) table[newUUID] = changed;
      }
      return op;
    },

    /** The second half of a split element has the id of the first. */
    onChange(controller, next) {
      const { document } = controller.value;
      for (const record of controller.operationWithValues) {
        if (record.type !== 'op' || record.operation.type !== 'split_node') continue;
        const path = Path.increment(record.operation.path);
        const key = record.newValue.document.getNodeByPath(path)?.key;
        const node = key ? document.getNode(key) : undefined;
        const uuid = readUuid(node, uuidKey);
        if (!(node instanceof Element) || !uuid) continue;
        const table = getTable(controller);
        const owner = table[uuid];
        if (owner === undefined || owner === node.key || !document.hasNode(owner)) {
          table[uuid] = node.key;
          continue;
        }
        const newUuid = gen();
        table[newUuid] = node.key;
        setNodeUUID(controller, node, newUuid, uuidKey);
      }
      return next();
    },

    onResetValue(_value, controller, next) {
      tables.delete(controller);
      return next();
    },
  };
}
