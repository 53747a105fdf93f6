import {
  type Data,
  Element,
  EventSubject,
  type Node,
  type NodePath,
  Path,
} from '../model/index.ts';
import type { EngineController, GroupRecord } from './Plugin.ts';
import { isTextOp, type OperationWithValue } from './records.ts';
import type { UserDataManager } from './UserDataManager.ts';

declare module './Plugin.ts' {
  interface EngineController {
    /** Only with `enableGroups`. */
    readonly groupManager: GroupManager | undefined;
  }
}

/** Where a group's data say that it is collapsed. */
export const GROUP_COLLAPSED_KEY = 'ostrandGroupCollpased';

/** A group with the key of its owner. */
export type NodeGroup = GroupRecord & { key: string };

export const isGroupCollapsed = ({ data }: GroupRecord): boolean =>
  data[GROUP_COLLAPSED_KEY] === true;

/**
 * Runs of siblings that belong to an element before them, such as the paragraphs below a heading.
 * Plug-ins decide which: the hook `generateGroup` makes an element an owner, and the query
 * `isElementInGroup` ends its group.
 */
export class GroupManager {
  /** Every change makes a new map, so that readers can compare and keep one. */
  current: { groups: ReadonlyMap<string, GroupRecord> } = { groups: new Map() };
  readonly groups$ = new EventSubject<null>();
  readonly controller: EngineController;
  readonly #userData: UserDataManager;
  /** From the key of a member to that of the innermost owner. */
  readonly #owners = new Map<string, string>();
  /** The fold state that users' data had when it was looked at last. */
  readonly #folds = new Map<string, boolean>();
  readonly #unsubscribe: () => void;
  #isGenerated = false;
  #isChanged = false;

  constructor(controller: EngineController, userData: UserDataManager) {
    this.controller = controller;
    this.#userData = userData;
    const subscription = userData.update$.subscribe(({ uuid }) => {
      this.#followFolds(uuid);
    });
    this.#unsubscribe = () => subscription.unsubscribe();
  }

  getGroup(key: string): GroupRecord | undefined {
    this.#generateIfNeeded();
    return this.current.groups.get(key);
  }

  /** The groups that a node is in, the innermost first; its own comes before them. */
  getNodeGroups(node: Node): NodeGroup[] {
    this.#generateIfNeeded();
    const { groups } = this.current;
    if (groups.size === 0) return [];
    const { document } = this.controller.value;
    const found: NodeGroup[] = [];
    const add = (key: string) => {
      const group = groups.get(key);
      if (group) found.push({ ...group, key });
    };
    add(node.key);
    const visited = new Set<string>();
    let key = this.#owners.get(node.key);
    while (key !== undefined && !visited.has(key)) {
      visited.add(key);
      add(key);
      let outer: Node | undefined = document.getNode(key);
      if (!outer) break;
      key = this.#owners.get(outer.key);
      while (key === undefined && outer && outer.key !== document.key) {
        outer = document.getParent(outer.key);
        key = outer && this.#owners.get(outer.key);
      }
    }
    return found;
  }

