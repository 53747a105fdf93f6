import { GlobalErrCode } from 'corvane-err-utils';
import { check, PstFormatError } from './PstFormatError.ts';

export const HEADER_BYTE_LENGTH = 564;
export const ID_SIZE = 8;

/** Older (ANSI) files have another layout, and don't say in which code page folders are named. */
const UNICODE_VERSIONS = [21, 23];
const Offset = { version: 10, fileSize: 184, nodeTree: 224, blockTree: 240, encoding: 513 };
const Encoding = { None: 0, Permute: 1 };

/** Reads a block id or a file offset. Both stay far below 2^53. */
export function readId(bytes: Buffer, offset: number): number {
  return bytes.readUInt32LE(offset) + bytes.readUInt32LE(offset + 4) * 2 ** 32;
}

export type Header = ReturnType<typeof parseHeader>;

export function parseHeader(bytes: Buffer, actualFileSize: number) {
  if (bytes.toString('latin1', 0, 4) !== '!BDN') {
    throw new PstFormatError('The file is not a PST file', GlobalErrCode.PARSE_PST_NOT_A_PST_FILE);
  }
  check(bytes.length === HEADER_BYTE_LENGTH, 'The file ends within its header');
  const version = bytes.readUInt16LE(Offset.version);
  const encoding = bytes.readUInt8(Offset.encoding);
  if (!UNICODE_VERSIONS.includes(version) || !Object.values(Encoding).includes(encoding)) {
    throw new PstFormatError(
      `Version ${version} with encoding ${encoding} is not supported`,
      GlobalErrCode.PARSE_PST_UNSUPPORTED_FORMAT,
    );
  }
  const fileSize = readId(bytes, Offset.fileSize);
  check(actualFileSize >= fileSize, `The file has ${actualFileSize} of ${fileSize} bytes`);
  return {
    fileSize: actualFileSize,
    isPermuted: encoding === Encoding.Permute,
    nodeTreeOffset: readId(bytes, Offset.nodeTree),
    blockTreeOffset: readId(bytes, Offset.blockTree),
  };
}
