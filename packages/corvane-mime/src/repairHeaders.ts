import { decodeWords } from 'postal-mime';
import { decodeUtf7, isUtf7 } from './decodeUtf7.ts';

/** The header of the mail, or of a part after its boundary. */
const headerBlock = /(?:^|\n--[^\n]*\n)(?:[^\r\n]+\r?\n){1,2000}/g;
const encodedWord = /=\?([\w.:-]+)\?([QB])\?([^?\r\n]*)\?=/gi;

/**
 * Rewrites the encoded words that the parser would garble: UTF-7, and raw 8-bit bytes. Also finds
 * out which kinds of body are in UTF-7.
 */
export function repairHeaders(content: Uint8Array): {
  content: Uint8Array;
  utf7Types: Set<string>;
} {
  const source = toBinaryString(content);
  const utf7Types = new Set<string>();
  const repaired = source.replace(headerBlock, (header, offset) => {
    const [, type, charset = ''] =
      /^content-type:\s*(text\/\w+)\b(?:[^\r\n]|\r?\n[ \t])*?charset="?([\w-]+)/im.exec(header) ??
      [];
    if (type && isUtf7(charset)) utf7Types.add(type.toLowerCase());
    const withWords = header.replace(encodedWord, repairWord);
    // Later matches may be lines of a body, whose charset is declared.
    return offset === 0 ? withWords.replace(/^.*[\x80-\xff].*$/gm, repairRawLine) : withWords;
  });
  return { content: repaired === source ? content : toBytes(repaired), utf7Types };
}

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
  const bytes = toBytes(line);
  const isUtf8 = toUtf8(new TextDecoder().decode(bytes)) === line;
  return isUtf8 ? line : toUtf8(new TextDecoder('windows-1252').decode(bytes));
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
