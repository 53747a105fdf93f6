const maxDepth = 3000;
/**
 * How deep the brackets of styles may nest. The browser's work doubles with each nested rule or
 * color-mix(), and some thousand nested selectors or rules crash the page while it parses them.
 */
const maxStyleDepth = 8;
const encodedBracket = /&(?:lpar|lcub|lbrace|#0*(?:40|123)|#x0*(?:28|7b))(?![\da-z])/gi;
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

const invisibleContent = /<!--[\s\S]*?(?:-->|$)|<(style|script|title)\b[\s\S]*?(?:<\/\1\s*>|$)/gi;

/**
 * HTML that any parser of the page can take: usually the same, and only its text where nested styles
 * would crash or freeze the page.
 */
export function withoutNestedStyles(html: string): string {
  // Nearly all HTML passes this quick look at its brackets.
  if (!nestsTooDeep(decodeBrackets(html)) || !isTooComplexToRender(html)) return html;
  return html
    .replace(invisibleContent, '')
    .replace(/<[a-z/!?][^>]*(?:>|$)/gi, ' ')
    .replaceAll('<', '&lt;');
}

function estimate(html: string): boolean {
  const open: string[] = [];
  let elements = 0;
  let reopened = 0;
  let openFormatting = 0;
  const tableDepths: number[] = [];
  let foreignDepth = 0;
  let lastItem = 'li';
  let itemChanges = 0;
  let hasForeignStyle = false;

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

  const tags = new RegExp(tagPattern);
  for (let match = tags.exec(html); match; match = tags.exec(html)) {
    const [, slash, tagName, attributes = ''] = match;
    if (!tagName) continue;
    const name = tagName.toLowerCase();
    if (name === 'svg' || name === 'math') {
      foreignDepth = Math.max(0, foreignDepth + (slash ? -1 : 1));
    }
    if (!slash && foreignDepth === 0 && rawTextTags.has(name)) {
      const start = tags.lastIndex;
      tags.lastIndex = findEndTag(html, name, start);
      if (name === 'style' && nestsTooDeep(html.slice(start, tags.lastIndex))) return true;
    }
    if (!slash && foreignDepth > 0 && name === 'style' && !hasForeignStyle) {
      hasForeignStyle = true;
      // What looks like its end may stand in a comment or in an attribute.
      if (nestsTooDeep(decodeBrackets(html.slice(tags.lastIndex)))) return true;
    }
    if (!slash && itemTags.has(name)) {
      // An item closes only those of its own kind of list, so alternating kinds nest.
      if ((name === 'li') !== (lastItem === 'li') && ++itemChanges > maxDepth) return true;
      lastItem = name;
    }
    const tableDepth = tableDepths.at(-1);
    if (!slash && ++elements > maxElements) return true;
    if (attributes.length > maxTagLength && hasTooManyAttributes(attributes)) return true;
    if (!slash && nestsTooDeep(decodeBrackets(attributes))) return true;
    if (!slash && blockTags.has(name)) reopened += openFormatting;

    if (!slash && foreignDepth > 0 && name !== 'table' && !formattingTags.has(name)) {
      // In SVG and MathML no element closes by itself.
      open.push(name);
    } else if (name === 'td' || name === 'th') {
      if (tableDepth !== undefined) closeDownTo(tableDepth + 1);
    } else if (slash && name === 'table') {
      closeDownTo(tableDepths.pop() ?? open.length);
    } else if (slash) {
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

const decodeBrackets = (text: string) =>
  text.includes('&') ? text.replace(encodedBracket, '(') : text;

function nestsTooDeep(css: string): boolean {
  // Skips the text between brackets much faster than a loop over the characters.
  const brackets = /[(){}]/g;
  let depth = 0;
  while (brackets.test(css)) {
    const bracket = css.charAt(brackets.lastIndex - 1);
    if (bracket === '(' || bracket === '{') depth++;
    else if (depth > 0) depth--;
    if (depth > maxStyleDepth) return true;
  }
  return false;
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
