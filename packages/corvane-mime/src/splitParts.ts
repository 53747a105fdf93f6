import { readField, readParameter } from './headerFields.ts';

export interface MailPart {
  /** What leads to the part: the ends of other parts, and its own boundary. */
  delimiters: string;
  /** Up to the empty line. */
  header: string;
  /** Without the line end that belongs to the next boundary. */
  body: string;
  isMultipart: boolean;
  /** The subtype of the multipart that contains it, such as "alternative". */
  parentType: string;
}

/** Deeper ones are content of their parent. */
const maxDepth = 100;
const headerField = /^[!-9;-~]+[ \t]*:|^[ \t]+\S/;
/** A parameter that should have been indented. */
const looseParameter = /^[\w-]+\*?=/;

/** Splits a mail at its boundaries, in linear time. Together, the parts are the mail. */
export function splitParts(source: string): MailPart[] {
  const parts: MailPart[] = [];
  const open: { boundary: string; type: string }[] = [];
  const dashedLine = /^--[^\n]*/gm;
  let delimiters = '';
  let start = 0;

  while (true) {
    const { header, bodyStart } = readHeader(source, start);
    const type = readField(header, 'content-type');
    const [, multipartType = ''] = /^multipart\/([\w-]+)/i.exec(type) ?? [];
    const boundary = multipartType && readParameter(type, 'boundary');
    const parentType = open.at(-1)?.type ?? '';
    if (boundary && open.length < maxDepth) {
      open.push({ boundary, type: multipartType.toLowerCase() });
    }

    let bodyEnd: number | undefined;
    const isMultipart = Boolean(boundary);
    const add = (end: number) =>
      parts.push({
        delimiters,
        header,
        body: source.slice(bodyStart, end),
        isMultipart,
        parentType,
      });
    let nextDelimiters = '';
    let nextStart: number | undefined;
    dashedLine.lastIndex = bodyStart;
    while (nextStart === undefined) {
      const line = dashedLine.exec(source);
      if (!line) break;
      const text = line[0].trimEnd();
      const index = open.findLastIndex(({ boundary }) => isDelimiter(text, boundary));
      const found = open[index];
      if (!found) continue;
      bodyEnd ??= Math.max(bodyStart, line.index - (source[line.index - 2] === '\r' ? 2 : 1));
      if (text === `--${found.boundary}`) {
        open.length = index + 1;
        nextDelimiters += `${text}\r\n`;
        nextStart = Math.min(source.length, line.index + line[0].length + 1);
      } else {
        open.length = index;
        nextDelimiters += `--${found.boundary}--\r\n`;
      }
    }
    add(bodyEnd ?? source.length);
    if (nextStart === undefined) return parts;
    [delimiters, start] = [nextDelimiters, nextStart];
  }
}

/** Odd characters may follow the last boundary. */
const isDelimiter = (line: string, boundary: string) =>
  line.startsWith(boundary, 2) && /^(?:--\W*)?$/.test(line.slice(boundary.length + 2));

/** Where the empty line is missing, the header ends at the first line that can't belong to it. */
export function readHeader(source: string, start: number): { header: string; bodyStart: number } {
  const lines: string[] = [];
  let position = start;
  while (position < source.length) {
    const lineEnd = source.indexOf('\n', position);
    const next = lineEnd < 0 ? source.length : lineEnd + 1;
    const line = source.slice(position, next).replace(/[\r\n]+$/, '');
    const isLoose = lines.at(-1)?.trimEnd().endsWith(';') && looseParameter.test(line);
    if (line === '') return { header: lines.join('\r\n'), bodyStart: next };
    // Mailboxes and transport programs put lines of their own before a mail.
    if (start > 0 && !isLoose && !headerField.test(line)) break;
    lines.push(isLoose ? ` ${line}` : line);
    position = next;
  }
  return { header: lines.join('\r\n'), bodyStart: position };
}
