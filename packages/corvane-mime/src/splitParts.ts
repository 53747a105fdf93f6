import { readField, readParameter } from './headerFields.ts';

export interface MailPart {
  /** What leads to the part: the ends of other parts, and its own boundary. */
  delimiters: string;
  /** Up to the empty line. */
  header: string;
  /** Without the line end that belongs to the next boundary. */
  body: string;
  /** Set only for a multipart that has parts. */
  boundary?: string;
  /** The subtype of the multipart that contains it, such as "alternative". */
  parentType: string;
}

interface Multipart {
  /** As in the mail. Empty until found, for one whose header doesn't name it. */
  mark: string;
  boundary: string;
  type: string;
}

/** Deeper ones are content of their parent. */
const maxDepth = 100;
/** Looking for the boundaries of all parts would take long in a mail with many wrong ones. */
const maxSearches = 20;
const headerField = /^[!-9;-~]+[ \t]*:|^[ \t]+\S/;
/** A parameter that should have been indented. */
const looseParameter = /^[\w-]+\*?=/;
/** One of the usual fields, at once or after lines that continue the one before. */
const fieldAhead =
  /(?:[ \t][^\n]*\n){0,20}(?:[a-z]+(?:-\w+)+|from|to|cc|date|subject|received)[ \t]*:/iy;
/** One that no text has, after others, which may as well be lines of a text. */
const technicalFieldAhead =
  /(?:(?:[!-9;-~]+[ \t]*:|[ \t])[^\n]*\n){0,20}(?:content|message|mime|x)-[\w-]+[ \t]*:/iy;

/**
 * Splits a mail at its boundaries, in linear time. The parts' delimiters have boundaries that begin
 * with `prefix`, which the mail must not contain.
 */
export function splitParts(source: string, prefix: string): MailPart[] {
  const parts: MailPart[] = [];
  const open: Multipart[] = [];
  const dashedLine = /^--[^\n]*/gm;
  let delimiters = '';
  let start = 0;
  let searches = 0;

  while (true) {
    const { header, bodyStart } = readHeader(source, start);
    const contentType = readField(header, 'content-type');
    const [, type] = /^multipart\/([\w-]+)/i.exec(contentType) ?? [];
    const parentType = open.at(-1)?.type ?? '';
    let own: Multipart | undefined;
    if (type && open.length < maxDepth) {
      const named = readParameter(contentType, 'boundary').trimEnd();
      const isWrong = searches++ < maxSearches && !source.includes(`\n--${named}`, bodyStart - 1);
      own = {
        mark: isWrong ? '' : named,
        boundary: `${prefix}-${parts.length}`,
        type: type.toLowerCase(),
      };
      open.push(own);
    }

    let bodyEnd: number | undefined;
    let hasParts = false;
    let nextDelimiters = '';
    let nextStart: number | undefined;
    dashedLine.lastIndex = bodyStart;
    while (nextStart === undefined) {
      const line = dashedLine.exec(source);
      if (!line) break;
      const text = line[0].trimEnd();
      const index = open.findLastIndex(({ mark }) => mark && isDelimiter(text, mark));
      const found = open[index];
      if (!found) {
        if (own?.mark === '' && !bodyEnd && isFirstLineOfPart(text, source, dashedLine.lastIndex)) {
          own.mark = text.slice(2);
          // Parts without a header may stand before this one.
          dashedLine.lastIndex = bodyStart;
        }
        continue;
      }
      const isLast = isEnd(text, found.mark);
      hasParts ||= found === own && !isLast;
      bodyEnd ??= Math.max(bodyStart, line.index - (source[line.index - 2] === '\r' ? 2 : 1));
      if (isLast) {
        open.length = index;
        // One without parts is a text.
        if (found !== own || hasParts) nextDelimiters += `--${found.boundary}--\r\n`;
      } else {
        open.length = index + 1;
        nextDelimiters += `--${found.boundary}\r\n`;
        nextStart = Math.min(source.length, line.index + line[0].length + 1);
      }
    }
    parts.push({
      delimiters,
      header,
      body: source.slice(bodyStart, bodyEnd),
      boundary: hasParts ? own?.boundary : undefined,
      parentType,
    });
    if (nextStart === undefined) return parts;
    [delimiters, start] = [nextDelimiters, nextStart];
  }
}

const isFirstLineOfPart = (line: string, source: string, lineEnd: number) =>
  line !== '--' && /^\nContent-[\w-]+[ \t]*:/i.test(source.slice(lineEnd, lineEnd + 50));

const isEnd = (line: string, mark: string) => line.startsWith('--', mark.length + 2);

/** Odd characters may follow the last boundary, and words any that isn't a mere line of dashes. */
function isDelimiter(line: string, mark: string): boolean {
  if (!line.startsWith(mark, 2)) return false;
  const rest = line.slice(mark.length + 2);
  return /^(?:--\W*)?$/.test(rest) || (/\w/.test(mark) && /^(?:--)?[ \t]/.test(rest));
}

/** Where the empty line is missing, the header ends at the first line that can't belong to it. */
export function readHeader(source: string, start: number): { header: string; bodyStart: number } {
  const lines: string[] = [];
  let position = start;
  while (position < source.length) {
    const lineEnd = source.indexOf('\n', position);
    const next = lineEnd < 0 ? source.length : lineEnd + 1;
    const line = source.slice(position, next).replace(/[\r\n]+$/, '');
    const isLoose = lines.at(-1)?.trimEnd().endsWith(';') && looseParameter.test(line);
    const isBlank = /^[ \t]*$/.test(line);
    if (isBlank && !(line && isFieldAhead(source, next))) {
      return { header: lines.join('\r\n'), bodyStart: next };
    }
    // Mailboxes and transport programs put lines of their own before a mail.
    if (start > 0 && !isLoose && !isBlank && !headerField.test(line)) break;
    lines.push(isLoose ? ` ${line}` : line);
    position = next;
  }
  return { header: lines.join('\r\n'), bodyStart: position };
}

const isFieldAhead = (source: string, position: number) =>
  [fieldAhead, technicalFieldAhead].some((pattern) => {
    pattern.lastIndex = position;
    return pattern.test(source);
  });
