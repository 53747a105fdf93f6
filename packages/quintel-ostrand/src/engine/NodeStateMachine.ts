import { type Node, Subject } from '../model/index.ts';

export type NodeState = Readonly<Record<string, unknown>>;

/** State that components and plug-ins keep for single nodes; it is not part of the document. */
export class NodeStateMachine {
  readonly #stores = new Map<string, Subject<NodeState>>();

  isNodeStoreInitialized({ key }: Node): boolean {
    return this.#stores.has(key);
  }

  initializeNodeStore(node: Node): void {
    this.getNodeStore(node);
  }

  getNodeStore({ key }: Pick<Node, 'key'>): Subject<NodeState> {
    const store = this.#stores.get(key) ?? new Subject<NodeState>({});
    this.#stores.set(key, store);
    return store;
  }

  clear(keys: Iterable<string>): void {
    for (const key of keys) this.#stores.delete(key);
  }
}
