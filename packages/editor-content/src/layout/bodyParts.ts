/*
 * Divides the blocks of a long document or container among section elements in the live editor and
 * renders each section's blocks with the default handler. Each block is mapped to its section, so
 * that the next render finds the same sections again and touches few of them. Sections are placed
 * first, then filled, and only then are leftover children removed. When the DOM is read, a section
 * is passed over and its children count as the group's own.
 */
import type {
  ContentModelBlock,
  ContentModelBlockGroup,
  ContentModelHandler,
  ElementProcessor,
  ModelToDomContext,
} from 'roosterjs-content-model-types';
import { renderBareText } from '../pipeline/unchangedContent.ts';

/**
 * Holds neighbouring blocks of a long body, so that the browser can leave out those that are out of
 * view with one look. It exists only in the live editor.
 */
const PART_ATTRIBUTE = 'data-body-part';
export const BODY_PART_SELECTOR = `section[${PART_ATTRIBUTE}]`;

/** How far a part covers the one above it, as the margins of their paragraphs would. */
export const BODY_PART_OVERLAP = '--body-part-overlap';

const blocksPerPart = 40;
/**
 * Below 120 blocks a group is rendered undivided.
 */
const leastBlocks = 3 * blocksPerPart;

/**
 * Keyed weakly by block object, so an entry lasts no longer than its block; a block replaced by a
 * new object has no known section.
 */
const partByBlock = new WeakMap<ContentModelBlock, HTMLElement>();

interface Part {
  element: HTMLElement;
  blocks: ContentModelBlock[];
  overlap: string;
}

export const isBodyPart = (node: Node | null | undefined): node is HTMLElement =>
  node instanceof HTMLElement && node.matches(BODY_PART_SELECTOR);

/** Whether an element is directly in the body, or in one of its parts. */
export const isTopLevel = (root: HTMLElement, { parentElement: parent }: Element) =>
  parent === root || (isBodyPart(parent) && parent.parentElement === root);

const isZero = (margin: string) => Number.parseFloat(margin) === 0;

/** Returns undefined for a margin that only the browser knows. */
function readMargin(
  block: ContentModelBlock | undefined,
  side: 'marginTop' | 'marginBottom',
): string | undefined {
  if (block?.blockType === 'Table') return '0';
  if (block?.blockType === 'Paragraph') {
    // The margins of a heading, for example, may come from the browser's defaults, which the model
    // does not hold.
    if (block.decorator && block.decorator.tagName !== 'p') return undefined;
    const margin = block.format[side] ?? '0';
    const fontSize = block.segmentFormat?.fontSize;
    // An em margin depends on the paragraph's font size, which the section does not share: 1em at
    // 12pt becomes calc(1 * 12pt).
    return fontSize && margin.endsWith('em') && !isZero(margin)
      ? `calc(${Number.parseFloat(margin)} * ${fontSize})`
      : margin;
  }
  if (block?.blockType !== 'BlockGroup' || block.blockGroupType !== 'FormatContainer') {
    return undefined;
  }
  const own = block.format[side] ?? '0';
  // With no margin of its own, a container shows that of its first or last block; an empty one
  // gives undefined.
  return isZero(own) ? readMargin(block.blocks.at(side === 'marginTop' ? 0 : -1), side) : own;
}

/** Returns undefined where no part can end, since the blocks are one list or their margins merge. */
function readOverlap(previous: ContentModelBlock, next: ContentModelBlock): string | undefined {
  const bottom = readMargin(previous, 'marginBottom');
  const top = readMargin(next, 'marginTop');
  // One zero margin settles the result even if the other is unknown. Otherwise both are needed:
  // merged margins of 16px and 10px take 16px, which is their sum less the smaller one.
  if ([bottom, top].some((margin) => margin !== undefined && isZero(margin))) return '0px';
  return bottom && top && `min(${bottom}, ${top})`;
}

