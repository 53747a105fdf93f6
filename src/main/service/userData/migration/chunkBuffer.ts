/** So much of a file is read at once; a cancelled step ends after it at the latest. */
const chunkBytes = 1024 * 1024;

// Making a new one for each of many small files would take longer than reading them.
const spareBuffers: Buffer[] = [];

/** Lends a buffer for one chunk to an operation. */
export async function withChunkBuffer<T>(use: (buffer: Buffer) => Promise<T>): Promise<T> {
  const buffer = spareBuffers.pop() ?? Buffer.allocUnsafeSlow(chunkBytes);
  try {
    return await use(buffer);
  } finally {
    spareBuffers.push(buffer);
  }
}
