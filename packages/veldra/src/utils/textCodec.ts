const alphabet = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/';

/** 0 for what isn't in the alphabet. */
export const b64ToUint6 = (character: string): number =>
  Math.max(0, character === '' ? 0 : alphabet.indexOf(character));

export const uint6ToB64 = (value: number): string => alphabet[value] ?? 'A';

export function base64EncArr(bytes: Uint8Array): string {
  let text = '';
  for (let index = 0; index < bytes.length; index += 3) {
    const [first = 0, second = 0, third = 0] = bytes.subarray(index, index + 3);
    const group = (first << 16) | (second << 8) | third;
    text += [18, 12, 6, 0].map((shift) => uint6ToB64((group >> shift) & 63)).join('');
  }
  const padding = (3 - (bytes.length % 3)) % 3;
  return text.slice(0, text.length - padding) + '='.repeat(padding);
}

/** Ignores what isn't in the alphabet. With a block size, zeros fill the last block. */
export function base64DecToArr(text: string, blockSize?: number): Uint8Array {
  const characters = text.replace(/[^A-Za-z0-9+/]/g, '');
  const length = (characters.length * 3 + 1) >> 2;
  const bytes = new Uint8Array(blockSize ? Math.ceil(length / blockSize) * blockSize : length);
  for (let index = 0; index < length; index++) {
    // A byte is in two neighbouring characters.
    const first = Math.floor((index * 4) / 3);
    const pair =
      (b64ToUint6(characters.charAt(first)) << 6) | b64ToUint6(characters.charAt(first + 1));
    bytes[index] = pair >> (4 - 2 * (index % 3));
  }
  return bytes;
}

/** Writes half of a surrogate pair as a character of its own. */
export function strToUTF8Arr(text: string): Uint8Array {
  const bytes: number[] = [];
  for (const character of text) {
    const code = character.codePointAt(0) ?? 0;
    const tail = (shift: number) => 0x80 | ((code >> shift) & 0x3f);
    if (code < 0x80) bytes.push(code);
    else if (code < 0x800) bytes.push(0xc0 | (code >> 6), tail(0));
    else if (code < 0x10000) bytes.push(0xe0 | (code >> 12), tail(6), tail(0));
    else bytes.push(0xf0 | (code >> 18), tail(12), tail(6), tail(0));
  }
  return Uint8Array.from(bytes);
}

/** How many bytes a character has that begins with this one. */
function getLength(lead: number): number {
  if (lead >= 0xf8 || lead < 0xc0) return 1;
  if (lead >= 0xf0) return 4;
  return lead >= 0xe0 ? 3 : 2;
}

/** Reads what can't be UTF-8 byte for byte. */
export function UTF8ArrToStr(bytes: Uint8Array): string {
  const characters: string[] = [];
  let index = 0;
  while (index < bytes.length) {
    const lead = bytes[index] ?? 0;
    const length = getLength(lead);
    const rest = bytes.subarray(index + 1, index + length);
    const head = length === 1 ? lead : lead & (0x7f >> length);
    const code = rest.reduce((value, byte) => (value << 6) | (byte & 0x3f), head);
    const isWhole = rest.length === length - 1 && code <= 0x10ffff;
    characters.push(String.fromCodePoint(isWhole ? code : lead));
    index += isWhole ? length : 1;
  }
  return characters.join('');
}
