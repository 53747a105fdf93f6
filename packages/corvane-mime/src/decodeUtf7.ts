export const isUtf7 = (charset: string) => /utf-?7$/i.test(charset);

/** Decodes UTF-7 (RFC 2152), which `TextDecoder` does not support. */
export function decodeUtf7(text: string): string {
  return text.replace(/\+([A-Za-z0-9+/]*)-?/g, (_run, base64: string) => {
    if (!base64) return '+';
    // A last character that completes no byte is padding.
    const binary = atob(base64.length % 4 === 1 ? base64.slice(0, -1) : base64);
    const bytes = Uint8Array.from(binary, (character) => character.charCodeAt(0));
    return new TextDecoder('utf-16be').decode(bytes.subarray(0, bytes.length & ~1));
  });
}
