import {
  Element,
  moveAnchorToEndOfNode,
  moveFocusToEndOfNode,
  moveToStartOfDocument,
  Text,
} from '../model/index.ts';
import type { EngineController } from './Plugin.ts';

/** How many repairs a node may need, beside one for each child. */
const EXTRA_REPAIRS = 100;

/** Repairs a node until the plug-ins find it valid. */
export function normalizeNodeByKey(controller: EngineController, key: string): void {
  let node = controller.value.document.getNode(key);
  if (!node) return;
  if (!(node instanceof Element) && !(node instanceof Text)) {
    throw new Error('Unknown node, this is probably caused by multiple instances of Ostrand.');
  }
  const bound = EXTRA_REPAIRS + (node instanceof Element ? node.nodes.length : 1);
  for (let count = 1; node; count += 1) {
    const normalize = controller.run('normalizeNode', node);
    if (!normalize) return;
    controller.withCommand(normalize);
    node = controller.value.document.getNode(key);
    if (count > bound) {
      throw new Error(
        'A schema rule could not be normalized after sufficient iterations. This is usually due to a `rule.normalize` or `plugin.normalizeNode` function of a schema being incorrectly written, causing an infinite loop.',
      );
    }
  }
}

/** Moves a selection that its document no longer has to the start, and shortens one that is too long. */
export function normalizeSelection(controller: EngineController): void {
  const { document, selection } = controller.value;
  const { anchor, focus } = selection;
  const anchorNode = document.getNode(anchor.key);
  const focusNode = document.getNode(focus.key);
  if (!anchorNode || !focusNode) {
    controller.command(moveToStartOfDocument);
    return;
  }
  if (anchor.isTextPoint && anchor.offset > anchorNode.text.length) {
    controller.command(moveAnchorToEndOfNode, anchorNode);
  }
  if (focus.isTextPoint && focus.offset > focusNode.text.length) {
    controller.command(moveFocusToEndOfNode, focusNode);
  }
}
