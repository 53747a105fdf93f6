import type { ContentModelParagraph, ModelToDomContext } from 'roosterjs-content-model-types';

interface Rendering {
  element: HTMLElement;
  description: string;
}

const renderings = new WeakMap<ContentModelParagraph, Rendering>();

const isMarker = ({ segmentType }: { segmentType: string }) => segmentType === 'SelectionMarker';

/** Everything that the element of a paragraph follows from, for paragraphs of plain text and links. */
function describe(
  { cachedElement: _, ...paragraph }: ContentModelParagraph,
  { implicitFormat, isDarkMode }: ModelToDomContext,
): string | undefined {
  const isDescribable = paragraph.segments.every(
    ({ segmentType, isSelected }) =>
      !isSelected && (segmentType === 'Text' || segmentType === 'Br'),
  );
  return isDescribable ? JSON.stringify([paragraph, implicitFormat, isDarkMode]) : undefined;
}

const readText = ({ segments }: ContentModelParagraph) =>
  segments.map((segment) => (segment.segmentType === 'Text' ? segment.text : '')).join('');

/**
 * Normalising the body, as most edits do, makes the core forget the elements of all paragraphs with
 * a link or a bold word, and render them again. This finds the element of one that hasn't changed.
 */
export function findUnchangedElement(
  paragraph: ContentModelParagraph,
  context: ModelToDomContext,
): HTMLElement | undefined {
  const rendering = renderings.get(paragraph);
  // The core follows typed text in the model alone, without another rendering.
  return rendering?.element.textContent === readText(paragraph) &&
    rendering.description === describe(paragraph, context)
    ? rendering.element
    : undefined;
}

export function rememberElement(
  paragraph: ContentModelParagraph,
  element: HTMLElement,
  context: ModelToDomContext,
): void {
  const description = describe(paragraph, context);
  if (description) renderings.set(paragraph, { element, description });
}

/**
 * The core loses track of the text behind the caret when it renders a paragraph that begins with the
 * caret. The next key would then make it read the whole body again.
 */
export function indexTextBehindCaret(
  paragraph: ContentModelParagraph,
  element: HTMLElement,
  { domIndexer }: ModelToDomContext,
): void {
  if (!domIndexer || !paragraph.segments[0] || !isMarker(paragraph.segments[0])) return;
  const next = paragraph.segments.find((segment) => !isMarker(segment));
  const node = element.ownerDocument.createTreeWalker(element, NodeFilter.SHOW_TEXT).nextNode();
  if (next?.segmentType !== 'Text' || !(node instanceof Text)) return;
  if (node.length === next.text.length) domIndexer.onSegment(node, paragraph, [next]);
}
