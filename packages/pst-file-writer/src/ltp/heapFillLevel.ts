/** The least free bytes of each level, from level 0 on. */
const LEAST_FREE_BYTE_LENGTHS = [
  3584, 2560, 2048, 1792, 1536, 1280, 1024, 768, 512, 256, 128, 64, 32, 16, 8, 0,
];

/** How full a heap page is, from 0 (much room) to 15: a hint for programs that add to the heap. */
export function getHeapFillLevel(freeByteLength: number): number {
  return LEAST_FREE_BYTE_LENGTHS.findIndex((least) => freeByteLength >= least);
}
