import * as domUtils from '../../dom/domUtils.ts';
import { getComputedStyleOf } from '../../dom/styles.ts';
import * as domHelper from '../dom/domHelper.ts';
import { type CssMap, convertFontWeight, formatCSSText, parseCSSText } from '../dom/styleText.ts';
import type { Editor } from '../types.ts';
import { dtd } from './dtd.ts';

const REMOVE_TAG = new Set(['link', 'embed']);
const EMPTY_INLINE_TAG = new Set('span strong em i u s b div p'.split(' '));

/** How text itself looks. */
const INLINE_CSS_NAME = new Set([
  'color',
  'font',
  'font-family',
  'font-size',
  'font-style',
  'font-variant',
  'font-weight',
  'text-decoration',
  'text-transform',
]);

/** What an element passes on to its descendants. */
export const inheritCssNames: ReadonlySet<string> = new Set([
  'visibility',
  'cursor',
  'line-height',
  ...INLINE_CSS_NAME,
  'direction',
  'text-indent',
  'text-align',
  'list-style',
  'list-style-type',
  'list-style-position',
  'list-style-image',
  'border-collapse',
]);

/** Images with such a URL exist on this computer only. */
export const forbiddenProtocols = ['file:///', 'qorres:///', 'pic:', 'blob:'];

const copyStyleNames = ['font-family', 'font-size', 'font-weight', 'line-height'];
const styleProcessor: Partial<Record<string, (value: string) => string>> = {
  'font-weight': convertFontWeight,
};

type ConfigRecord = Record<string, unknown>;

/** Copies the sources' fields into the target. With `true` first, records and arrays are merged. */
export function deepExtend(...args: unknown[]): unknown {
  const isDeep = typeof args[0] === 'boolean' ? (args.shift() as boolean) : false;
  const [first, ...sources] = args;
  const target = (isRecordLike(first) ? first : {}) as ConfigRecord;
  for (const source of sources) {
    if (source === null || source === undefined) continue;
    for (const name in source as ConfigRecord) {
      const value = (source as ConfigRecord)[name];
      // Such a name would change every object of the page.
      if (value === target || value === undefined || name === '__proto__') continue;
      const current = target[name];
      if (isDeep && Array.isArray(value)) {
        target[name] = deepExtend(true, Array.isArray(current) ? current : [], value);
      } else if (isDeep && isPlainRecord(value)) {
        target[name] = deepExtend(true, isPlainRecord(current) ? current : {}, value);
      } else {
        target[name] = value;
      }
    }
  }
  return target;
}

const isRecordLike = (value: unknown) =>
  (typeof value === 'object' && value !== null) || typeof value === 'function';

