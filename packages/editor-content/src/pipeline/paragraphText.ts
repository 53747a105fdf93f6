import { createBr, createSelectionMarker } from 'roosterjs-content-model-dom';
import type { ContentModelParagraph } from 'roosterjs-content-model-types';

/** A line that lost its spaces would have no height, and the next key would go to the line below. */
function keepLineOfCaret({ isImplicit, segments }: ContentModelParagraph): void {
  const last = segments.at(-1);
  if (isImplicit || !last) return;
  if (segments.every(({ segmentType }) => segmentType === 'SelectionMarker')) {
    segments.push(createBr(last.format));
  }
}

/**
 * The core makes ordinary spaces of non-breaking ones at the end of a run, where a browser then shows
 * only one of two.
 */
function keepSpacesBetweenRuns({ segments }: ContentModelParagraph): void {
  let previous: (typeof segments)[number] | undefined;
  for (const segment of segments) {
    if (segment.segmentType === 'SelectionMarker') continue;
    if (
      previous?.segmentType === 'Text' &&
      segment.segmentType === 'Text' &&
      previous.text.endsWith(' ') &&
      segment.text.startsWith(' ')
    ) {
      previous.text = `${previous.text.slice(0, -1)}\u00a0`;
    }
    previous = segment;
  }
}

/**
 * Text without an element of its own, as behind a rule, has no place from which the core could take the
 * start of a selection. The selection would begin with the block around, and the next key delete all
 * that is in between.
 */
function keepSelectionStart({ isImplicit, segments }: ContentModelParagraph): void {
  const [first] = segments;
  if (isImplicit && first?.isSelected && first.segmentType !== 'SelectionMarker') {
    segments.unshift(createSelectionMarker(first.format));
  }
}

/** Makes a paragraph show all that was typed into it. Runs right before it is rendered. */
export function keepTypedText(paragraph: ContentModelParagraph): void {
  keepLineOfCaret(paragraph);
  keepSpacesBetweenRuns(paragraph);
  keepSelectionStart(paragraph);
}
