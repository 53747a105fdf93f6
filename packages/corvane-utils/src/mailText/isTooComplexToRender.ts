import { invisibleMarkup, markupTag } from './markupPatterns.ts';

const maxDepth = 3000;
/**
 * How deep the brackets of styles may nest. The browser's work doubles with each nested rule or
 * color-mix(), and some thousand nested selectors or rules crash the page while it parses them.
 */
const maxStyleDepth = 8;
const maxElements = 150_000;
const maxReopenedElements = 500_000;
const maxTagLength = 20_000;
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
/** Their content is text, whatever it looks like, except in SVG and MathML. */
const rawTextTags = tagSet('style script textarea title xmp iframe noembed noframes');
const itemTags = tagSet('li dd dt');

/** Never backtracks: whatever is unterminated matches to the end of the input. */
const tagPattern =
  /<!--(?:-?>|[\s\S]*?(?:--!?>|$))|<(\/?)([a-z][^\s/>]*)((?:=\s*"[^"]*"?|=\s*'[^']*'?|[^>=]+|=)*)>?/gi;

let latest: { html: string; isTooComplex: boolean } | undefined;

/**
 * Estimates in linear time whether parsing and laying out the HTML would freeze the page. The
 * browser's parser takes quadratic time on deep nesting, so this must run before any parsing.
 */
export function isTooComplexToRender(html: string): boolean {
  // Whoever parses a body checks it first, so one mail is checked several times in a row.
  if (latest?.html !== html) latest = { html, isTooComplex: estimate(html) };
  return latest.isTooComplex;
}

/**
 * HTML that any parser of the page can take: usually the same, and only its text where nested styles
 * would crash or freeze the page.
 */
export function withoutNestedStyles(html: string): string {
  if (!readTags(html).some(hasNestedStyles)) return html;
  return html.replace(invisibleMarkup, '').replace(markupTag, ' ').replaceAll('<', '&lt;');
}

interface Tag {
  /** In lower case. */
  name: string;
  isEndTag: boolean;
  attributes: string;
  /** Whether it stands in SVG or MathML, or begins it. */
  isForeign: boolean;
  /** What a style element contains. */
  styleSheet: string;
}

function* readTags(html: string): Generator<Tag, undefined> {
  const tags = new RegExp(tagPattern);
  let foreignDepth = 0;
  let foreignStyleEnd = 0;
  for (let match = tags.exec(html); match; match = tags.exec(html)) {
    const [, slash, tagName, attributes = ''] = match;
    if (!tagName) continue;
    const name = tagName.toLowerCase();
    const isEndTag = slash === '/';
    if (name === 'svg' || name === 'math') {
      foreignDepth = Math.max(0, foreignDepth + (isEndTag ? -1 : 1));
    }
    const isForeign = foreignDepth > 0;
    const start = tags.lastIndex;
    let styleSheet = '';
    if (!isEndTag && !isForeign && rawTextTags.has(name)) {
      tags.lastIndex = findEndTag(html, name, start);
      if (name === 'style') styleSheet = html.slice(start, tags.lastIndex);
    } else if (!isEndTag && isForeign && name === 'style' && start >= foreignStyleEnd) {
      foreignStyleEnd = findForeignStyleEnd(html, start);
      styleSheet = html.slice(start, foreignStyleEnd);
    }
    yield { name, isEndTag, attributes, isForeign, styleSheet };
  }
}

function estimate(html: string): boolean {
  const open: string[] = [];
  let elements = 0;
  let reopened = 0;
  let openFormatting = 0;
  const tableDepths: number[] = [];
  let lastItem = 'li';
  let itemChanges = 0;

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

  for (const tag of readTags(html)) {
    const { name, isEndTag, attributes, isForeign } = tag;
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
  return false;
}

const attribute = /(?<![^\s"'/])([^\s"'/=]+)\s*=\s*(?:"([^"]*)|'([^']*)|(\S+))/g;
/** Attributes that hold no CSS, but texts, formulas or data with any number of brackets. */
const textAttribute = /^(?:data-.*|[a-z]+:[a-z]+|alt|title|href|src)$/i;
const tagInAttribute = /<(?:style|[a-z][\w:-]*[\s/])/i;

function hasNestedStyles({ isEndTag, attributes, styleSheet }: Tag): boolean {
  // In SVG, a style sheet can hold encoded characters.
  if (styleSheet && (nestsTooDeep(styleSheet) || nestsTooDeep(decodeBrackets(styleSheet)))) {
    return true;
  }
  if (isEndTag || !hasManyBrackets.test(attributes)) return false;
  const decoded = decodeBrackets(attributes);
  // A badly quoted attribute can hide whole elements from this estimate.
  if (tagInAttribute.test(decoded) && nestsTooDeep(decoded, bracket)) return true;
  return decoded
    .matchAll(attribute)
    .some(
      ([, name = '', inDouble, inSingle, bare = '']) =>
        !textAttribute.test(name) && nestsTooDeep(inDouble ?? inSingle ?? bare),
    );
}

const encodedBrackets: [RegExp, string][] = [
  [/&(?:lpar|#0*40|#x0*28)(?![\da-z]);?/gi, '('],
  [/&(?:rpar|#0*41|#x0*29)(?![\da-z]);?/gi, ')'],
  [/&(?:lcub|lbrace|#0*123|#x0*7b)(?![\da-z]);?/gi, '{'],
  [/&(?:rcub|rbrace|#0*125|#x0*7d)(?![\da-z]);?/gi, '}'],
];

const decodeBrackets = (text: string) =>
  text.includes('&')
    ? encodedBrackets.reduce((decoded, [code, bracket]) => decoded.replace(code, bracket), text)
    : text;

/** Enough brackets, plain or encoded, to nest too deep. Nearly all tags have fewer. */
const hasManyBrackets = new RegExp(`^(?:[^({&]*[({&]){${maxStyleDepth + 1}}`);

/** Brackets, and what hides them: comments, strings, unquoted URLs and escaped characters. */
const cssToken =
  /\/\*[\s\S]*?(?:\*\/|$)|"(?:\\[\s\S]|[^"\\\n])*"?|'(?:\\[\s\S]|[^'\\\n])*'?|(?<![\w\\-])url\(\s*(?!["'\s])[^)]*\)?|\\[\s\S]|[(){}]/gi;

const bracket = /[(){}]/g;

function nestsTooDeep(css: string, tokens = cssToken, outerDepth = 0): boolean {
  if (outerDepth === 0 && !hasManyBrackets.test(css)) return false;
  const open: string[] = [];
  for (const [token] of css.matchAll(tokens)) {
    if (token === '(' || token === '{') open.push(token);
    else if (token === ')' && open.at(-1) === '(') open.pop();
    // A "(" that was left open ends with its rule.
    else if (token === '}' && open.includes('{')) open.length = open.lastIndexOf('{');
    const depth = outerDepth + open.length;
    // What looks like a comment or a string can be none, so brackets count in there, too.
    if (depth > maxStyleDepth || (token.length > 1 && nestsTooDeep(token, bracket, depth))) {
      return true;
    }
  }
  return false;
}

const foreignTagPattern = new RegExp(
  `<!\\[CDATA\\[[\\s\\S]*?(?:\\]\\]>|$)|${tagPattern.source}`,
  'gi',
);

/** What looks like the end of a style element in SVG can stand in a comment or in an attribute. */
function findForeignStyleEnd(html: string, from: number): number {
  const tags = new RegExp(foreignTagPattern);
  tags.lastIndex = from;
  let depth = 1;
  for (let match = tags.exec(html); match; match = tags.exec(html)) {
    if (match[2]?.toLowerCase() === 'style') depth += match[1] ? -1 : 1;
    if (depth === 0) return match.index;
  }
  return html.length;
}

function findEndTag(html: string, name: string, from: number): number {
  const endTag = new RegExp(`</${name}[\\s/>]`, 'gi');
  endTag.lastIndex = from;
  return endTag.exec(html)?.index ?? html.length;
}

/** A long tag is fine when its length lies in quoted values, as with an embedded image. */
function hasTooManyAttributes(attributes: string): boolean {
  return attributes.replace(/"[^"]*"|'[^']*'/g, '').split(/[\s/=]+/, 1001).length > 1000;
}
