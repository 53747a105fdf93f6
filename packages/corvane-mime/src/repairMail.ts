import { decodeWords } from 'postal-mime';
import { isUtf8, toBinaryString, toBytes, toUtf8 } from './binaryStrings.ts';
import { decodeBase64, decodeTransfer } from './decodeTransfer.ts';
import { decodeUtf7, isUtf7 } from './decodeUtf7.ts';
import { readField, readParameter, writeField } from './headerFields.ts';
import { type MailPart, readHeader, splitParts } from './splitParts.ts';

const encodedWord = /=\?([\w.:*-]*)\?([QB])\?([^?\r\n]*)\?=/gi;
/** Between them, a parameter may go on in its next piece. */
const adjacentWords =
  /=\?utf-8\?B\?[^?\r\n]*\?=(?:(?:\s+|"?;\s*[\w-]+\*\d+="?)?=\?utf-8\?B\?[^?\r\n]*\?=)+/gi;
/** The parser takes these for the syntax of addresses, even in an encoded word. */
const addressSyntax = /[\x80-\xff()<>@,;:"\\]/g;
/** Charsets that say nothing: senders write them although the text is in another. */
const vagueCharset = /^(?:us-ascii|ascii|x?-?unknown.*|unknown-8bit|8bit|default|)$/i;
/** In these, text with UTF-8's sequences would be no text at all. */
const unlikeUtf8 = /^(?:iso-2022|iso-8859|windows-125|latin)/i;
const usualHeader = /^(?:from|to|subject|date|message-id|content-type)[ \t]*:/im;
const maxNestedMails = 10;

export interface RepairedMail {
  content: Uint8Array;
  /** Whether it begins with any of the usual headers. */
  isMail: boolean;
  /** The attachments' content as sent, by the text that stands for it. */
  files: Map<string, Uint8Array<ArrayBuffer>>;
  /** The kinds of body that are in UTF-7. */
  utf7Types: Set<string>;
  /** Whether the first text has wrapped lines. The parser would join them with their quote marks. */
  flowedText?: false | { deletesSpaces: boolean };
}

/**
 * Rewrites what the parser would misread: damaged headers, texts with a wrong charset or none, and
 * attachments, whose line ends it would change.
 */
export function repairMail(content: Uint8Array): RepairedMail {
  const binary = toBinaryString(content);
  // Some old files have no line feeds.
  const source = binary.includes('\n') ? binary : binary.replaceAll('\r', '\n');
  const result: Findings = {
    files: new Map(),
    utf7Types: new Set(),
  };
  const repaired = repairSource(source, result, crypto.randomUUID(), 0);
  const isMail = usualHeader.test(readHeader(source, 0).header);
  return { ...result, isMail, content: toBytes(repaired) };
}

type Findings = Omit<RepairedMail, 'content' | 'isMail'>;

interface LeafType {
  type: string;
  disposition: string;
  encoding: string;
  hasName: boolean;
}

function readLeafType({ header, boundary, parentType }: MailPart): LeafType {
  const contentType = readField(header, 'content-type');
  const disposition = readField(header, 'content-disposition');
  const [declared = ''] = /^[\w-]+\/[\w.+-]+/.exec(contentType) ?? [];
  // Without parts, a multipart is a text.
  const type = boundary ? declared : declared.replace(/^multipart\/.*/i, 'text/plain');
  const fallback = parentType === 'digest' ? 'message/rfc822' : 'text/plain';
  return {
    type: type.toLowerCase() || (/^<?html\b/i.test(contentType) ? 'text/html' : fallback),
    disposition: (/^[\w-]+/.exec(disposition)?.[0] ?? '').toLowerCase(),
    encoding: (
      /[\w-]+/.exec(readField(header, 'content-transfer-encoding'))?.[0] ?? ''
    ).toLowerCase(),
    hasName: Boolean(readParameter(disposition, 'filename') || readParameter(contentType, 'name')),
  };
}

function repairSource(source: string, result: Findings, token: string, depth: number): string {
  const parts = splitParts(source, `${token}-${depth}`).map((part) => ({
    ...part,
    ...readLeafType(part),
  }));
  // The mail that a delivery report is about is no part of its text.
  const isReport = parts.some(({ type }) =>
    /^message\/(?:delivery-status|feedback-report)$/.test(type),
  );
  const isText = ({ type, disposition }: LeafType) =>
    /^text\/(?:plain|html)$/.test(type) && disposition !== 'attachment';
  const firstText = parts.find((part) => !part.boundary && isText(part));
  const mailCharset =
    firstText && readParameter(readField(firstText.header, 'content-type'), 'charset');

  return parts
    .map((part, index) => {
      const { delimiters, boundary, type, disposition, encoding } = part;
      const header = repairWords(part.header, index === 0 ? mailCharset : undefined);
      const join = (newHeader: string, body: string, opening = delimiters) =>
        `${opening}${newHeader}\r\n\r\n${body && `${body}\r\n`}`;
      if (boundary) {
        return join(writeField(header, 'Content-Type', `${type}; boundary="${boundary}"`), '');
      }

      const joinFile = (content: string, fileHeader: string, opening?: string) => {
        const name = `${token}-${result.files.size}`;
        result.files.set(name, toBytes(content));
        const encodedHeader = writeField(fileHeader, 'Content-Transfer-Encoding', 'base64');
        return join(encodedHeader, btoa(name), opening);
      };
      // Once more, behind the part that the text shows.
      const addFile = (content: string) => {
        const [opening] = /[^\n]+\n$/.exec(delimiters) ?? [];
        return opening ? joinFile(content, toAttachmentHeader(header), opening) : '';
      };

      if (isText(part)) {
        const isFile = part.hasName && part !== firstText && part.parentType !== 'alternative';
        return (
          join(...repairText(part, header, result)) +
          (isFile ? addFile(decodeTransfer(part.body, encoding)) : '')
        );
      }

      const isShown =
        type === 'message/rfc822' &&
        disposition !== 'attachment' &&
        !isReport &&
        depth < maxNestedMails;
      const data = decodeTransfer(part.body, encoding);
      if (!isShown) {
        return joinFile(data, type === 'message/rfc822' ? toAttachmentHeader(header) : header);
      }
      const shownHeader = writeField(header, 'Content-Transfer-Encoding', '8bit');
      return join(shownHeader, repairSource(data, result, token, depth + 1)) + addFile(data);
    })
    .join('');
}

/** Keeps the name. */
function toAttachmentHeader(header: string): string {
  const disposition = readField(header, 'content-disposition');
  return writeField(header, 'Content-Disposition', disposition.replace(/^[^;]*/, 'attachment'));
}

/** Declares the charset that the text itself suggests, where the declared one can't be right. */
function repairText(
  part: MailPart & LeafType,
  originalHeader: string,
  result: Findings,
): [header: string, body: string] {
  const { type, encoding, body } = part;
  const contentType = readField(originalHeader, 'content-type');
  const declared = readParameter(contentType, 'charset');
  if (isUtf7(declared)) result.utf7Types.add(type);

  let text = decodeTransfer(body, encoding);
  if (encoding === 'base64') {
    const { footer } = decodeBase64(body);
    text += footer && (type === 'text/html' ? toPreformatted(footer) : `\n${footer}`);
  }
  let charset = declared;
  if (/[\x80-\xff]/.test(text) && !isUtf7(declared)) {
    const inMarkup = /<meta[^<>]+charset\s*=\s*["']?([\w-]+)/i.exec(text)?.[1];
    if (isUtf8(text) && (vagueCharset.test(declared) || unlikeUtf8.test(declared)))
      charset = 'utf-8';
    else if (vagueCharset.test(declared)) charset = inMarkup ?? 'windows-1252';
  }
  const isFlowed = readParameter(contentType, 'format').toLowerCase() === 'flowed';
  result.flowedText ??= isFlowed && {
    deletesSpaces: readParameter(contentType, 'delsp').toLowerCase() === 'yes',
  };
  // The parser would join wrapped lines itself, so it isn't told.
  const parameter = charset && `; charset="${charset}"`;
  const header = writeField(originalHeader, 'Content-Type', `${type}${parameter}`);
  // The parser takes long for many lines.
  return [
    writeField(header, 'Content-Transfer-Encoding', 'base64'),
    btoa(text.replaceAll('\r\n', '\n')),
  ];
}

const toPreformatted = (text: string) =>
  `<pre>${text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')}</pre>`;

/** Raw bytes may stand in the mail's own header only: those of a part are described by the body. */
function repairWords(header: string, charset: string | undefined): string {
  const words = header
    .replace(adjacentWords, joinWords)
    .replace(encodedWord, repairWord)
    .replace(/\(\(([^()\r\n]*)\)\)/g, '($1)');
  return words.replace(/^.*(?:\r\n[ \t].*)*$/gm, (field) => repairRawField(field, charset));
}

/** Some programs encode a text in pieces that end within a letter. */
function joinWords(words: string): string {
  const codes = Array.from(words.matchAll(encodedWord), ([, , , code = '']) => code);
  return `=?utf-8?B?${btoa(codes.map((code) => decodeBase64(code).content).join(''))}?=`;
}

function repairWord(_word: string, charset: string, encoding: string, text: string): string {
  if (isUtf7(charset)) {
    const decoded = decodeUtf7(decodeWords(`=?us-ascii?${encoding}?${text}?=`));
    return `=?utf-8?B?${btoa(toUtf8(decoded))}?=`;
  }
  const isReadable = !decodeWords(`=?utf-8?${encoding}?${text}?=`).includes('\ufffd');
  const label = charset || (isReadable ? 'utf-8' : 'windows-1252');
  const escaped =
    encoding.toUpperCase() === 'B'
      ? text
      : text.replace(addressSyntax, (character) => `=${toBinaryHex(character)}`);
  return `=?${label}?${encoding}?${escaped}?=`;
}

const toBinaryHex = (character: string) => character.charCodeAt(0).toString(16).toUpperCase();

function repairRawField(field: string, charset: string | undefined): string {
  if (isUtf8(field)) return field;
  // Long fields are wrapped, and long parameters split, wherever a line is full.
  const joined = field
    .replace(/([\xc2-\xf4][\x80-\xbf]{0,2})\r\n[ \t]+(?=[\x80-\xbf])/g, '$1')
    .replace(/([\xc2-\xf4][\x80-\xbf]{0,2})("?;\s*[\w-]+\*\d+="?)([\x80-\xbf]+)/g, '$1$3$2');
  return joined.replace(/^.*[\x80-\xff].*$/gm, (line) => repairRawLine(line, charset));
}

/** Unlabelled bytes that are not UTF-8 are in the mail's charset, or else mostly windows-1252. */
function repairRawLine(line: string, charset = ''): string {
  if (isUtf8(line)) return line;
  const decoded = vagueCharset.test(charset)
    ? '\ufffd'
    : decodeWords(`=?${charset}?B?${btoa(line)}?=`);
  return toUtf8(
    decoded.includes('\ufffd') ? new TextDecoder('windows-1252').decode(toBytes(line)) : decoded,
  );
}
