import isDeepEqual from 'fast-deep-equal';
import {
  type Data,
  Element,
  EventSubject,
  isEmptyObject,
  isPlainObject,
  matchUserData,
  type Node,
  type Operation,
  omitDeepBy,
  setNodeByKey,
  type UserDataTree,
} from '../model/index.ts';
import { deleteInjection, setInjection } from './injectionData.ts';
import type { EngineController } from './Plugin.ts';
import { deleteData, deleteProperties, mergeProperties, omit } from './userDataTree.ts';

declare module './Plugin.ts' {
  interface EngineController {
    /** Only with `enableGroups`. */
    readonly userData: UserDataManager | undefined;
  }
}

/** The block whose data changed; "*" stands for all of them. */
export interface UserDataUpdate {
  uuid: string;
}

const ALL = '*';

/** The context of a write: for blocks of a user, or for data that is the same for everyone. */
const createUserDataContext = (uid?: string, uuids: readonly string[] = []): string =>
  uid === undefined ? 'userdata' : `userdata/${uid}/${uuids.join(',')}`;

export function getUuid(node: Node | undefined): string | undefined {
  const uuid = node instanceof Element ? node.data.uuid : undefined;
  return typeof uuid === 'string' && uuid !== '' ? uuid : undefined;
}

const readTree = (data: Data): UserDataTree =>
  isPlainObject(data.userData) ? (data.userData as UserDataTree) : {};

/**
 * What each user has set for single blocks, such as which ones are folded. It is stored in the
 * document; a local layer above it never is. Without a user or an id of the block, the data are the
 * block's own, and everyone shares them.
 */
export class UserDataManager {
  readonly update$ = new EventSubject<UserDataUpdate>();
  localData: UserDataTree = {};
  readonly #controller: EngineController;
  /** Blocks that operations removed since the last flush. Some may be back by then. */
  readonly #removed = new Map<string, string>();

  constructor(controller: EngineController) {
    this.#controller = controller;
  }

  get(node: Node, key: string): unknown {
    const viewNode = this.#controller.view.getNode(node.key);
    return viewNode instanceof Element ? this.read(viewNode, key) : undefined;
  }

  /** Like `get`, for a node that is known to be current. */
  read({ data }: Element, key: string): unknown {
    const { uid, value } = this.#controller;
    const { uuid } = data;
    if (!uid || typeof uuid !== 'string') return data[key];
    return (
      this.localData[uid]?.[uuid]?.[key] ??
      readTree(value.document.data)[uid]?.[uuid]?.[key] ??
      data[key]
    );
  }

