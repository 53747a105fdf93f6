import { Parser } from 'htmlparser2';
import { isPlainObject } from '../ImmutableRecord.ts';
import { type ASL, isDocumentTree, isElementTree } from './jsonML.ts';

/** Holds the tree from which copied HTML was written, so that a paste here loses nothing. */
export const DATA_CLIPBORAD_OSTRAND = 'data-clipboard-ostrand';

/** What is read of a parsed page. A page's own document is one. */
export interface ParsedElement {
  tagName: string;
  getAttribute(name: string): string | null;
}

export interface ParsedDocument {
  querySelector(selector: string): ParsedElement | null;
  body: { firstElementChild: ParsedElement | null };
}

/** Only the library's own HTML has the element first, or as a picture; others are stray copies. */
export function findClipboardCarrier(document: ParsedDocument): ParsedElement | null {
  const carrier = document.querySelector(`[${DATA_CLIPBORAD_OSTRAND}]`);
  const isOwn = carrier?.tagName === 'IMG' || carrier === document.body.firstElementChild;
  return isOwn ? carrier : null;
}

/** The tree that the HTML carries, if it is one. */
export function getJsonMLFromAttr(document: ParsedDocument): ASL | undefined {
  const json = findClipboardCarrier(document)?.getAttribute(DATA_CLIPBORAD_OSTRAND);
  if (!json) return undefined;
  try {
    const tree: unknown = JSON.parse(json, withoutScriptUrl);
    if (isDocumentTree(tree)) return tree;
    console.error('The clipboard attribute holds no document.');
  } catch (error) {
    console.error(error);
  }
  return undefined;
}

/** Long pastes have thousands of other values, most of them styles. */
const startsLikeScriptUrl =
  // biome-ignore lint/suspicious/noControlCharactersInRegex: browsers skip these in URLs.
  /^[\u0000-\u0020]*(?:d[\u0000-\u0020]*a|j[\u0000-\u0020]*a|l[\u0000-\u0020]*i|m[\u0000-\u0020]*o|v[\u0000-\u0020]*b)/i;

/** What a page shows of these is their text, which may begin like a URL: "Data: see below". */
const isTextName = (name: string) => /^(?:text|title|alt|label|placeholder|aria-.+)$/.test(name);

export function isScriptUrl(name: string, value: unknown): boolean {
  if (typeof value !== 'string' || !startsLikeScriptUrl.test(value)) return false;
  // biome-ignore lint/suspicious/noControlCharactersInRegex: browsers skip these in URLs.
  const url = value.slice(0, 200).replace(/[\u0000-\u0020]/g, '');
  const scriptUrl =
    /^(?:javascript|vbscript|livescript|mocha|data(?!:image\/(?:png|jpe?g|gif|webp|bmp)[;,])):/i;
  return scriptUrl.test(url) && !isTextName(name);
}

/**
 * For `JSON.parse`, which passes the parent as `this`. Any page can write copied data, and any link in
 * them would look like the user's own.
 */
export function withoutScriptUrl(this: unknown, name: string, value: unknown): unknown {
  if (!isScriptUrl(name, value)) return value;
  const isTextOfTree = isElementTree(this) && isPlainObject(this[1]);
  return isTextOfTree ? value : '';
}

const headTags = ['html', 'head', 'body', 'meta', 'title', 'base', 'link', 'style', 'script'];

/** Finds the two elements in question without a page. */
export function parseForCarrier(html: string): ParsedDocument {
  let first: ParsedElement | null = null;
  let carrier: ParsedElement | null = null;
  const parser = new Parser({
    onopentag(name, attributes) {
      const element: ParsedElement = {
        tagName: name === 'image' ? 'IMG' : name.toUpperCase(),
        getAttribute: (each) => attributes[each] ?? null,
      };
      if (!headTags.includes(name)) first ??= element;
      if (attributes[DATA_CLIPBORAD_OSTRAND] !== undefined) carrier ??= element;
    },
  });
  parser.end(html);
  return { querySelector: () => carrier, body: { firstElementChild: first } };
}
