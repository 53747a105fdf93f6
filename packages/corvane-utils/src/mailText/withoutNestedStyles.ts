import { invisibleMarkup, markupTag } from './markupPatterns.ts';
import { type HtmlTag, readHtmlTags } from './readHtmlTags.ts';

/**
 * How deep the brackets of styles may nest. The browser's work doubles with each nested rule or
 * color-mix(), and some thousand nested selectors or rules crash the page while it parses them.
 */
const maxStyleDepth = 8;

/**
 * HTML that any parser of the page can take: usually the same, and only its text where nested styles
 * would crash or freeze the page.
 */
export function withoutNestedStyles(html: string): string {
  if (!mayNestStyles(html) || !readHtmlTags(html).some(hasNestedStyles)) return html;
  return html.replace(invisibleMarkup, '').replace(markupTag, ' ').replaceAll('<', '&lt;');
}

/** An attribute with the character that ends most tags. */
const quotedTagEnd = /=\s*(?:"[^">]*>|'[^'>]*>)/;

/**
 * Whether there is a style sheet, or a tag that can have many brackets. Takes a fraction of the time
 * that reading all tags takes.
 */
function mayNestStyles(html: string): boolean {
  return /<style/i.test(html) || manyBracketsBetweenTags.test(html) || quotedTagEnd.test(html);
}

const attribute = /(?<![^\s"'/])([^\s"'/=]+)\s*=\s*(?:"([^"]*)|'([^']*)|(\S+))/g;
/** Attributes that hold no CSS, but texts, formulas or data with any number of brackets. */
const textAttribute = /^(?:data-.*|[a-z]+:[a-z]+|alt|title|href|src)$/i;
const tagInAttribute = /<(?:style|[a-z][\w:-]*[\s/])/i;

/** Whether a tag or its style sheet nests styles so deep that the page would crash or freeze. */
export function hasNestedStyles({ isEndTag, attributes, styleSheet }: HtmlTag): boolean {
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
    ? encodedBrackets.reduce((decoded, [code, plain]) => decoded.replace(code, plain), text)
    : text;

/** Enough brackets, plain or encoded, to nest too deep. Nearly all tags have fewer. */
const hasManyBrackets = new RegExp(`^(?:[^({&]*[({&]){${maxStyleDepth + 1}}`);

const manyBracketsBetweenTags = new RegExp(`(?:[({&][^({&>]*){${maxStyleDepth + 1}}`);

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
