import { GlobalErrCode } from 'corvane-err-utils';
import { check, PstFormatError } from './PstFormatError.ts';

export const HEADER_BYTE_LENGTH = 564;

/** Sizes and offsets in which the two generations of the format differ. */
const unicodeLayout = {
  idSize: 8,
  header: { fileSize: 184, nodeTree: 224, blockTree: 240, encoding: 513 },
  page: { entryCount: 488, trailer: 496, checksum: 500 },
  blockTrailer: { size: 16, checksum: 4 },
  subnodeHeaderSize: 8,
};

export type Layout = typeof unicodeLayout;

const ansiLayout: Layout = {
  idSize: 4,
  header: { fileSize: 168, nodeTree: 188, blockTree: 196, encoding: 461 },
  page: { entryCount: 496, trailer: 500, checksum: 508 },
  blockTrailer: { size: 12, checksum: 8 },
  subnodeHeaderSize: 4,
};

const layoutsByVersion = new Map([
  [14, ansiLayout],
  [15, ansiLayout],
  [21, unicodeLayout],
  [23, unicodeLayout],
]);

const Encoding = { None: 0, Permute: 1 };

/** Reads a block id or a file offset. Both stay far below 2^53. */
export function readId({ idSize }: Layout, bytes: Buffer, offset: number): number {
  const low = bytes.readUInt32LE(offset);
  return idSize === 4 ? low : low + bytes.readUInt32LE(offset + 4) * 2 ** 32;
}

export type Header = ReturnType<typeof parseHeader>;

export function parseHeader(bytes: Buffer, actualFileSize: number) {
  if (bytes.toString('latin1', 0, 4) !== '!BDN') {
    throw new PstFormatError('The file is not a PST file', GlobalErrCode.PARSE_PST_NOT_A_PST_FILE);
  }
  check(bytes.length === HEADER_BYTE_LENGTH, 'The file ends within its header');
  const version = bytes.readUInt16LE(10);
  const layout = layoutsByVersion.get(version);
  const encoding = layout && bytes.readUInt8(layout.header.encoding);
  if (!layout || (encoding !== Encoding.None && encoding !== Encoding.Permute)) {
    throw new PstFormatError(
      `Version ${version} with encoding ${encoding} is not supported`,
      GlobalErrCode.PARSE_PST_UNSUPPORTED_FORMAT,
    );
  }
  const fileSize = readId(layout, bytes, layout.header.fileSize);
  check(actualFileSize >= fileSize, `The file has ${actualFileSize} of ${fileSize} bytes`);
  return {
    layout,
    fileSize: actualFileSize,
    isPermuted: encoding === Encoding.Permute,
    nodeTreeOffset: readId(layout, bytes, layout.header.nodeTree),
    blockTreeOffset: readId(layout, bytes, layout.header.blockTree),
  };
}
