import { PST_PERMUTATIVE_ENCODE_TABLE as first } from 'pst-file-writer/format';

/** The format's second substitution, which is its own inverse. */
const second = Buffer.from(
  '14530f56b3c87a9ceb65481716159f02cc547c83000d0c0ba262a876dbd9edc7' +
    'c5a4dcac8574d6d0a79bae9a967166c36399b8dd73928e847da55ed15d93b157' +
    '5150808952944f4e0a6bbc8d7f6e47464140440111cb033ff7f4e1a98f3c3af9' +
    'fbf0193082092ec99da08649ee6f4d6dc42d813425871b88aafc06a11238fd4c' +
    '4272641337246a757743ffe6b44b365ce4d8353d45b92cecb7312b290768a30e' +
    '697b189e2139be281a5b78f523ca2ab0af3efe048ce7e5983295d3f64ae8a6ea' +
    'e9f3d52f7020f21f0567ad5510cecde3273bdabad7c226d4911dd21c2233f8fa' +
    'f15aefcf90b68bb5bdc0bf08971e6ce261e0c6c159abbb58de5fdf60797eb28a',
  'hex',
);
const firstInverse = first.map((_, byte) => first.indexOf(byte));

/**
 * Decodes the data of a block, or encodes it: both are the same. Each byte is replaced in a way that
 * depends on its position and on the block's id.
 */
export function decodeCyclicInPlace(data: Uint8Array, blockId: number): void {
  const id = (blockId - (blockId % 2)) >>> 0;
  let key = (id ^ (id >>> 16)) & 0xffff;
  for (let index = 0; index < data.length; index++) {
    const [low, high] = [key & 0xff, key >>> 8];
    let byte = first[((data[index] ?? 0) + low) & 0xff] ?? 0;
    byte = second[(byte + high) & 0xff] ?? 0;
    byte = firstInverse[(byte - high) & 0xff] ?? 0;
    data[index] = byte - low;
    key = (key + 1) & 0xffff;
  }
}
