/*
 * Checks the start of a PST file and extracts the layout, block encoding and tree offsets that
 * further reading needs. The order matters: the signature comes first, then the version picks the
 * layout, which tells how long the header must be and where its fields lie.
 */
import { GlobalErrCode } from 'corvane-err-utils';
import { fileLayouts, readId } from './fileLayout.ts';
import { check, PstFormatError } from './PstFormatError.ts';

export const MAX_HEADER_LENGTH = 564;

const VERSION_OFFSET = 10;

/** How the data of blocks is stored. */
export const Encoding = { None: 0, Permute: 1, Cyclic: 2 };

export type Header = ReturnType<typeof parseHeader>;

export function parseHeader(bytes: Buffer, actualFileSize: number) {
  if (bytes.toString('latin1', 0, 4) !== '!BDN') {
    throw new PstFormatError('The file is not a PST file', GlobalErrCode.PARSE_PST_NOT_A_PST_FILE);
  }
  const endsInHeader = 'The file ends within its header';
  check(bytes.length >= VERSION_OFFSET + 2, endsInHeader);
  const version = bytes.readUInt16LE(VERSION_OFFSET);
  const layout = fileLayouts.get(version);
  // An unknown version needs no length here, so it is reported below as unsupported, with encoding
  // -1, and not as a cut-off header.
  check(bytes.length >= (layout?.header.length ?? 0), endsInHeader);
  const encoding = layout ? bytes.readUInt8(layout.header.encoding) : -1;
  if (!layout || !Object.values(Encoding).includes(encoding)) {
    throw new PstFormatError(
      `Version ${version} with encoding ${encoding} is not supported`,
      GlobalErrCode.PARSE_PST_UNSUPPORTED_FORMAT,
    );
  }
  const fileSize = readId(bytes, layout.header.fileSize, layout);
  // A file longer than its header states is accepted.
  check(actualFileSize >= fileSize, `The file has ${actualFileSize} of ${fileSize} bytes`);
  return {
    layout,
    encoding,
    fileSize: actualFileSize,
    nodeTreeOffset: readId(bytes, layout.header.nodeTree, layout),
    blockTreeOffset: readId(bytes, layout.header.blockTree, layout),
  };
}
