import { type EngineController, toggleFold } from '../../engine/index.ts';
import { Block } from '../../model/index.ts';

/** The keys of the groups that a node is in. */
export function getAncestorGroups(
  controller: EngineController,
  key: string,
  selfIncluded = false,
): string[] {
  const { view, groupManager } = controller;
  const node = view.getNode(key);
  if (!node) return [];
  const ancestors = view.getAncestors(key);
  const candidates = selfIncluded && Block.isBlock(node) ? [node, ...ancestors] : ancestors;
  // Groups that are nodes of the view have the key of the node that they begin with.
  const nodes = candidates.filter((each) => each.key.indexOf('-group') > 0);
  const groups = groupManager
    ?.getNodeGroups(node)
    .filter((group) => selfIncluded || group.key !== key);
  return [...nodes, ...(groups ?? [])].map((group) => group.key);
}

/** Unfolds everything that hides a node. */
export function expandAncestorGroups(
  controller: EngineController,
  key: string,
  selfIncluded = false,
): EngineController {
  for (const groupKey of getAncestorGroups(controller, key, selfIncluded)) {
    const node = controller.view.getNode(groupKey);
    if (node && controller.userData?.get(node, 'fold')) {
      controller.run('onAction', toggleFold({ node, fold: false }));
    }
  }
  return controller;
}

/** Whether no folded group hides the node. */
export function checkNodeVisibleInGroup(controller: EngineController, key: string): boolean {
  for (const groupKey of getAncestorGroups(controller, key)) {
    const node = controller.view.getNode(groupKey);
    if (!node) return true;
    if (controller.userData?.get(node, 'fold')) return false;
  }
  return true;
}
