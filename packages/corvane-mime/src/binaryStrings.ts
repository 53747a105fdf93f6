/** One character per byte. `TextDecoder`'s "latin1" is windows-1252, which would not round-trip. */
export function toBinaryString(bytes: Uint8Array): string {
  return new TextDecoder('utf-16le').decode(new Uint16Array(bytes));
}

export function toBytes(binary: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(binary.length);
  for (let index = 0; index < bytes.length; index++) bytes[index] = binary.charCodeAt(index);
  return bytes;
}

export const toUtf8 = (text: string) => toBinaryString(new TextEncoder().encode(text));

export const isUtf8 = (binary: string) =>
  toUtf8(new TextDecoder().decode(toBytes(binary))) === binary;
