const MAXIMUM_REPORTED_RUN = 255;

/** Marks slots as in use; the highest bit of a byte is its first slot. */
export function markSlots(map: Uint8Array, firstSlot: number, slotCount: number): void {
  for (let slot = firstSlot; slot < firstSlot + slotCount; slot++) {
    map[slot >>> 3] = (map[slot >>> 3] ?? 0) | (0x80 >>> (slot & 7));
  }
}

export function countFreeSlots(map: Uint8Array): number {
  let free = 0;
  for (const byte of map) {
    for (let clear = ~byte & 0xff; clear !== 0; clear &= clear - 1) free++;
  }
  return free;
}

/** The longest run of free slots in a map, at most 255, so that it fits one byte. */
export function getMaximumContiguousFreeSlotCount(map: Uint8Array): number {
  let longest = 0;
  let run = 0;
  for (const byte of map) {
    if (byte === 0xff) {
      run = 0;
      continue;
    }
    for (let bit = 0x80; bit > 0; bit >>>= 1) {
      run = byte & bit ? 0 : run + 1;
      longest = Math.max(longest, run);
    }
    if (longest >= MAXIMUM_REPORTED_RUN) return MAXIMUM_REPORTED_RUN;
  }
  return longest;
}
