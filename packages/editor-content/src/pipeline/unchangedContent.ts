import type {
  ContentModelBlockGroup,
  ContentModelParagraph,
  ContentModelTable,
  ElementProcessor,
  ModelToDomContext,
} from 'roosterjs-content-model-types';

type Owner = ContentModelParagraph | ContentModelBlockGroup | ContentModelTable;

/** What shows a paragraph, a table, or the text of a cell or list item. */
const elements = new WeakMap<Owner, Node>();

/** From what an element was last rendered. */
const descriptions = new WeakMap<Node, string>();

const isMarker = ({ segmentType }: { segmentType: string }) => segmentType === 'SelectionMarker';

const readText = ({ segments }: ContentModelParagraph) =>
  segments.map((segment) => (segment.segmentType === 'Text' ? segment.text : '')).join('');

/** Everything that the nodes of paragraphs follow from, if they hold only text and links. */
function describe(
  paragraphs: readonly ContentModelParagraph[],
  { implicitFormat, isDarkMode }: ModelToDomContext,
  shape: readonly number[] = [],
): string | undefined {
  const isDescribable = paragraphs.every(({ segments }) =>
    segments.every(
      ({ segmentType, isSelected }) =>
        !isSelected && (segmentType === 'Text' || segmentType === 'Br'),
    ),
  );
  const descriptions = paragraphs.map(({ cachedElement: _, ...paragraph }) => paragraph);
  return isDescribable
    ? JSON.stringify([descriptions, implicitFormat, isDarkMode, shape])
    : undefined;
}

function findUnchanged(
  owner: Owner,
  paragraphs: readonly ContentModelParagraph[],
  context: ModelToDomContext,
  shape?: readonly number[],
): Node | undefined {
  const element = elements.get(owner);
  const description = element && descriptions.get(element);
  // The core follows typed text in the model alone, without another rendering.
  return description &&
    element.textContent === paragraphs.map(readText).join('') &&
    description === describe(paragraphs, context, shape)
    ? element
    : undefined;
}

function remember(
  owner: Owner,
  paragraphs: readonly ContentModelParagraph[],
  element: Node,
  context: ModelToDomContext,
  shape?: readonly number[],
): void {
  const description = describe(paragraphs, context, shape);
  if (description) {
    elements.set(owner, element);
    descriptions.set(element, description);
  } else {
    descriptions.delete(element);
  }
}

/**
 * Normalising the body, as most edits do, makes the core forget the elements of all paragraphs with
 * a link or a bold word, and render them again. This finds the element of one that hasn't changed.
 */
export function findUnchangedElement(
  paragraph: ContentModelParagraph,
  context: ModelToDomContext,
): HTMLElement | undefined {
  const element = findUnchanged(paragraph, [paragraph], context);
  return element instanceof HTMLElement ? element : undefined;
}

export const rememberElement = (
  paragraph: ContentModelParagraph,
  element: HTMLElement,
  context: ModelToDomContext,
) => remember(paragraph, [paragraph], element, context);

/**
 * Reads an element, and keeps it for the paragraph that comes of it. Some commands, such as dropping text,
 * read the body without telling the core where its texts are. The core would look for the caret in the
 * paragraph of an earlier reading, and the next command find none.
 */
export const processParagraphElement: ElementProcessor<HTMLParagraphElement> = (
  group,
  element,
  context,
) => {
  const countBefore = group.blocks.length;
  context.defaultElementProcessors.p?.(group, element, context);
  if (!context.domIndexer) return;
  const [paragraph, next] = group.blocks.slice(countBefore);
  const isAlone = next?.blockType === 'Paragraph' && next.segments.length === 0;
  if (paragraph?.blockType === 'Paragraph' && !paragraph.isImplicit && isAlone) {
    elements.set(paragraph, element);
  }
};

/**
 * Renders the text of a cell or list item. The core would do so with every edit of the body, since
 * such text has no element of its own that it could keep.
 */
export function renderBareText(
  parent: Node,
  group: ContentModelBlockGroup,
  context: ModelToDomContext,
  render: () => void,
): void {
  const paragraphs = group.blocks.filter(
    (block) => block.blockType === 'Paragraph' && block.isImplicit,
  ) as ContentModelParagraph[];
  if (paragraphs.length === 0 || paragraphs.length < group.blocks.length) render();
  else if (findUnchanged(group, paragraphs, context) !== parent) {
    render();
    remember(group, paragraphs, parent, context);
  }
}

/** Undefined if the table holds anything else. */
function listParagraphs({ rows }: ContentModelTable): ContentModelParagraph[] | undefined {
  const paragraphs: ContentModelParagraph[] = [];
  for (const { cells } of rows) {
    for (const { blocks, isSelected } of cells) {
      if (isSelected) return undefined;
      for (const block of blocks) {
        if (block.blockType !== 'Paragraph') return undefined;
        paragraphs.push(block);
      }
    }
  }
  return paragraphs;
}

/** The core forgets the elements of what it changes in rows and cells. */
const hasAllCells = ({ rows, cachedElement }: ContentModelTable) =>
  rows.every(
    ({ cells, cachedElement: row }) =>
      row !== undefined &&
      row.parentNode?.parentNode === cachedElement &&
      cells.every(
        (cell) => cell.spanAbove || cell.spanLeft || cell.cachedElement?.parentNode === row,
      ),
  );

/**
 * Renders a table. The core would take all tables apart and put them together again with every edit of
 * the body, and the browser would lay them out once more.
 */
export function renderChangedTable(
  parent: Node,
  table: ContentModelTable,
  context: ModelToDomContext,
  render: () => void,
): void {
  const paragraphs = listParagraphs(table);
  const shape = table.rows.flatMap(({ cells }) => cells.map(({ blocks }) => blocks.length));
  const isUnchanged =
    paragraphs &&
    hasAllCells(table) &&
    table.cachedElement?.parentNode === parent &&
    findUnchanged(table, paragraphs, context, shape) === table.cachedElement;
  if (isUnchanged) return;
  render();
  if (paragraphs && table.cachedElement) {
    remember(table, paragraphs, table.cachedElement, context, shape);
  }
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
