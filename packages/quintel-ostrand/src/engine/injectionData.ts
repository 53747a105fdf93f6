/*
 * Keeps render data for nodes in the value's list of injections, one entry per node key. Both
 * exported functions build a new data object from the node's current one and pass it to a shared
 * step that swaps the entry.
 */
import { type Data, Injection, type Node } from '../model/index.ts';
import type { EngineController } from './Plugin.ts';

/** Adds to the data that the node is rendered with. */
export function setInjection(controller: EngineController, node: Node, data: Data): void {
  // Keys in `data` win over the ones already there.
  replaceInjection(controller, node, { ...getInjectionData(controller, node), ...data });
}

export function deleteInjection(
  controller: EngineController,
  node: Node,
  keys: readonly string[],
): void {
  const entries = Object.entries(getInjectionData(controller, node));
  const data = Object.fromEntries(entries.filter(([key]) => !keys.includes(key)));
  replaceInjection(controller, node, data);
}

const getInjectionData = ({ value }: EngineController, { key }: Node): Data =>
  value.injections.find((injection) => injection.key === key)?.data ?? {};

function replaceInjection(controller: EngineController, { key }: Node, data: Data): void {
  const others = controller.value.injections.filter((injection) => injection.key !== key);
  // Empty data leave no entry, so deleting a node's last key drops it from the list.
  const own = Object.keys(data).length > 0 ? [Injection.create({ key, data })] : [];
  controller.setInjections([...others, ...own]);
}
