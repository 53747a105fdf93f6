import { findTextChange } from 'corvane-utils';
import { textNodesBelow } from 'corvane-utils/dom';
import type { ContentModelBlockGroup, ModelToDomContext } from 'roosterjs-content-model-types';

/** The core keeps removed entities, and an undo brings the same elements back. */
const isInEntity = ({ parentElement }: Text) => Boolean(parentElement?.closest('._Entity'));

/** Lists the text nodes that rendering takes out of the body, and the new ones. */
function findReplacedTexts(body: Node, render: () => void) {
  const observer = new MutationObserver(() => undefined);
  observer.observe(body, { childList: true, subtree: true });
  render();
  const isNew = new Map<Node, boolean>();
  const note = (node: Node, value: boolean) => isNew.set(node, isNew.get(node) ?? value);
  for (const { removedNodes, addedNodes } of observer.takeRecords()) {
    for (const node of removedNodes) {
      for (const text of node instanceof Element ? textNodesBelow(node) : [node]) note(text, false);
    }
    // The core adds an element before its text.
    for (const node of addedNodes) note(node, true);
  }
  observer.disconnect();
  const texts = [...isNew.keys()].filter((node) => node instanceof Text);
  return {
    removed: texts.filter((text) => !isNew.get(text) && !body.contains(text) && !isInEntity(text)),
    added: texts.filter((text) => isNew.get(text) && body.contains(text) && text.data),
  };
}

/**
 * Renders blocks. If they are the whole body, the text nodes that the core would replace by new ones stay:
 * the browser has marked misspelt words on them, and would check new ones only near the caret.
 */
export function keepTextNodes(
  parent: Node,
  { blockGroupType }: ContentModelBlockGroup,
  { domIndexer, regularSelection }: ModelToDomContext,
  render: () => void,
): void {
  // Only the live editor has an index.
  if (blockGroupType !== 'Document' || !domIndexer) {
    render();
    return;
  }
  const { removed, added } = findReplacedTexts(parent, render);
  const unused = new Set(removed);
  const unusedByText = Map.groupBy(removed, ({ data }) => data);

  function putBack(kept: Text, text: Text): void {
    unused.delete(kept);
    // The core notes on each text node where it is in the model.
    domIndexer?.clearIndex(kept);
    Object.assign(kept, text);
    for (const place of Object.values(regularSelection)) {
      if (place.segment === text) place.segment = kept;
    }
    text.replaceWith(kept);
    const { start, endBefore, endAfter } = findTextChange(kept.data, text.data);
    if (kept.data !== text.data) {
      kept.replaceData(start, endBefore - start, text.data.slice(start, endAfter));
    }
  }

  const edited = added.filter((text) => {
    const same = unusedByText.get(text.data)?.shift();
    if (same) putBack(same, text);
    return !same;
  });
  for (const text of edited) {
    const [next] = unused;
    if (next) putBack(next, text);
  }
}
