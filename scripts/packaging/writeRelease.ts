import { execFile } from 'node:child_process';
import { createHash, createPublicKey, type KeyObject, sign } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { mkdir, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { promisify } from 'node:util';
import { getPackageArch, getUpdateChannel } from '../../src/main/updater/feedNames.ts';

/** Packs what an installed client downloads as an update. */
export async function writeArchive(application: string, path: string): Promise<void> {
  const owner = ['--owner=0', '--group=0', '--sort=name'];
  await promisify(execFile)('tar', ['-czf', path, ...owner, '-C', application, '.']);
}

/**
 * Writes the archive and its signed manifest into a folder whose content is uploaded to the update
 * feed as it is. Returns the manifest's path.
 */
export async function writeRelease({
  application,
  version,
  privateKey,
  publicKey,
  feedFolder,
}: {
  application: string;
  version: string;
  privateKey: KeyObject;
  /** The one in the edition, as SPKI in Base64. */
  publicKey: string;
  feedFolder: string;
}): Promise<string> {
  const ownPublicKey = createPublicKey(privateKey).export({ format: 'der', type: 'spki' });
  if (ownPublicKey.toString('base64') !== publicKey) {
    throw new Error("No client would install this release: the key isn't the edition's.");
  }
  const folder = join(feedFolder, process.platform, getPackageArch(process.platform, process.arch));
  await mkdir(folder, { recursive: true });
  const path = `corvane-desktop-${version}.tar.gz`;
  await writeArchive(application, join(folder, path));

  const { size } = await stat(join(folder, path));
  const hash = createHash('sha256');
  await pipeline(createReadStream(join(folder, path)), hash);
  const sha256 = hash.digest('hex');
  const signature = sign(null, Buffer.from([version, size, sha256].join('\n')), privateKey);
  const manifest = { version, path, size, sha256, signature: signature.toString('base64') };
  const manifestPath = join(folder, `${getUpdateChannel(version)}.json`);
  await writeFile(manifestPath, `${JSON.stringify(manifest, undefined, 2)}\n`);
  return manifestPath;
}
