/*
 * Carries a link shown as a block through the content model as one paragraph and back. Reading
 * keeps the link's box styles on the paragraph as mailAnchorStyle and puts the link itself on each
 * run; rendering finds that style and merges the runs' anchors into one again. In the live editor
 * the merged anchor stays inside a paragraph element without a box of its own, which is read back
 * without adding a second paragraph.
 */
import {
  addBlock,
  createParagraph,
  isBlockElement,
  parseFormat,
} from 'roosterjs-content-model-dom';
import type {
  ContentModelBlockHandler,
  ContentModelHyperLinkFormat,
  ContentModelParagraph,
  ElementProcessor,
} from 'roosterjs-content-model-types';
import { readStyles, writeStyles } from '../pipeline/inlineStyles.ts';
import { asMailFormat } from '../pipeline/mailFormat.ts';
import { keepTypedText } from '../pipeline/paragraphText.ts';
import {
  findUnchangedElement,
  indexTextBehindCaret,
  rememberElement,
} from '../pipeline/unchangedContent.ts';
import { boxProperties, isBlockLink } from './layoutBoxes.ts';

const anchorProperties = [
  ...boxProperties,
  ...['top', 'right', 'bottom', 'left'].flatMap((side) => [
    `margin-${side}`,
    `padding-${side}`,
    `border-${side}`,
  ]),
  ...['border-radius', 'background-color', 'background-image', 'box-shadow'],
];

/** Reads a link shown as a block into one paragraph, where the core would box every run. */
export const processLayoutAnchor: ElementProcessor<HTMLAnchorElement> = (
  group,
  element,
  context,
) => {
  // One paragraph can hold only inline content, so a link around a table or another block goes to
  // the default processor; pictures are allowed.
  const holdsBlocks = () =>
    [...element.querySelectorAll<HTMLElement>('*')].some(
      (child) => child.tagName === 'TABLE' || (child.tagName !== 'IMG' && isBlockElement(child)),
    );
  if (!isBlockLink(element) || !element.getAttribute('href') || holdsBlocks()) {
    context.defaultElementProcessors.a?.(group, element, context);
    return;
  }

  const paragraph = createParagraph(false, context.blockFormat);
  asMailFormat(paragraph.format).mailAnchorStyle = readStyles(element, anchorProperties);
  // Added before the children are read, so that their runs land in this paragraph.
  addBlock(group, paragraph);

  // Starts as underlined, as browsers show links, until the link's own format says otherwise.
  const parsed: ContentModelHyperLinkFormat = { underline: true };
  parseFormat(element, context.formatParsers.link, parsed, context);
  const { href, target, relationship, anchorTitle, textColor, underline } = parsed;
  const { link, segmentFormat } = context;
  context.link = { format: { href, target, relationship, anchorTitle, textColor }, dataset: {} };
  // A copy, so that the link's text format does not leak into the caller's; the finally block puts
  // the old objects back even after an error, or later siblings would become links too.
  context.segmentFormat = { ...segmentFormat };
  try {
    parseFormat(element, context.formatParsers.segmentOnBlock, context.segmentFormat, context);
    context.elementProcessors.child(group, element, context);
  } finally {
    Object.assign(context, { link, segmentFormat });
  }

  // Rendering moves the underline from the link to its runs; this moves it back.
  for (const segment of paragraph.segments) {
    if (!segment.link) continue;
    // An underline on either the link or the run counts: a link without one around an underlined
    // run gives true.
    segment.link.format.underline = Boolean(underline || segment.format.underline);
    delete segment.format.underline;
  }
  // An empty implicit paragraph closes the link's own, so that text after the link does not join
  // it.
  addBlock(group, createParagraph(true, context.blockFormat));
};

/** The wrapper that the live editor keeps around a block link. */
export const isTransparentParagraph = (element: HTMLElement) =>
  element.style.display === 'contents';

export const processTransparentParagraph: ElementProcessor<HTMLElement> = (
  group,
  element,
  context,
) => {
  // Only the block format is taken from the wrapper, on a copy, so that the link inside makes the
  // paragraph with it.
  const { blockFormat } = context;
  context.blockFormat = { ...blockFormat };
  try {
    parseFormat(element, context.formatParsers.block, context.blockFormat, context);
    context.elementProcessors.child(group, element, context);
  } finally {
    context.blockFormat = blockFormat;
  }
};

function linksOnlyTo(paragraph: ContentModelParagraph, anchor: HTMLAnchorElement): boolean {
  // Compares the href attribute as written, since the property would give a resolved address. A
  // missing target, rel or title equals the empty string that the DOM reports. Selection markers
  // do not count.
  return paragraph.segments.every(
    ({ segmentType, link }) =>
      segmentType === 'SelectionMarker' ||
      (link !== undefined &&
        link.format.href === anchor.getAttribute('href') &&
        (link.format.target ?? '') === anchor.target &&
        (link.format.relationship ?? '') === anchor.rel &&
        (link.format.anchorTitle ?? '') === anchor.title),
  );
}

/** Renders a paragraph; one made from a block link gets its runs merged into one link again. */
export const renderLayoutParagraph: ContentModelBlockHandler<ContentModelParagraph> = (
  doc,
  parent,
  paragraph,
  context,
  refNode,
) => {
  if (context.allowCacheElement) {
    paragraph.cachedElement ??= findUnchangedElement(paragraph, context);
  }
  // Noted before the default handler runs, because that may set a new cached element; the
  // comparisons below tell a reused element, already merged, from a fresh one.
  const cached = context.allowCacheElement ? paragraph.cachedElement : undefined;
  keepTypedText(paragraph);
  const nextNode = context.defaultModelHandlers.paragraph(doc, parent, paragraph, context, refNode);
  // The handler returns the node that follows the paragraph, or null at the end of the parent.
  const element = nextNode ? nextNode.previousSibling : parent.lastChild;
  if (context.allowCacheElement && paragraph.cachedElement && paragraph.cachedElement !== cached) {
    rememberElement(paragraph, paragraph.cachedElement, context);
    indexTextBehindCaret(paragraph, paragraph.cachedElement, context);
  }
  const { mailAnchorStyle } = asMailFormat(paragraph.format);
  if (!mailAnchorStyle || element === cached || !(element instanceof HTMLElement)) return nextNode;

  const links = [...element.querySelectorAll('a')];
  const [anchor] = links;
  if (!anchor || !linksOnlyTo(paragraph, anchor)) {
    // After an edit that leaves unlinked text or a second address, the runs cannot share one
    // anchor, so the paragraph element takes the box styles itself.
    writeStyles(element, mailAnchorStyle);
    return nextNode;
  }

  element.style.display = 'contents';
  for (const link of links) {
    const run = doc.createElement('span');
    run.style.color = link.style.color;
    // The span needs the underline spelled out, since it has no default one and the shared anchor
    // gets none.
    run.style.textDecoration = link.style.textDecoration || 'underline';
    run.append(...link.childNodes);
    link.replaceWith(run);
  }
  // The first anchor was emptied and detached in the loop, so it can now wrap all the spans and
  // still has its attributes.
  anchor.append(...element.childNodes);
  element.append(anchor);
  anchor.style.cssText = `${mailAnchorStyle} text-decoration: none`;
  // The live editor needs the paragraph element for its selection and DOM index.
  if (!context.allowCacheElement) element.replaceWith(anchor);
  return nextNode;
};