  /** The siblings of which the node's group is the innermost one. */
  getNodesInGroup(node: Node, group: GroupRecord): Element[] {
    const { groups } = this.current;
    const parent = this.controller.value.document.getParent(node.key);
    const index = this.#getIndex(node.key);
    const members: Element[] = [];
    const open = [group];
    for (const sibling of parent?.nodes.slice(index + 1) ?? []) {
      if (!(sibling instanceof Element)) break;
      while (open.length > 0 && !this.#isInGroup(sibling, open.at(-1))) open.pop();
      if (open.length === 0) break;
      if (open.length === 1) members.push(sibling);
      const own = groups.get(sibling.key);
      if (own) open.push(own);
    }
    return members;
  }

  /** Replaces the data, but not whether the group is collapsed. */
  setGroupData(key: string, data: Data): this {
    const { [GROUP_COLLAPSED_KEY]: isCollapsed } = this.#assertGroup(key).data;
    return this.#changeData(key, { ...data, [GROUP_COLLAPSED_KEY]: isCollapsed });
  }

  mergeGroupData(key: string, data: Data): this {
    return this.#changeData(key, { ...this.#assertGroup(key).data, ...data });
  }

  generateAllGroups(): this {
    this.#isGenerated = true;
    this.#owners.clear();
    this.#setGroups(new Map());
    this.#generateBelow(this.controller.value.document);
    return this;
  }

  /** Asks the plug-ins about one element, and finds the members of its group again. */
  generateGroup(element: Element, isCollapsed = false): this {
    this.#generateRecord(element, isCollapsed);
    const parent = this.controller.value.document.getParent(element.key);
    const index = this.#getIndex(element.key);
    if (parent) this.#assignOwners(parent, index, index + 1);
    return this;
  }

  /** Also asks about every sibling before the node. */
  regenerateGroupFrom(node: Node, isCollapsed = false): this {
    if (!(node instanceof Element)) return this;
    this.#generateRecord(node, isCollapsed);
    const parent = this.controller.value.document.getParent(node.key);
    if (!parent) return this;
    const index = this.#getIndex(node.key);
    for (const sibling of parent.nodes.slice(0, index).reverse()) {
      if (sibling instanceof Element) this.#generateRecord(sibling, isCollapsed);
    }
    this.#assignOwners(parent, 0, index + 1);
    return this;
  }

  removeGroup(key: string): this {
    if (key === '') return this;
    if (this.current.groups.has(key)) {
      const groups = new Map(this.current.groups);
      groups.delete(key);
      this.#setGroups(groups);
      for (const [member, owner] of this.#owners) if (owner === key) this.#owners.delete(member);
    }
    this.#owners.delete(key);
    this.#folds.delete(key);
    return this;
  }

  /** Gets each operation once it is applied, and looks only at what it may have changed. */
  regenerateGroup(record: OperationWithValue): void {
    if (record.type !== 'op' || !this.#isGenerated || !this.#isUsed) return;
    const { operation, value, newValue } = record;
    if (operation.type === 'noop' || operation.type === 'set_selection' || isTextOp(operation)) {
      return;
    }
    const { document } = newValue;
    const { path } = operation;
    if (path.length === 0) return;
    const regenerate = (place: NodePath, count: number) => {
      const parent = document.getNodeByPath(Path.parent(place));
      if (!(parent instanceof Element)) return;
      const start = place.at(-1) ?? 0;
      for (let index = start; index < start + count; index += 1) {
        const node = parent.getChild(index);
        if (!(node instanceof Element)) continue;
        this.#generateRecord(node, this.#isFolded(node));
        if (operation.type !== 'set_node') this.#generateBelow(node);
      }
      this.#assignOwners(parent, start, start + count);
    };
    switch (operation.type) {
      case 'insert_node':
        regenerate(path, 1);
        break;
      case 'set_node': {
        regenerate(path, 1);
        const element = document.getNodeByPath(path);
        if (element instanceof Element) this.#followFold(element);
        break;
      }
      case 'split_node':
        regenerate(path, 2);
        break;
      case 'merge_node': {
        this.removeGroup(value.document.getNodeByPath(path)?.key ?? '');
        regenerate(Path.decrement(path), 1);
        break;
      }
      case 'remove_node': {
        const { node } = operation;
        this.removeGroup(node.key);
        if (node instanceof Element) node.forEachDescendant(({ key }) => this.removeGroup(key));
        regenerate(path, 0);
        break;
      }
      case 'move_node': {
        const { key = '' } = value.document.getNodeByPath(path) ?? {};
        const next = value.document.getNextSiblingByPath(path);
        const oldPlace = next && document.getPath(next.key);
        if (oldPlace) regenerate(oldPlace, 0);
        const place = document.getPath(key);
        if (place) regenerate(place, 1);
      }
    }
  }

  /** Tells subscribers once for each flush, if anything changed. */
  notifyNewGroups(): void {
    if (!this.#isChanged) return;
    this.#isChanged = false;
    this.groups$.next(null);
  }

  /** For a document that no operation led to. */
  reset(): void {
    if (this.#isGenerated) this.#isChanged = true;
    this.#isGenerated = false;
  }

  cleanup(): void {
    this.#unsubscribe();
  }

  get #isUsed(): boolean {
    return this.controller.hasHook('generateGroup');
  }

  /** Not before somebody asks: most documents open without groups. */
  #generateIfNeeded(): void {
    if (!this.#isGenerated && this.#isUsed) this.generateAllGroups();
  }

  #setGroups(groups: ReadonlyMap<string, GroupRecord>): void {
    this.current = { groups };
    this.#isChanged = true;
  }

  #assertGroup(key: string): GroupRecord {
    const group = this.getGroup(key);
    if (!group) throw new Error(`Ostrand.GroupManager: the node ${key} has no group.`);
    return group;
  }

  #changeData(key: string, data: Data): this {
    const groups = new Map(this.current.groups);
    groups.set(key, { ...this.#assertGroup(key), data });
    this.#setGroups(groups);
    this.notifyNewGroups();
    return this;
  }

  #getIndex(key: string): number {
    return this.controller.value.document.getPath(key)?.at(-1) ?? 0;
  }

  #generateBelow(parent: Element): void {
    const groups = new Map(this.current.groups);
    const generate = (element: Element) => {
      for (const node of element.nodes) {
        if (!(node instanceof Element)) continue;
        this.#generateRecord(node, this.#isFolded(node), groups);
        generate(node);
      }
    };
    generate(parent);
    if (groups.size > 0 || this.current.groups.size > 0) this.#setGroups(groups);
    const assign = (element: Element) => {
      if (!element.nodes.some((node) => node instanceof Element)) return;
      this.#assignOwners(element, 0, element.nodes.length);
      for (const node of element.nodes) if (node instanceof Element) assign(node);
    };
    assign(parent);
  }

  /** A group that stays of the same type keeps its data. */
  #generateRecord(element: Element, isCollapsed: boolean, target?: Map<string, GroupRecord>): void {
    const { key } = element;
    const record = this.controller.run('generateGroup', element);
    const current = (target ?? this.current.groups).get(key);
    if (record ? current?.type === record.type : !current) return;
    const groups = target ?? new Map(this.current.groups);
    if (record) {
      const data = { ...record.data, [GROUP_COLLAPSED_KEY]: isCollapsed };
      groups.set(key, { ...record, data });
      this.#folds.set(key, this.#isFolded(element));
    } else groups.delete(key);
    if (!target) this.#setGroups(groups);
  }

