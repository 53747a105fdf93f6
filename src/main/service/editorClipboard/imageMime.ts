/*
 * Finds an image's type from its content, trying short signatures first, then the AVIF and icon
 * structures, and last a full parse as SVG, the costliest check. Signatures are compared as
 * Latin-1 text, where one character is one byte.
 */
import sax from 'sax';

const textAt = (bytes: Buffer, start: number, end: number) => bytes.toString('latin1', start, end);

export function isAvif(bytes: Buffer): boolean {
  if (bytes.length < 16 || textAt(bytes, 4, 8) !== 'ftyp') return false;
  // A 32-bit size of 1 means that the real size follows as 64 bits, which moves the brands from
  // offset 8 to 16.
  const isLargeBox = bytes.readUInt32BE(0) === 1;
  const header = isLargeBox ? 16 : 8;
  const size = isLargeBox ? Number(bytes.readBigUInt64BE(8)) : bytes.readUInt32BE(0);
  // Brands are four bytes each, and the box must end before the data does, which also keeps the
  // loop below within the buffer.
  if (size < header + 8 || size >= bytes.length || (size - header) % 4 !== 0) return false;

  const isAvifBrand = (offset: number) => /^avi[fs]$/.test(textAt(bytes, offset, offset + 4));
  if (isAvifBrand(header)) return true;
  // The compatible brands follow the major brand and its version.
  for (let offset = header + 8; offset < size; offset += 4) if (isAvifBrand(offset)) return true;
  return false;
}

function isIcon(bytes: Buffer): boolean {
  if (bytes.length < 6 || bytes.readUInt32LE(0) !== 65_536) return false;
  const imageCount = bytes.readUInt16LE(4);
  // Each directory entry takes 16 bytes after the 6-byte header, and image data must follow.
  return imageCount > 0 && bytes.length > 6 + 16 * imageCount;
}

function isSvg(bytes: Buffer): boolean {
  const text = bytes.toString('utf8').trimStart();
  if (!text.startsWith('<')) return false;
  const topLevelNames: string[] = [];
  let depth = 0;
  const parser = sax.parser(true);
  parser.onopentag = ({ name }) => {
    if (depth++ === 0) topLevelNames.push(name);
  };
  parser.onclosetag = () => {
    depth--;
  };
  parser.onerror = (error) => {
    // Drawing programs declare entities of their own, which this parser does not read.
    if (!error.message.startsWith('Invalid character entity')) throw error;
    // The parser keeps its last error and would throw it at the next write or close unless
    // resumed.
    parser.resume();
  };
  try {
    parser.write(text).close();
  } catch {
    return false;
  }
  return topLevelNames.length === 1 && topLevelNames[0] === 'svg';
}

/** The image type by the bytes themselves, whatever the source claimed. */
export function imageMime(bytes: Buffer): string | undefined {
  const start = textAt(bytes, 0, 12);
  if (start.startsWith('\x89PNG\r\n\x1a\n')) return 'image/png';
  if (/^GIF8[79]a/.test(start)) return 'image/gif';
  if (start.startsWith('\xff\xd8\xff')) return 'image/jpeg';
  if (start.startsWith('RIFF') && start.slice(8) === 'WEBP') return 'image/webp';
  if (start.startsWith('BM')) return 'image/bmp';
  if (isAvif(bytes)) return 'image/avif';
  if (isIcon(bytes)) return 'image/x-icon';
  return isSvg(bytes) ? 'image/svg+xml' : undefined;
}
