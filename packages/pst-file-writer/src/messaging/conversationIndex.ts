/**
 * Encodes the place of a mail among conversations: its time to about 7 milliseconds, and a key of
 * its own, made from the store's key and the mail's node id.
 */
export function createConversationIndex(
  { createdAt, nodeId }: { createdAt: bigint; nodeId: number },
  storeKey: Uint8Array,
): Buffer {
  const index = Buffer.alloc(22);
  index.writeUInt8(1, 0);
  index.writeUIntBE(Number(BigInt.asUintN(40, createdAt >> 16n)), 1, 5);
  index.set(storeKey, 6);
  index.writeUInt32LE((index.readUInt32LE(18) ^ nodeId) >>> 0, 18);
  return index;
}
