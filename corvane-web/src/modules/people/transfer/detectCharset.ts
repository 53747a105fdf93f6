/** What spreadsheet programs write instead of UTF-8, by the language of the system. */
const legacyCharsets = [
  [/^zh[-_](TW|HK|MO|Hant)/i, 'big5'],
  [/^zh/i, 'gb18030'],
  [/^ja/i, 'shift_jis'],
] as const;

export async function detectCharset(file: Blob, language: string): Promise<string> {
  // The import itself reports a file that cannot be read.
  const bytes = await file.bytes().catch(() => new Uint8Array());
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return 'utf-16le';
  try {
    new TextDecoder('utf-8', { fatal: true }).decode(bytes);
    return 'utf-8';
  } catch {
    return legacyCharsets.find(([pattern]) => pattern.test(language))?.[1] ?? 'windows-1252';
  }
}
