/** The format's fixed substitution: each byte of a data block is stored as the entry it selects. */
export const PST_PERMUTATIVE_ENCODE_TABLE: Uint8Array = Buffer.from(
  '41361362a8216ebbf416cc047f64e85d1ef2cb2a74c55e35d295479e962d9a88' +
    '4c7d843fdbac31b6485ff6c4d8398be7233b388ec8c1df25b120a546604e9cfb' +
    'aad35651457c550007c92b9d859b09a08fadb30f63ab894bd7a7155a716642bf' +
    '264a6b98faea7753b270052cfd593a867ece06eb827857c78d43afb41cd45bcd' +
    'e2e9274fc3087280cfb0eff5286dbe304d3492d50e3c2232e5e4f99fc2d10a81' +
    '12e1ee918376e397e6618a1779a4b7dc907a5c8c02a6ca69de501a1193b95287' +
    '58fced1d37491b6ae0293399bd6cd994f340546ff0c673b8d63e6518441fdd67' +
    '10f10c19ecae03a1147ba90bfff8a3c0a201f72ebc2468750dfeba2fb5d0da3d',
  'hex',
);

/** Replaces every byte through the encode table; the bytes begin at a multiple of 4 in memory. */
export const permuteInPlace = createSubstitution(PST_PERMUTATIVE_ENCODE_TABLE);

/** Undoes `permuteInPlace`. */
export const unpermuteInPlace = createSubstitution(
  PST_PERMUTATIVE_ENCODE_TABLE.map((_, byte, table) => table.indexOf(byte)),
);

/** A copy of the data with every byte replaced through the encode table. */
export function encodePstPermutativeData(data: Uint8Array): Uint8Array {
  const encoded = new Uint8Array(data);
  permuteInPlace(encoded);
  return encoded;
}

function createSubstitution(table: Uint8Array): (bytes: Uint8Array) => void {
  const replace = (byte: number) => table[byte] ?? 0;
  // Two bytes at once: every byte of an export or import goes through here.
  const pairs = Uint16Array.from(
    { length: 0x10000 },
    (_, pair) => replace(pair & 0xff) | (replace(pair >>> 8) << 8),
  );
  return (bytes) => {
    const words = new Uint32Array(bytes.buffer, bytes.byteOffset, bytes.length >>> 2);
    for (let i = 0; i < words.length; i++) {
      const word = words[i] ?? 0;
      words[i] = (pairs[word & 0xffff] ?? 0) | ((pairs[word >>> 16] ?? 0) << 16);
    }
    for (let i = words.length * 4; i < bytes.length; i++) bytes[i] = replace(bytes[i] ?? 0);
  };
}
