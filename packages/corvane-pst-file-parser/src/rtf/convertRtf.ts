import { deEncapsulateSync } from 'rtf-stream-parser';
import { decodeText } from '../format/codePages.ts';

const HEADER_LENGTH = 200;
/** The parser takes quadratic time on nested groups. */
const MAX_DEPTH = 100;

/** Groups that hold no text, although they are not marked as optional. */
const nonTextGroup = /(?<!\\)\{\\(?=(?:pict|info|object|header|footer|fldinst)\b)/g;

/** Extracts the HTML that an RTF body wraps, or else its text. */
export function convertRtf(bytes: Buffer): { html: string } | { text: string } {
  const rtf = bytes.toString('latin1');
  if (isNestedTooDeeply(rtf)) return { text: stripControlWords(rtf) };
  const isWrapper = /\\from(?:html|text)/.test(rtf.slice(0, HEADER_LENGTH));
  try {
    const { mode, text } = deEncapsulateSync(isWrapper ? bytes : markAsWrappedText(rtf), {
      decode: (encoded, encoding) => decodeText(encoded, Number(encoding.replace(/^cp/, ''))),
      warn: () => undefined,
    });
    return mode === 'html' ? { html: String(text) } : { text: String(text) };
  } catch {
    // The parser is strict, and roughly extracted text is better than an empty mail.
    return { text: stripControlWords(rtf) };
  }
}

function isNestedTooDeeply(rtf: string): boolean {
  const token = /\\bin(\d+) ?|\\.|[{}]/gs;
  let depth = 0;
  for (let match = token.exec(rtf); match && depth <= MAX_DEPTH; match = token.exec(rtf)) {
    if (match[0] === '{') depth++;
    else if (match[0] === '}') depth = Math.max(depth - 1, 0);
    // Braces in binary data don't count.
    else if (match[1]) token.lastIndex += Number(match[1]);
  }
  return depth > MAX_DEPTH;
}

/** The parser only accepts RTF that claims to have been made from HTML or from text. */
function markAsWrappedText(rtf: string): Buffer {
  const marked = rtf
    .replace(/^\{\\rtf1?/, '$&\\fromtext ')
    .replace(nonTextGroup, '{\\*\\')
    .replace(/\\(\\|cell\b|row\b)/g, (word, name) =>
      name === 'cell' ? '\\tab' : name === 'row' ? '\\par' : word,
    );
  return Buffer.from(marked, 'latin1');
}

function stripControlWords(rtf: string): string {
  const token = /\\'([\da-f]{2})|\\([\\{}])|\\([a-z]+)-?\d* ?|[{}\r\n]/gi;
  const text = rtf.replace(token, (_, hex?: string, literal?: string, word?: string) => {
    if (hex) return String.fromCharCode(Number.parseInt(hex, 16));
    return literal ?? (word === 'par' || word === 'line' ? '\n' : '');
  });
  return decodeText(Buffer.from(text, 'latin1')).trim();
}
