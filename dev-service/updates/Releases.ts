import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { z } from 'zod';

export const publishedRelease = z.object({
  version: z.string(),
  /** A gzipped tar of an application folder: `build`, `dist` and `resources`. */
  packageFile: z.string(),
  /** Serves something other than what the feed describes. */
  damage: z.enum(['tampered', 'truncated']).optional(),
  bytesPerSecond: z.number().int().positive().optional(),
});

export interface Release {
  version: string;
  size: number;
  sha256: string;
  served: Buffer;
  bytesPerSecond: number | undefined;
}

/** The client version that the update feed offers. It lasts as long as the service runs. */
export class Releases {
  latest: Release | undefined;

  publish({
    version,
    packageFile,
    damage,
    bytesPerSecond,
  }: z.output<typeof publishedRelease>): void {
    const content = readFileSync(packageFile);
    const sha256 = createHash('sha256').update(content).digest('hex');
    // A byte of the gzip header's time stamp: the archive still unpacks, only its digest tells.
    if (damage === 'tampered') content.writeUInt8(content.readUInt8(4) ^ 1, 4);
    const served = damage === 'truncated' ? content.subarray(0, content.length >> 1) : content;
    this.latest = { version, size: content.length, sha256, served, bytesPerSecond };
  }
}
