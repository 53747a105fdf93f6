import type { MarkdownIt } from 'markdown-it';

// Rules that also accept headings, lists and to-dos without the space behind their marker.

export interface LinePattern {
  /** Its first group, if it has one, is the marker at the start of the line. */
  test: RegExp;
}

const listPatterns: readonly LinePattern[] = [
  { test: /^(\*)[^\s*]/ },
  { test: /^(-+)[^\s-]/ },
  { test: /^(\d+\.)[^\s\d.]/ },
];

const todoPatterns: readonly LinePattern[] = [
  { test: /^(\[\s?\])[^\s*]/ },
  { test: /^(\[x\])[^\s*]/ },
  { test: /\[\]/ },
];

const TODO_BOX = /^\s*\[x?\s?\]/;

/** Whether a text begins with an emphasis such as "*note*". */
const startsWithEmphasis = (text: string) => /^\*[^*\s](.*?[^*\s])??\*/s.test(text);

/** Whether a space behind the marker would turn the line into something else. */
export function verifyConflict(line: string): boolean {
  const isTableRule = /^[-|:\s]+$/.test(line);
  const isLink = /^\[[x\s]?\][([:]/.test(line);
  return startsWithEmphasis(line) || isTableRule || isLink;
}

/** Marks the lines of fenced and indented code, which nothing may change. */
function findCode(lines: readonly string[]): boolean[] {
  let fence: string | null = null;
  return lines.map((line) => {
    const [, marker] = /^ {0,3}(`{3,}|~{3,})/.exec(line) ?? [];
    if (fence) {
      const isEnd = marker?.startsWith(fence) && line.trim() === marker;
      if (isEnd) fence = null;
      return true;
    }
    if (marker) fence = marker;
    return Boolean(marker) || /^( {4}|\t)/.test(line);
  });
}

function getParagraph(lines: readonly string[], start: number): string {
  if (!lines[start]?.startsWith('*')) return '';
  const end = lines.findIndex((line, index) => index > start && line.trim() === '');
  return lines.slice(start, end < 0 ? undefined : end).join('\n');
}

const withoutInlineCode = (line: string) =>
  line.replace(/(`+)(?!`).*?(?<!`)\1(?!`)/g, (code) => ' '.repeat(code.length));

/** Puts a space behind the markers, and matching lines between empty ones. */
export function transformPerline(content: string, patterns: readonly LinePattern[]) {
  let replaceCount = 0;
  const lines = content.split('\n');
  const isCode = findCode(lines);
  const result = lines
    .map((line, index) => {
      // Nothing may part an emphasis that ends in a later line.
      const isPart = !startsWithEmphasis(line) && startsWithEmphasis(getParagraph(lines, index));
      if (isCode[index] || isPart) return line;
      const matched = patterns
        .map(({ test }) => test.exec(withoutInlineCode(line)))
        .find((match) => match);
      if (!matched) return TODO_BOX.test(line) ? `\n${line}\n` : line;
      replaceCount += 1;
      const [, marker = ''] = matched;
      const isKept = marker === '' || verifyConflict(line);
      return `\n${isKept ? line : `${marker} ${line.slice(marker.length)}`}\n`;
    })
    .join('\n');
  return { replaceCount, result, matched: replaceCount > 0 };
}

/** Reads "#Title" as a heading. */
export function extendLooseHeadingRule(renderer: MarkdownIt): void {
  renderer.block.ruler.before(
    'heading',
    'looseHeading',
    (state, line) => {
      const start = (state.bMarks[line] ?? 0) + (state.tShift[line] ?? 0);
      const [marker] = /^#+(?=[^\s#])/.exec(state.src.slice(start, state.eMarks[line])) ?? [];
      if (!marker) return false;
      const place = start + marker.length;
      state.src = `${state.src.slice(0, place)} ${state.src.slice(place)}`;
      state.eMarks[line] = (state.eMarks[line] ?? 0) + 1;
      for (let later = line + 1; later < state.bMarks.length; later += 1) {
        state.bMarks[later] = (state.bMarks[later] ?? 0) + 1;
        state.eMarks[later] = (state.eMarks[later] ?? 0) + 1;
      }
      return false;
    },
    { alt: ['paragraph', 'reference', 'blockquote'] },
  );
}

export function extendLooseListRule(renderer: MarkdownIt): void {
  renderer.core.ruler.before('normalize', 'looseList', (state) => {
    const { result } = transformPerline(state.src, listPatterns);
    if (result) state.src = result;
  });
}

export function extendLooseTodo(renderer: MarkdownIt): void {
  renderer.core.ruler.before('normalize', 'looseTodo', (state) => {
    const { result, matched } = transformPerline(state.src, todoPatterns);
    if (!matched) return;
    const lines = result.split('\n');
    const isCode = findCode(lines);
    state.src = lines.map((line, index) => (isCode[index] ? line : openBoxes(line))).join('\n');
  });
}

function openBoxes(line: string): string {
  const plain = withoutInlineCode(line);
  return line.replace(/\[\](?![([:])/g, (box, place: number) =>
    plain.startsWith('[]', place) ? '[ ]' : box,
  );
}
