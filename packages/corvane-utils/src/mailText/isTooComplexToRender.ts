import { hasFrozenPage } from './frozenBodies.ts';
import { nestsColumns } from './nestsColumns.ts';
import { readHtmlTags } from './readHtmlTags.ts';
import { hasNestedStyles } from './withoutNestedStyles.ts';

const maxDepth = 3000;
const maxElements = 150_000;
const maxReopenedElements = 500_000;
const maxTagLength = 20_000;
/** Wrapping a word takes quadratic time and memory. This allows one of 10,000 letters, or 100 of 1,000. */
const maxWrappingWork = 1e8;
/** Without encoded characters, as a newsletter's padding consists of hundreds of them. */
const longWord = /[^\s&]{200,}/g;
/** How far an end tag looks for its element past others that were left open. */
const endTagReach = 8;

const tagSet = (names: string) => new Set(names.split(' '));
const voidTags = tagSet('area base br col embed hr img input link meta param source track wbr');
/** The parser closes these by itself, so they don't pile up. */
const selfClosingTags = tagSet('html head body p li dd dt option tr tbody thead tfoot colgroup');
/** When left open, these are created again in every following block. */
const formattingTags = tagSet('a b big code em font i nobr s small strike strong tt u');
const blockTags = tagSet('p li dd dt div');
const closingBlockTags = tagSet('div blockquote center ul ol dl section article pre');
const scopeTags = tagSet('table object marquee applet template svg math select');
const itemTags = tagSet('li dd dt');

let latest: { html: string; isTooComplex: boolean } | undefined;

/**
 * Estimates in linear time whether parsing and laying out the HTML would freeze the page. The
 * browser's parser takes quadratic time on deep nesting, so this must run before any parsing.
 */
export function isTooComplexToRender(html: string): boolean {
  // Whoever parses a body checks it first, so one mail is checked several times in a row.
  if (latest?.html !== html) latest = { html, isTooComplex: hasFrozenPage(html) || estimate(html) };
  return latest.isTooComplex;
}

function estimate(html: string): boolean {
  const open: string[] = [];
  let elements = 0;
  let reopened = 0;
  let openFormatting = 0;
  const tableDepths: number[] = [];
  let lastItem = 'li';
  let itemChanges = 0;
  let wrappingWork = 0;

  function closeDownTo(depth: number) {
    for (const name of open.splice(depth)) if (formattingTags.has(name)) openFormatting--;
  }

  function close(name: string) {
    for (let index = open.length - 1; index >= Math.max(0, open.length - endTagReach); index--) {
      const current = open[index] ?? '';
      if (current === name) {
        open.splice(index, 1);
        if (formattingTags.has(name)) openFormatting--;
        return;
      }
      const passes = formattingTags.has(name) || closingBlockTags.has(name);
      if (scopeTags.has(current) || !(passes || formattingTags.has(current))) return;
    }
  }

  // The last text stands before a tag, too.
  for (const tag of readHtmlTags(`${html}<br>`)) {
    const { precedingText, name, isEndTag, attributes, isForeign } = tag;
    if (precedingText.length > 200) {
      for (const [word] of precedingText.matchAll(longWord)) wrappingWork += word.length ** 2;
      if (wrappingWork > maxWrappingWork) return true;
    }
    if (hasNestedStyles(tag)) return true;
    if (!isEndTag && itemTags.has(name)) {
      // An item closes only those of its own kind of list, so alternating kinds nest.
      if ((name === 'li') !== (lastItem === 'li') && ++itemChanges > maxDepth) return true;
      lastItem = name;
    }
    const tableDepth = tableDepths.at(-1);
    if (!isEndTag && ++elements > maxElements) return true;
    if (attributes.length > maxTagLength && hasTooManyAttributes(attributes)) return true;
    if (!isEndTag && blockTags.has(name)) reopened += openFormatting;

    if (!isEndTag && isForeign && name !== 'table' && !formattingTags.has(name)) {
      // In SVG and MathML no element closes by itself.
      open.push(name);
    } else if (name === 'td' || name === 'th') {
      if (tableDepth !== undefined) closeDownTo(tableDepth + 1);
    } else if (isEndTag && name === 'table') {
      closeDownTo(tableDepths.pop() ?? open.length);
    } else if (isEndTag) {
      close(name);
    } else if (!voidTags.has(name) && !selfClosingTags.has(name)) {
      if (name === 'table') tableDepths.push(open.length);
      if (formattingTags.has(name)) openFormatting++;
      open.push(name);
    }
    if (open.length > maxDepth || reopened > maxReopenedElements) return true;
  }
  return nestsColumns(html);
}

/** A long tag is fine when its length lies in quoted values, as with an embedded image. */
function hasTooManyAttributes(attributes: string): boolean {
  return attributes.replace(/"[^"]*"|'[^']*'/g, '').split(/[\s/=]+/, 1001).length > 1000;
}
