/*
 * Lays a hint over the editor while the document has at most one child, that child holds nothing
 * but empty text, and no composition is running.
 */
import type { CSSProperties } from 'react';
import { type Document, Element, Text } from '../../model/index.ts';
import { useControllerStatic, useValuePart } from '../controllerContext.ts';

/**
 * Without pointer events, a click on the hint reaches the text beneath it.
 */
const style: CSSProperties = {
  position: 'absolute',
  inset: '0 0 auto',
  overflow: 'hidden',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
  opacity: 0.7,
  pointerEvents: 'none',
};

/** Says what to write, as long as nothing is written. */
export function Placeholder({ text }: { text: string }) {
  const controller = useControllerStatic();
  const isEmptyDocument = (document: Document) => {
    // Two empty paragraphs already count as something written.
    if (document.children.length > 1) return false;
    const first = document.getChild(0);
    if (!(first instanceof Element)) return true;
    // Mentions and pictures have no text either.
    return first.text === '' && Text.isTextList(first.nodes) && !controller.query('isVoid', first);
  };
  // Text being composed may not be in the document yet, so a composition hides the hint by itself.
  const isEmpty = useValuePart(
    ({ composing, document }) => composing === '' && isEmptyDocument(document),
  );
  if (text === '' || !isEmpty) return null;
  return (
    <div aria-hidden style={style}>
      {text}
    </div>
  );
}
