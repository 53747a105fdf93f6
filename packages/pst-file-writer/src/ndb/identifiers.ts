const MAX_UINT64 = 2n ** 64n - 1n;
const MAX_UINT32 = 2 ** 32 - 1;

export function isUint64(value: bigint): boolean {
  return value >= 0n && value <= MAX_UINT64;
}

/** Whether a value can be the id of a node; 0 stands for the absence of one. */
export function isNodeId(value: number): boolean {
  return Number.isInteger(value) && value >= 1 && value <= MAX_UINT32;
}

/** Whether a value can be the id of a block; 0 stands for the absence of one. */
export function isBlockId(value: bigint): boolean {
  return value >= 4n && value % 2n === 0n && isUint64(value);
}

/** Whether a value can be the id of a block of the format's own making: a data or subnode tree. */
export function isInternalBlockId(value: bigint): boolean {
  return isBlockId(value) && value % 4n === 2n;
}
