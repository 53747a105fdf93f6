/** Where things are. Files from before 2003 (ANSI) store ids and offsets in 4 bytes. */
export interface FileLayout {
  idSize: 4 | 8;
  header: {
    length: number;
    fileSize: number;
    nodeTree: number;
    blockTree: number;
    encoding: number;
  };
  /** The checksum is of everything before the trailer. */
  indexPage: { counts: number; trailer: number; checksum: number };
  blockTrailer: { length: number; checksum: number; id: number };
  subnodesHeaderSize: number;
  maxBlockLength: number;
}

const ansiLayout: FileLayout = {
  idSize: 4,
  header: { length: 512, fileSize: 168, nodeTree: 188, blockTree: 196, encoding: 461 },
  indexPage: { counts: 496, trailer: 500, checksum: 508 },
  blockTrailer: { length: 12, checksum: 8, id: 4 },
  subnodesHeaderSize: 4,
  maxBlockLength: 8180,
};

const unicodeLayout: FileLayout = {
  idSize: 8,
  header: { length: 564, fileSize: 184, nodeTree: 224, blockTree: 240, encoding: 513 },
  indexPage: { counts: 488, trailer: 496, checksum: 500 },
  blockTrailer: { length: 16, checksum: 4, id: 8 },
  subnodesHeaderSize: 8,
  maxBlockLength: 8176,
};

/** By the version in the file's header. */
export const fileLayouts: ReadonlyMap<number, FileLayout> = new Map([
  [14, ansiLayout],
  [15, ansiLayout],
  [21, unicodeLayout],
  [23, unicodeLayout],
]);

/** Reads a block id or a file offset. Both stay far below 2^53. */
export function readId(bytes: Buffer, offset: number, { idSize }: FileLayout): number {
  const low = bytes.readUInt32LE(offset);
  return idSize === 4 ? low : low + bytes.readUInt32LE(offset + 4) * 2 ** 32;
}
