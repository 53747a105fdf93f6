/*
 * Edits the HTML body and the location of an event so that they match its online meeting and
 * signature. Each function parses the body into a detached document, changes it and serializes it,
 * and gives back the input string where it finds nothing to change. An attribute marks the
 * meeting's block; `toEditorHtml` and `fromEditorHtml` carry that mark through the editor as a
 * class.
 */
import { type BodyText, bodySpecialClassNames } from 'corvane-core-sdk';
import { fragmentProfile, sanitizeHtml } from 'corvane-html-sanitizer';
import { convertPlainTextToHtml } from 'corvane-utils';

const blockAttribute = 'data-corvane-online-meeting';
const quoted = `blockquote, .${bodySpecialClassNames.quote}`;

/** The rich-text editor drops a block's attributes, but can be told to keep its class. */
export const invitationBlockClassName = 'corvane-online-meeting';

export interface EventTexts {
  body: string;
  location: string;
}

const parse = (html: string) => new DOMParser().parseFromString(html, 'text/html');
/**
 * The parser moves a leading `<style>` into the head, so the body alone would lose it.
 */
const serialize = ({ head, body }: Document) => head.innerHTML + body.innerHTML;
const findBlocks = (document: Document) => [...document.querySelectorAll(`[${blockAttribute}]`)];

function markAsBlock(element: Element): void {
  element.setAttribute(blockAttribute, 'true');
  element.setAttribute('_keep', '1');
}

/**
 * Compares whole words, so a longer link that begins with a listed one stays. A removal also joins
 * the rest with single spaces; without one, the user's spacing is kept.
 */
function withoutLinks(location: string, links: readonly (string | null | undefined)[]): string {
  const items = location.split(/\s+/);
  const kept = items.filter((item) => !links.includes(item));
  return kept.length === items.length ? location : kept.join(' ').trim();
}

/**
 * Skips signatures inside quoted mail and inside a meeting's block, since those aren't the event's
 * own.
 */
function findCurrentSignature(document: Document): Element | undefined {
  return [...document.querySelectorAll(`.${bodySpecialClassNames.signature}`)].find(
    (each) => !each.parentElement?.closest(quoted) && !each.closest(`[${blockAttribute}]`),
  );
}

/** What a reader sees, however the editor has written it. */
function readContent(element: Element): string {
  const copy = element.cloneNode(true) as Element;
  for (const hidden of copy.querySelectorAll('style, script, title')) hidden.remove();
  // Ignores all white space and counts the images: "Clara B" with one logo gives "ClaraB 1".
  return `${copy.textContent.replace(/[\s\u200b]+/g, '')} ${copy.querySelectorAll('img').length}`;
}

/**
 * For an event that nobody else receives. What the user has written into the signature stays, with
 * the signature: a click below the text puts the caret there.
 */
export function removeSignature(body: string, original: BodyText | undefined): string {
  const document = parse(body);
  const signature = findCurrentSignature(document);
  if (!signature || !original) return body;
  const { content, html } = original;
  const untouched = parse(html ? content : convertPlainTextToHtml(content)).body;
  if (readContent(signature) !== readContent(untouched)) return body;
  signature.remove();
  return serialize(document);
}

/**
 * Puts a new meeting's block before the signature and its link into the location. A meeting without
 * `bodyHtml` was only looked up: it tidies the block that the body has.
 */
export function buildOnlineMeetingContent({
  body,
  location,
  meeting,
}: EventTexts & { meeting?: { bodyHtml?: string; joinUrl?: string } }): EventTexts {
  if (!meeting) return { body, location };
  const { bodyHtml, joinUrl } = meeting;
  const document = parse(body);
  const surplus = findBlocks(document);
  // A new meeting gets a fresh block and all old ones are surplus. Otherwise `pop` takes the last
  // block out of `surplus`, so the loop below spares it.
  const block = bodyHtml ? document.createElement('div') : surplus.pop();
  if (!block) return { body, location };
  for (const each of surplus) each.remove();

  const signature = findCurrentSignature(document);
  // A fresh block has no sibling yet, so it counts as misplaced whenever there is a signature, and
  // is moved up from the end of the body.
  const isMisplaced = signature && block.nextElementSibling !== signature;
  if (bodyHtml) {
    markAsBlock(block);
    block.innerHTML = sanitizeHtml(bodyHtml, fragmentProfile);
    document.body.append(block);
  }
  if (isMisplaced) signature.before(block);
  return {
    body: bodyHtml || isMisplaced || surplus.length > 0 ? serialize(document) : body,
    location:
      bodyHtml && joinUrl ? `${withoutLinks(location, [joinUrl])} ${joinUrl}`.trim() : location,
  };
}

export function removeOnlineMeetingContent({
  body,
  location,
  joinUrl,
}: EventTexts & { joinUrl?: string }): EventTexts {
  const document = parse(body);
  const blocks = findBlocks(document);
  // Must run before the blocks are removed, as a quote may enclose the block itself.
  // `getAttribute` gives the link as written, while `href` would normalize it and miss the same
  // text in the location.
  const links = blocks
    .flatMap((block) => [...block.querySelectorAll('a[href]')])
    .filter((link) => !link.closest(quoted))
    .map((link) => link.getAttribute('href') ?? '')
    .filter((href) => /^https?:/i.test(href));
  for (const block of blocks) block.remove();
  return {
    body: blocks.length > 0 ? serialize(document) : body,
    location: withoutLinks(location, [joinUrl, ...links]),
  };
}

export function toEditorHtml(body: string): string {
  if (!body.includes(blockAttribute)) return body;
  const document = parse(body);
  for (const block of findBlocks(document)) block.classList.add(invitationBlockClassName);
  return serialize(document);
}

export function fromEditorHtml(html: string): string {
  if (!html.includes(invitationBlockClassName)) return html;
  const document = parse(html);
  for (const block of document.querySelectorAll(`.${invitationBlockClassName}`)) markAsBlock(block);
  return serialize(document);
}