  set(node: Node, properties: Data): EngineController {
    return this.#write(
      node,
      (tree, uid, uuid) => mergeProperties(tree, uid, uuid, properties),
      (data) => ({ ...data, ...properties }),
    );
  }

  delete(node: Node, keys: string | readonly string[]): EngineController {
    const names = [keys].flat();
    return this.#write(
      node,
      (tree, uid, uuid) => deleteProperties(tree, uid, uuid, names),
      (data) => omit(data, names),
    );
  }

  setLocal(node: Node, properties: Data): EngineController {
    return this.#writeLocal(
      node,
      (uid, uuid) => mergeProperties(this.localData, uid, uuid, properties),
      () => setInjection(this.#controller, node, properties),
    );
  }

  deleteLocal(node: Node, keys: string | readonly string[]): EngineController {
    const names = [keys].flat();
    return this.#writeLocal(
      node,
      (uid, uuid) => deleteProperties(this.localData, uid, uuid, names),
      () => deleteInjection(this.#controller, node, names),
    );
  }

  /** Takes over what a copied fragment carries for the current user. */
  readonly mergeUserData = (target: { data: Data }): EngineController => {
    const { uid, value } = this.#controller;
    const blocks = uid ? readTree(target.data)[uid] : undefined;
    if (!uid || !blocks || isEmptyObject(blocks)) return this.#controller;
    const tree = readTree(value.document.data);
    this.#store({ ...tree, [uid]: { ...tree[uid], ...blocks } }, uid, Object.keys(blocks));
    return this.#controller;
  };

  /** Gets each operation once it is applied. */
  readonly flush = (operations: readonly Operation[]): void => {
    this.updateNodes(operations);
    // What an undo removes, a redo brings back.
    if (!this.#controller.opSaving) return;
    for (const operation of operations) {
      if (operation.type !== 'remove_node' || !(operation.node instanceof Element)) continue;
      const { context = '', node } = operation;
      if (context.includes('merge_node') || context.includes('split_node')) continue;
      const note = (removed: Node) => {
        const uuid = getUuid(removed);
        if (uuid) this.#removed.set(uuid, removed.key);
      };
      note(node);
      node.forEachDescendant(note);
    }
  };

  /** Drops what all users have for blocks that are gone. */
  refreshData(): void {
    if (this.#removed.size === 0) return;
    const { document } = this.#controller.value;
    const before = readTree(document.data);
    const uids = Object.keys(before);
    const gone = new Set<string>();
    for (const [uuid, key] of this.#removed) {
      const isUsed = uids.some((uid) => before[uid]?.[uuid] !== undefined);
      if (isUsed && !document.hasNode(key)) gone.add(uuid);
    }
    this.#removed.clear();
    if (gone.size === 0) return;
    // A block that was replaced or moved may be back with another key.
    document.forEachDescendant((node) => gone.delete(getUuid(node) ?? ''));
    if (gone.size === 0) return;
    let tree = before;
    for (const uid of uids) for (const uuid of gone) tree = deleteData(tree, uid, uuid);
    this.#store(tree, ALL, [...gone]);
  }

  /** Tells subscribers which blocks' data changed for the current user. */
  updateNodes(operations: readonly Operation[]): void {
    for (const operation of operations) {
      if (operation.type !== 'set_node') continue;
      const { uid, uuids = [] } = matchUserData(operation.context);
      if (uid === undefined || (uid !== ALL && uid !== this.#controller.uid)) continue;
      for (const uuid of uuids) if (uuid) this.update$.next({ uuid });
    }
  }

  #write(
    node: Node,
    changeTree: (tree: UserDataTree, uid: string, uuid: string) => UserDataTree,
    changeData: (data: Data) => Data,
  ): EngineController {
    const controller = this.#controller;
    if (!(node instanceof Element)) return controller;
    const { uid, value } = controller;
    const uuid = getUuid(node);
    if (uid && uuid) {
      this.#store(changeTree(readTree(value.document.data), uid, uuid), uid, [uuid]);
      return controller;
    }
    const element = value.document.getNode(node.key);
    if (!(element instanceof Element)) return controller;
    const data = changeData(element.data);
    if (!isDeepEqual(data, element.data)) this.#setData(element, data, createUserDataContext());
    return controller;
  }

  #writeLocal(
    node: Node,
    changeTree: (uid: string, uuid: string) => UserDataTree,
    changeInjection: () => void,
  ): EngineController {
    const controller = this.#controller;
    if (!(node instanceof Element)) return controller;
    const uuid = getUuid(node);
    if (controller.uid && uuid) {
      this.localData = changeTree(controller.uid, uuid);
      this.update$.next({ uuid });
    } else changeInjection();
    return controller;
  }

  #store(tree: UserDataTree, uid: string, uuids: readonly string[]): void {
    const { document } = this.#controller.value;
    const data = omitDeepBy({ ...document.data, userData: tree }, isEmptyObject);
    if (isDeepEqual(readTree(data), readTree(document.data))) return;
    this.#setData(document, data, createUserDataContext(uid, uuids));
  }

  #setData(element: Element, data: Data, context: string): void {
    this.#controller.withCommand((controller) => {
      controller.withOpContext(context, () => {
        controller.command(setNodeByKey, element.key, { data });
      });
    });
  }
}