function isPlainRecord(value: unknown): value is ConfigRecord {
  if (typeof value !== 'object' || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

/** Whether a reader sees nothing of the element. */
export function isRemovableNode(node: Node): boolean {
  if (!domUtils.isElement(node)) return false;
  const tagName = node.tagName.toLowerCase();
  const isUnseen =
    REMOVE_TAG.has(tagName) ||
    (EMPTY_INLINE_TAG.has(tagName) && !node.firstChild) ||
    // Reading each style takes a while, and few elements set the position.
    (/position/i.test(node.getAttribute('style') ?? '') && node.style.position === 'fixed');
  return isUnseen && ['', 'none'].includes(getComputedStyleOf(node).backgroundImage);
}

const sizeAndAlign = [
  ['width', 'width'],
  ['height', 'height'],
  ['align', 'text-align'],
  ['valign', 'vertical-align'],
] as const;

/** Cells and rows carry sizes and alignment as attributes, other elements as styles. */
export function transSizeAndAlign(node: Node): void {
  if (!domUtils.isElement(node)) return;
  const isCellOrRow = /^(?:TD|TH|TR)$/.test(node.tagName);
  for (const [attribute, property] of sizeAndAlign) {
    const style = node.style.getPropertyValue(property);
    if (isCellOrRow) {
      if (!style) continue;
      node.style.removeProperty(property);
      node.setAttribute(attribute, domUtils.transUnitToPx(style).replace('px', ''));
    } else if (node.tagName !== 'TABLE' || attribute === property) {
      const value = node.getAttribute(attribute);
      node.removeAttribute(attribute);
      if (!style && value) {
        domUtils.setStyle(node, property, /^\d+$/.test(value) ? Number(value) : value);
      }
    }
  }
}

export function processCssMap(map: CssMap | null | undefined): CssMap {
  return Object.fromEntries(
    Object.entries(map ?? {}).map(([name, value]) => [
      name,
      styleProcessor[name]?.(value) ?? value,
    ]),
  );
}

/** Whether the element is or holds an image that only this computer can load. */
export function hasLocalImage(element: Element): boolean {
  if (/^(?:img|v:imagedata)$/i.test(element.tagName)) {
    const src = element.getAttribute('src')?.toLowerCase() ?? '';
    return forbiddenProtocols.some((protocol) => src.startsWith(protocol));
  }
  return [...element.children].some(hasLocalImage);
}

/** Takes the look of the text out of an element's style. */
export function fetchInlineCssMap(element: HTMLElement): CssMap {
  const entries = Object.entries(parseCSSText(element));
  const isInline = ([name]: [string, string]) => INLINE_CSS_NAME.has(name);
  element.style.cssText = formatCSSText(
    Object.fromEntries(entries.filter((entry) => !isInline(entry))),
  );
  if (!element.getAttribute('style')) element.removeAttribute('style');
  return Object.fromEntries(entries.filter(isInline));
}

export function fetchInlineCssText(element: HTMLElement): string {
  return formatCSSText(fetchInlineCssMap(element));
}

/** Moves the look of the text from an element onto its children. */
export function pushInlineCssDown(element: HTMLElement): void {
  if (element.tagName === 'SPAN') return;
  const styleText = fetchInlineCssText(element);
  if (!styleText) return;
  for (const child of [...element.childNodes]) {
    if (domHelper.isBookmarkNode(child)) continue;
    if (domHelper.isText(child)) {
      wrapInSpan(child, styleText);
    } else if (domUtils.isElement(child)) {
      const { tagName } = child;
      const isEmpty = dtd.$removeEmpty[tagName] && domHelper.isEmptyNode(child, true);
      if (isEmpty) child.remove();
      else if (tagName !== 'SPAN' && dtd.span?.[tagName]) wrapInSpan(child, styleText);
      else child.style.cssText = `${styleText};${child.style.cssText}`;
    }
  }
}

function wrapInSpan(node: ChildNode, styleText: string): void {
  const span = (node.ownerDocument ?? document).createElement('span');
  span.style.cssText = styleText;
  domUtils.wrap(node, span);
}

const droppedCssNames = new Set([
  'cursor',
  'orphans',
  'motion-rotation',
  'widows',
  'transform',
  'transform-origin',
]);
const boxSizeNames = new Set(['min-height', 'max-height', 'min-width', 'max-width', 'height']);
const backgroundNames = ['background-image', 'background', 'background-color'];
const minLineHeight = 1.6;

/** Drops what makes no sense in a mail: animations, fixed heights, lines that are too close. */
export function filterCssMap(map: CssMap): CssMap {
  const keepsBoxSize =
    map.display === 'inline-block' || backgroundNames.some((name) => map[name]?.trim());
  for (const [name, value] of Object.entries(map)) {
    const isDropped =
      droppedCssNames.has(name) ||
      (boxSizeNames.has(name) && !keepsBoxSize) ||
      (name === 'margin-left' && value.trim().startsWith('-')) ||
      (name === 'line-height' && isNarrowLineHeight(value));
    if (isDropped) delete map[name];
  }
  return Object.fromEntries(Object.entries(map).filter(([name]) => !name.startsWith('animation')));
}

function isNarrowLineHeight(value: string): boolean {
  if (value.includes('%')) return Number.parseFloat(value) / 100 < minLineHeight;
  return value.trim() !== '' && Number(value) < minLineHeight;
}

/** Lets the descendants inherit again what the style sets. */
export function clearInheritStyle(element: Element, style: HTMLElement | string): void {
  const names = Object.keys(parseCSSText(style)).filter((name) => inheritCssNames.has(name));
  if (names.length === 0) return;
  for (const descendant of element.querySelectorAll<HTMLElement>('[style]')) {
    if (domHelper.isBookmarkNode(descendant)) continue;
    for (const name of names) descendant.style.removeProperty(name);
  }
}

/** Gives the caret a place in an empty block. */
export function fillEmptyBlock(element: Node, editor: Pick<Editor, 'getEmptyBlock'>): void {
  if (!domUtils.isElement(element) || !domHelper.isBlockElm(element)) return;
  if (!element.firstChild) {
    const block = editor.getEmptyBlock();
    const mayHoldBlock = element.tagName !== 'DIV' && dtd[element.tagName]?.[block.tagName];
    // A paragraph with a block inside would fall apart when the mail is read again.
    element.append(...(mayHoldBlock ? [block] : block.childNodes));
    return;
  }
  if (element.querySelector('br') || getTextWithoutFillchar(element) !== '') return;
  if (element.querySelector(domHelper.contentSelector)) return;
  const { lastChild } = element;
  const lineBreak = element.ownerDocument.createElement('br');
  if (!lastChild || domHelper.isText(lastChild)) element.append(lineBreak);
  else if (domUtils.isElement(lastChild)) {
    (domHelper.isBlockElm(lastChild) ? lastChild : element).append(lineBreak);
  }
}

/** Puts the content of a list's items into blocks, so that the caret can enter each of them. */
export function fillListBlock(element: Node, editor?: Editor | null): void {
  if (!domUtils.isElement(element) || !/^(?:LI|OL|UL)$/.test(element.tagName)) return;
  const list = element.closest<HTMLElement>('ol, ul');
  if (!list) return;
  const range = editor?.selection.getRange();
  const bookmark = range?.createBookmark();
  for (const item of list.querySelectorAll('li')) {
    if (item.firstChild && !domHelper.isBlockElm(item.firstChild)) wrapItemContent(item, list);
    fillEmptyBlock(item, editor ?? { getEmptyBlock: () => createEmptyBlock(item) });
  }
  if (bookmark) range?.moveToBookmark(bookmark).select(true);
}

function wrapItemContent(item: HTMLElement, list: HTMLElement): void {
  const block = createBlock(item);
  for (const name of copyStyleNames) {
    const value = item.style.getPropertyValue(name) || list.style.getPropertyValue(name);
    if (value) block.style.setProperty(name, value);
  }
  block.append(...item.childNodes);
  item.append(block);
}

function createBlock({ ownerDocument }: Node): HTMLElement {
  const block = (ownerDocument ?? document).createElement('div');
  block.style.cssText = domHelper.blockDefaultStyle;
  return block;
}

function createEmptyBlock(item: Node): HTMLElement {
  const block = createBlock(item);
  block.innerHTML = domHelper.fillHtml;
  return block;
}

export function getTextWithoutFillchar(element: Node): string {
  return domHelper.withoutFillChar(domUtils.getText(element));
}