function divide(blocks: readonly ContentModelBlock[], doc: Document): Part[] {
  const parts: Part[] = [];
  const used = new Set<HTMLElement>();
  for (const [index, block] of blocks.entries()) {
    const current = parts.at(-1);
    const previous = blocks[index - 1];
    const known = partByBlock.get(block);
    // True only where a block opens a section not yet used in this pass, so old borders are kept
    // and no section is used twice.
    const isKnownPart = known !== undefined && known.ownerDocument === doc && !used.has(known);
    // A part may grow to twice its size before it is divided, so that edits leave the others alone.
    const most = known && known === current?.element ? 2 * blocksPerPart : blocksPerPart;
    const isEnd = isKnownPart || (current && current.blocks.length >= most);
    // If no part can end here, the block joins the current part and the next block is tried, so a
    // part can exceed its limit. 120 new paragraphs with known margins give three parts of 40.
    const overlap = isEnd && previous ? readOverlap(previous, block) : undefined;
    if (!current || overlap !== undefined) {
      const element = isKnownPart ? known : doc.createElement('section');
      element.setAttribute(PART_ATTRIBUTE, '');
      used.add(element);
      parts.push({ element, blocks: [block], overlap: overlap ?? '0px' });
    } else {
      current.blocks.push(block);
    }
  }
  return parts;
}

function placeParts(parent: Node, parts: readonly Part[], { rewriteFromModel }: ModelToDomContext) {
  const elements = new Set<Node>(parts.map(({ element }) => element));
  for (const child of [...parent.childNodes]) {
    if (!isBodyPart(child) || elements.has(child)) continue;
    child.remove();
    rewriteFromModel.removedBlockElements.push(child);
  }
  let next = parent.firstChild;
  for (const { element } of parts) {
    // A section already in its place is not moved; the cursor just steps past it.
    if (element === next) {
      next = element.nextSibling;
      continue;
    }
    // Checked before the insertion, which would make the parent match.
    if (element.parentNode !== parent) rewriteFromModel.addedBlockElements.push(element);
    parent.insertBefore(element, next);
  }
}

const isDivisible = ({ blockGroupType, blocks }: ContentModelBlockGroup) =>
  (blockGroupType === 'Document' || blockGroupType === 'FormatContainer') &&
  blocks.length >= leastBlocks &&
  !blocks.some((block) => block.blockType === 'Paragraph' && block.isImplicit);

export const renderBlocks: ContentModelHandler<ContentModelBlockGroup> = (
  doc,
  parent,
  group,
  context,
) => {
  const render = context.defaultModelHandlers.blockGroupChildren;
  if (!context.allowCacheElement) {
    render(doc, parent, group, context);
    return;
  }
  if (group.blockGroupType === 'TableCell' || group.blockGroupType === 'ListItem') {
    renderBareText(parent, group, context, () => render(doc, parent, group, context));
    return;
  }
  if (!isDivisible(group)) {
    render(doc, parent, group, context);
    return;
  }
  const parts = divide(group.blocks, doc);
  placeParts(parent, parts, context);
  for (const { element, blocks, overlap } of parts) {
    element.style.setProperty(BODY_PART_OVERLAP, overlap);
    // The copy of the group holds only this part's blocks, but they are the same block objects, so
    // what is cached on them still applies.
    render(doc, element, { ...group, blocks }, context);
    for (const block of blocks) {
      partByBlock.set(block, element);
      // Names the real group as the entity's parent, since the copy given to render is not in the
      // model.
      if (block.blockType === 'Entity') context.domIndexer?.onBlockEntity(block, group);
    }
  }
  // Runs after rendering, because elements that stood directly in the parent may have been reused
  // and moved into a section; what remains is obsolete.
  for (const child of [...parent.childNodes]) {
    if (isBodyPart(child)) continue;
    child.remove();
    if (child instanceof HTMLElement) context.rewriteFromModel.removedBlockElements.push(child);
  }
};

export const processBodyPart: ElementProcessor<HTMLElement> = (group, element, context) => {
  // Any other section element in the content keeps its default processing.
  const process = isBodyPart(element)
    ? context.elementProcessors.child
    : context.defaultElementProcessors.section;
  process?.(group, element, context);
};
