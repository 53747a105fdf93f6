import { findTextChange } from 'corvane-utils';
import { textNodesBelow } from 'corvane-utils/dom';
import type { ContentModelBlockGroup, ModelToDomContext } from 'roosterjs-content-model-types';

/** The core keeps removed entities, and an undo brings the same elements back. */
const isInEntity = ({ parentElement }: Text) => Boolean(parentElement?.closest('._Entity'));

/** Lists the texts that only the first set has, and that the core renders anew each time. */
const findOthers = (texts: Set<Text>, others: Set<Text>) =>
  [...texts.difference(others)].filter((text) => text.data && !isInEntity(text));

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
  if (blockGroupType !== 'Document' || !domIndexer || !(parent instanceof HTMLElement)) {
    render();
    return;
  }
  const before = new Set(textNodesBelow(parent));
  render();
  const after = new Set(textNodesBelow(parent));
  const unused = new Set(findOthers(before, after));
  const unusedByText = Map.groupBy(unused, ({ data }) => data);

  function putBack(kept: Text, text: Text): void {
    unused.delete(kept);
    // The core notes on each text node where it is in the model.
    domIndexer?.clearIndex(kept);
    Object.assign(kept, text);
    for (const place of Object.values(regularSelection)) {
      if (place.segment === text) place.segment = kept;
    }
    text.replaceWith(kept);
    if (kept.data === text.data) return;
    const { start, endBefore, endAfter } = findTextChange(kept.data, text.data);
    // With the letters beside the change, as a word that has only got longer would stay marked.
    const from = Math.max(start - 1, 0);
    kept.replaceData(from, endBefore + 1 - from, text.data.slice(from, endAfter + 1));
  }

  const edited = findOthers(after, before).filter((text) => {
    const same = unusedByText.get(text.data)?.shift();
    if (same) putBack(same, text);
    return !same;
  });
  for (const text of edited) {
    const [next] = unused;
    if (next) putBack(next, text);
  }
}
