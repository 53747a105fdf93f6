/** Their content is text, whatever it looks like, except in SVG and MathML. */
const rawTextTags = new Set('style script textarea title xmp iframe noembed noframes'.split(' '));

/** Never backtracks: whatever is unterminated matches to the end of the input. */
const tagPattern =
  /<!--(?:-?>|[\s\S]*?(?:--!?>|$))|<(\/?)([a-z][^\s/>]*)((?:=\s*"[^"]*"?|=\s*'[^']*'?|[^>=]+|=)*)>?/gi;

export interface HtmlTag {
  /** What stands between the previous tag and this one. */
  precedingText: string;
  /** In lower case. */
  name: string;
  isEndTag: boolean;
  attributes: string;
  /** Whether it stands in SVG or MathML, or begins it. */
  isForeign: boolean;
  /** What a style element contains. */
  styleSheet: string;
}

/** Reads the tags of HTML in linear time, without the browser's parser, and nearly as it would. */
export function* readHtmlTags(html: string): Generator<HtmlTag, undefined> {
  const tags = new RegExp(tagPattern);
  let foreignDepth = 0;
  let foreignStyleEnd = 0;
  let textStart = 0;
  for (let match = tags.exec(html); match; match = tags.exec(html)) {
    const [, slash, tagName, attributes = ''] = match;
    const precedingText = html.slice(textStart, match.index);
    textStart = tags.lastIndex;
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
    textStart = tags.lastIndex;
    yield { precedingText, name, isEndTag, attributes, isForeign, styleSheet };
  }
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
