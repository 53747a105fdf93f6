import { decodeWords } from 'postal-mime';
import { decodeUtf7, isUtf7 } from './decodeUtf7.ts';

/** The header of the mail, or of a part after its boundary. */
const headerBlock = /(?:^|\n--[^\n]*\n)(?:[^\r\n]+\r?\n){1,2000}/g;
const encodedWord = /=\?([\w.:-]+)\?([QB])\?([^?\r\n]*)\?=/gi;

/** A text part's type, with the parameters that follow it. */
const textType = /^content-type:[ \t]*(text\/\w+)\b((?:[^\r\n]|\r?\n[ \t])*)/im;
const flowedFormat = /;\s*format\s*=\s*"?flowed\b"?/i;
/** Charsets that say nothing: senders write them although the text is in another. */
const vagueCharset = /^(?:us-ascii|ascii|x?-?unknown.*|unknown-8bit|8bit|default|)$/i;

export interface RepairedMail {
  content: Uint8Array;
  /** The kinds of body that are in UTF-7. */
  utf7Types: Set<string>;
  /** Whether the first text has wrapped lines. The parser would join them with their quote marks. */
  flowedText?: false | { deletesSpaces: boolean };
}

/**
 * Rewrites the encoded words that the parser would garble: UTF-7, and raw 8-bit bytes. Declares the
 * charset of text parts that don't.
 */
export function repairHeaders(content: Uint8Array): RepairedMail {
  const source = toBinaryString(content);
  const utf7Types = new Set<string>();
  let flowedText: RepairedMail['flowedText'];
  // Text parts don't overlap, so all of them together are no longer than the file.
  let unreadLength = source.length;
  const repaired = source.replace(headerBlock, (header, offset) => {
    const [, type, parameters = ''] = textType.exec(header) ?? [];
    const charset = /charset\s*=\s*"?([\w-]+)/i.exec(parameters)?.[1] ?? '';
    if (type && isUtf7(charset)) utf7Types.add(type.toLowerCase());
    const isText = type || (offset === 0 && isUntypedMail(header));
    let declared = header;
    if (isText && vagueCharset.test(charset) && unreadLength > 0) {
      const body = bodyAfter(header, source, offset + header.length);
      unreadLength -= body.length;
      declared = declareCharset(header, body);
    }
    if (type && flowedText === undefined) {
      const deletesSpaces = /;\s*delsp\s*=\s*"?yes\b/i.test(parameters);
      flowedText = flowedFormat.test(parameters) && { deletesSpaces };
      if (flowedText) declared = declared.replace(flowedFormat, '');
    }
    const withWords = declared.replace(encodedWord, repairWord);
    // Later matches may be lines of a body, whose charset is declared.
    return offset === 0 ? withWords.replace(/^.*[\x80-\xff].*$/gm, repairRawLine) : withWords;
  });
  return { content: repaired === source ? content : toBytes(repaired), utf7Types, flowedText };
}

const isUntypedMail = (header: string) =>
  /^(?:from|to|subject|date|message-id):/im.test(header) && !/^content-type:/im.test(header);

/** The content of a part, which ends at the boundary that it began with. */
function bodyAfter(header: string, source: string, start: number): string {
  const boundary = /^\n--[^\r\n]*/.exec(header)?.[0].trimEnd();
  const end = boundary ? source.indexOf(boundary, start) : -1;
  return source.slice(start, end < 0 ? undefined : end);
}

/** Adds the charset that the text itself suggests, if the text needs any. */
function declareCharset(header: string, body: string): string {
  const encoding = /^content-transfer-encoding:\s*([\w-]+)/im.exec(header)?.[1]?.toLowerCase();
  const text = decodeTransfer(body, encoding);
  if (!/[\x80-\xff]/.test(text)) return header;
  const inMarkup = /<meta[^<>]+charset\s*=\s*["']?([\w-]+)/i.exec(text)?.[1];
  const charset = isUtf8(text) ? 'utf-8' : (inMarkup ?? 'windows-1252');
  const [whole, type = 'text/plain', parameters = ''] = textType.exec(header) ?? [];
  const rest = parameters.replace(/;\s*charset\s*=\s*("[^"]*"|[^\s;]*)/i, '');
  const line = `Content-Type: ${type}; charset=${charset}${rest}`;
  return whole === undefined ? `${header}${line}\r\n` : header.replace(whole, () => line);
}

function decodeTransfer(body: string, encoding: string | undefined): string {
  if (encoding === 'quoted-printable') {
    return body.replace(/=([\da-f]{2})/gi, (_, code) => String.fromCharCode(parseInt(code, 16)));
  }
  if (encoding !== 'base64') return body;
  const base64 = body.replace(/[^a-z\d+/]/gi, '');
  return atob(base64.slice(0, base64.length & ~3));
}

const isUtf8 = (binary: string) => toUtf8(new TextDecoder().decode(toBytes(binary))) === binary;

function repairWord(word: string, charset: string, encoding: string, text: string): string {
  if (isUtf7(charset)) {
    const decoded = decodeUtf7(decodeWords(`=?us-ascii?${encoding}?${text}?=`));
    return `=?utf-8?B?${btoa(toUtf8(decoded))}?=`;
  }
  return word.replace(
    /[\x80-\xff]/g,
    (byte) => `=${byte.charCodeAt(0).toString(16).toUpperCase()}`,
  );
}

/** Unlabelled bytes that are not UTF-8 are windows-1252 far more often than anything else. */
function repairRawLine(line: string): string {
  return isUtf8(line) ? line : toUtf8(new TextDecoder('windows-1252').decode(toBytes(line)));
}

/** One character per byte. `TextDecoder`'s "latin1" is windows-1252, which would not round-trip. */
function toBinaryString(bytes: Uint8Array): string {
  return new TextDecoder('utf-16le').decode(new Uint16Array(bytes));
}

const toUtf8 = (text: string) => toBinaryString(new TextEncoder().encode(text));

function toBytes(binary: string): Uint8Array {
  const bytes = new Uint8Array(binary.length);
  for (let index = 0; index < bytes.length; index++) bytes[index] = binary.charCodeAt(index);
  return bytes;
}
