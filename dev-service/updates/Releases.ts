import { createHash, createPrivateKey, sign } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { z } from 'zod';

/** Its public half is in the edition for development, which updates from this machine only. */
const signingKey = createPrivateKey({
  key: Buffer.from('MC4CAQAwBQYDK2VwBCIEIHps6B216u9dD+PNf5nxcD9Myp9msTLxXuoB6C/28EZ3', 'base64'),
  format: 'der',
  type: 'pkcs8',
});

/** Signs what a client installs; the path may differ between mirrors. */
const signRelease = ({ version, size, sha256 }: Pick<Release, 'version' | 'size' | 'sha256'>) =>
  sign(null, Buffer.from([version, size, sha256].join('\n')), signingKey).toString('base64');

export const publishedRelease = z.object({
  version: z.string(),
  /** A gzipped tar of an application folder: `build`, `dist` and `resources`. */
  packageFile: z.string(),
  /** Serves something other than what the feed describes. */
  damage: z.enum(['tampered', 'truncated', 'unsigned']).optional(),
  bytesPerSecond: z.number().int().positive().optional(),
});

export interface Release {
  version: string;
  size: number;
  sha256: string;
  signature: string;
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
    const described = { version, size: content.length, sha256 };
    const signature = signRelease(damage === 'unsigned' ? { ...described, size: 1 } : described);
    this.latest = { ...described, signature, served, bytesPerSecond };
  }
}
