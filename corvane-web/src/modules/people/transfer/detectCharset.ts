/** What spreadsheet programs write instead of UTF-8, by the language of the system. */
const legacyCharsets = [
  [/^zh[-_](TW|HK|MO|Hant)/i, 'big5'],
  [/^zh/i, 'gb18030'],
  [/^ja/i, 'shift_jis'],
  [/^ko/i, 'euc-kr'],
  [/^ru/i, 'windows-1251'],
  [/^tr/i, 'windows-1254'],
  [/^th/i, 'windows-874'],
  [/^vi/i, 'windows-1258'],
] as const;

/** Western text has single letters outside ASCII; simplified Chinese text has pairs of bytes. */
function isSimplifiedChinese(bytes: Uint8Array): boolean {
  const runs = new TextDecoder('windows-1252').decode(bytes).match(/[^\0-\x7f]+/g) ?? [];
  return runs.every((run) => /^(?:[\xa1-\xf7][\xa1-\xfe])+$/.test(run));
}

export async function detectCharset(file: Blob, language: string): Promise<string> {
  // The import itself reports a file that cannot be read.
  const bytes = await file.bytes().catch(() => new Uint8Array());
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return 'utf-16le';
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return 'utf-16be';
  try {
    new TextDecoder('utf-8', { fatal: true }).decode(bytes);
    return 'utf-8';
  } catch {
    const charset = legacyCharsets.find(([pattern]) => pattern.test(language))?.[1];
    return charset ?? (isSimplifiedChinese(bytes) ? 'gb18030' : 'windows-1252');
  }
}
