import { isUtf8 } from 'node:buffer';

const labels = new Map([
  [932, 'shift_jis'],
  [936, 'gbk'],
  [949, 'euc-kr'],
  [950, 'big5'],
  [866, 'ibm866'],
  [1200, 'utf-16le'],
  [1201, 'utf-16be'],
  [10000, 'macintosh'],
  [20866, 'koi8-r'],
  [20932, 'euc-jp'],
  [20936, 'gbk'],
  [21866, 'koi8-u'],
  [38598, 'iso-8859-8-i'],
  [50220, 'iso-2022-jp'],
  [50221, 'iso-2022-jp'],
  [50222, 'iso-2022-jp'],
  [51932, 'euc-jp'],
  [51949, 'euc-kr'],
  [54936, 'gb18030'],
  [65001, 'utf-8'],
]);

const ISO_8859_BASE = 28590;

const decoders = new Map<number, InstanceType<typeof TextDecoder> | undefined>();

function createDecoder(codePage: number) {
  const isIso = codePage > ISO_8859_BASE && codePage <= ISO_8859_BASE + 16;
  const label = isIso ? `iso-8859-${codePage - ISO_8859_BASE}` : `windows-${codePage}`;
  try {
    return new TextDecoder(labels.get(codePage) ?? label);
  } catch {
    // An unknown code page is treated like an absent one.
    return undefined;
  }
}

/** Decodes text in a Windows code page. Without a known one, it is UTF-8 if valid, else Western. */
export function decodeText(bytes: Uint8Array, codePage = 0): string {
  if (!decoders.has(codePage)) decoders.set(codePage, createDecoder(codePage));
  return decoders.get(codePage)?.decode(bytes) ?? decodeText(bytes, isUtf8(bytes) ? 65001 : 1252);
}