  /**
   * Finds the innermost group of each sibling from `start` on. Behind `end`, where nothing changed,
   * it stops as soon as a sibling is still in the group that it was in.
   */
  #assignOwners(parent: Element, start: number, end: number): void {
    const { groups } = this.current;
    const changed = new Set<string>();
    const open = this.#getOpenGroups(parent.getChild(start - 1));
    for (let index = start; index < parent.children.length; index += 1) {
      const node = parent.getChild(index);
      if (!(node instanceof Element)) {
        open.length = 0;
        if (index >= end) return;
        continue;
      }
      while (open.length > 0 && !this.#isInGroup(node, groups.get(open.at(-1) ?? ''))) open.pop();
      const owner = open.at(-1);
      const isSame = owner === this.#owners.get(node.key);
      // Siblings behind a group that is the same can still be in a changed one around it.
      if (index >= end && isSame && !open.some((key) => changed.has(key))) return;
      if (!isSame) {
        this.#isChanged = true;
        if (owner === undefined) this.#owners.delete(node.key);
        else this.#owners.set(node.key, owner);
      }
      if (groups.has(node.key)) {
        open.push(node.key);
        // Its own group has changed, so the members of its members may have, too.
        if (!isSame || index < end) changed.add(node.key);
      }
    }
  }

  /** The owners whose groups are open behind the node, the innermost last. */
  #getOpenGroups(node: Node | undefined): string[] {
    if (!(node instanceof Element)) return [];
    const open: string[] = this.current.groups.has(node.key) ? [node.key] : [];
    for (
      let key = this.#owners.get(node.key);
      key !== undefined && !open.includes(key);
      key = this.#owners.get(key)
    ) {
      open.push(key);
    }
    return open.reverse();
  }

  #isInGroup(element: Element, group: GroupRecord | undefined): boolean {
    return Boolean(group) && this.controller.query('isElementInGroup', element, group) !== false;
  }

  #isFolded(element: Element): boolean {
    return Boolean(this.#userData.read(element, 'fold'));
  }

  /** Folding is stored with the users' data; an undo or another device may change it there. */
  #followFolds(uuid: string): void {
    if (!this.#isGenerated) return;
    const { document } = this.controller.value;
    for (const key of this.current.groups.keys()) {
      const element = document.getNode(key);
      if (!(element instanceof Element)) continue;
      if (uuid === '*' || element.data.uuid === uuid) this.#followFold(element);
    }
  }

  #followFold(element: Element): void {
    const { key } = element;
    const isFolded = this.#isFolded(element);
    if (!this.current.groups.has(key) || isFolded === this.#folds.get(key)) return;
    this.#folds.set(key, isFolded);
    this.mergeGroupData(key, { [GROUP_COLLAPSED_KEY]: isFolded });
  }
}
