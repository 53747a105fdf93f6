import { decodeWords } from 'postal-mime';
import { isUtf8, toBinaryString, toBytes, toUtf8 } from './binaryStrings.ts';
import { decodeBase64, decodeTransfer } from './decodeTransfer.ts';
import { decodeUtf7, isUtf7 } from './decodeUtf7.ts';
import { readField, readParameter, writeField } from './headerFields.ts';
import { type MailPart, readHeader, splitParts } from './splitParts.ts';

const encodedWord = /=\?([\w.:*-]*)\?([QB])\?([^?\r\n]*)\?=/gi;
/** The parser takes these for the syntax of addresses, even in an encoded word. */
const addressSyntax = /[\x80-\xff()<>@,;:"\\]/g;
/** Charsets that say nothing: senders write them although the text is in another. */
const vagueCharset = /^(?:us-ascii|ascii|x?-?unknown.*|unknown-8bit|8bit|default|)$/i;
/** In these, text with UTF-8's sequences would be no text at all. */
const unlikeUtf8 = /^(?:iso-2022|iso-8859|windows-125|latin)/i;
const usualHeader = /^(?:from|to|subject|date|message-id|content-type)[ \t]*:/im;
const maxNestedMails = 10;

/** A part that the text shows although it is a file. */
export interface ShownFile {
  name: string;
  contentType: string;
  data: Uint8Array<ArrayBuffer>;
}

export interface RepairedMail {
  content: Uint8Array;
  /** Whether it begins with any of the usual headers. */
  isMail: boolean;
  /** The attachments' content as sent, by the text that stands for it. */
  files: Map<string, Uint8Array<ArrayBuffer>>;
  shownFiles: ShownFile[];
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
    shownFiles: [],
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
  fileName: string;
}

function readLeafType({ header, parentType }: MailPart): LeafType {
  const contentType = readField(header, 'content-type');
  const disposition = readField(header, 'content-disposition');
  const [type = ''] = /^[\w-]+\/[\w.+-]+/.exec(contentType) ?? [];
  const fallback = parentType === 'digest' ? 'message/rfc822' : 'text/plain';
  return {
    type: type.toLowerCase() || (/^<?html\b/i.test(contentType) ? 'text/html' : fallback),
    disposition: (/^[\w-]+/.exec(disposition)?.[0] ?? '').toLowerCase(),
    encoding: (
      /[\w-]+/.exec(readField(header, 'content-transfer-encoding'))?.[0] ?? ''
    ).toLowerCase(),
    fileName: readParameter(disposition, 'filename') || readParameter(contentType, 'name'),
  };
}

function repairSource(source: string, result: Findings, token: string, depth: number): string {
  const parts = splitParts(source).map((part) => ({ ...part, ...readLeafType(part) }));
  // The mail that a delivery report is about is no part of its text.
  const isReport = parts.some(({ type }) =>
    /^message\/(?:delivery-status|feedback-report)$/.test(type),
  );
  const isText = ({ type, disposition }: LeafType) =>
    /^text\/(?:plain|html)$/.test(type) && disposition !== 'attachment';
  const firstText = parts.find((part) => !part.isMultipart && isText(part));
  const mailCharset =
    firstText && readParameter(readField(firstText.header, 'content-type'), 'charset');

  return parts
    .map((part, index) => {
      const { delimiters, isMultipart, type, disposition, encoding, fileName } = part;
      const header = repairWords(part.header, index === 0 ? mailCharset : undefined);
      const join = (newHeader: string, body: string) =>
        `${delimiters}${newHeader}\r\n\r\n${body && `${body}\r\n`}`;
      if (isMultipart) return join(header, part.body);

      if (isText(part)) {
        if (fileName && part !== firstText && part.parentType !== 'alternative') {
          const data = toBytes(decodeTransfer(part.body, encoding));
          result.shownFiles.push({ name: decodeWords(fileName), contentType: type, data });
        }
        return join(...repairText(part, header, result));
      }

      const isShown =
        type === 'message/rfc822' &&
        disposition !== 'attachment' &&
        !isReport &&
        depth < maxNestedMails;
      const data = decodeTransfer(part.body, encoding);
      if (isShown) {
        result.shownFiles.push({
          name: decodeWords(fileName),
          contentType: type,
          data: toBytes(data),
        });
        return join(
          writeField(header, 'Content-Transfer-Encoding', '8bit'),
          repairSource(data, result, token, depth + 1),
        );
      }
      const name = `${token}-${result.files.size}`;
      result.files.set(name, toBytes(data));
      const withEncoding = writeField(header, 'Content-Transfer-Encoding', 'base64');
      return join(
        type === 'message/rfc822' && disposition !== 'attachment'
          ? writeField(withEncoding, 'Content-Disposition', `attachment; filename="${fileName}"`)
          : withEncoding,
        btoa(name),
      );
    })
    .join('');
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
  const words = header.replace(encodedWord, repairWord).replace(/\(\(([^()\r\n]*)\)\)/g, '($1)');
  return words.replace(/^.*[\x80-\xff].*$/gm, (line) => repairRawLine(line, charset));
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
