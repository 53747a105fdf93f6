import { findTextChange } from 'corvane-utils';
import { textNodesBelow } from 'corvane-utils/dom';
import type { ContentModelBlockGroup, ModelToDomContext } from 'roosterjs-content-model-types';

/** The core keeps removed entities, and an undo brings the same elements back. */
const isReplaced = ({ isConnected, parentElement }: Text) =>
  !isConnected && !parentElement?.closest('._Entity');

/**
 * Renders blocks. If they are the whole body, the text nodes that the core would replace by new ones stay:
 * the browser has marked misspelt words on them, and would check new ones only near the caret.
 */
export function keepTextNodes(
  parent: Node,
  { blockGroupType }: ContentModelBlockGroup,
  context: ModelToDomContext,
  render: () => void,
): void {
  const { domIndexer, onNodeCreated, regularSelection } = context;
  // Only the live editor has an index.
  if (blockGroupType !== 'Document' || !domIndexer || !(parent instanceof HTMLElement)) {
    render();
    return;
  }
  const before = textNodesBelow(parent);
  const created: Text[] = [];
  context.onNodeCreated = (model, node) => {
    if (node instanceof Text) created.push(node);
    onNodeCreated?.(model, node);
  };
  render();
  const shown = created.filter(({ isConnected, data }) => isConnected && data);
  const texts = new Set(shown.map(({ data }) => data));
  const replaced = before.filter(isReplaced);
  const replacedByText = Map.groupBy(replaced, ({ data }) => data);
  const edited = replaced.filter(({ data }) => !texts.has(data));
  for (const text of shown) {
    const kept = replacedByText.get(text.data)?.shift() ?? edited.shift();
    if (!kept) continue;
    // The core notes on each text node where it is in the model.
    domIndexer.clearIndex(kept);
    Object.assign(kept, text);
    for (const place of Object.values(regularSelection)) {
      if (place.segment === text) place.segment = kept;
    }
    text.replaceWith(kept);
    if (kept.data === text.data) continue;
    const { start, endBefore, endAfter } = findTextChange(kept.data, text.data);
    // With the letters beside the change, as a word that has only got longer would stay marked.
    const from = Math.max(start - 1, 0);
    kept.replaceData(from, endBefore + 1 - from, text.data.slice(from, endAfter + 1));
  }
}
