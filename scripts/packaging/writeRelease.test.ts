/*
 * Runs `writeRelease` on a one-file application with a throwaway key pair, then checks the result
 * from the files on disk, as a reader of the feed would. It calls the real `tar`, so that program
 * must be installed.
 */
import { createHash, createPublicKey, generateKeyPairSync, verify } from 'node:crypto';
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { writeRelease } from './writeRelease.ts';

it('signs what it packs, and refuses a key that no client knows', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'release-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const application = join(folder, 'application');
  await mkdir(application);
  await writeFile(join(application, 'a'), 'a');
  const { privateKey, publicKey } = generateKeyPairSync('ed25519');
  const spki = publicKey.export({ format: 'der', type: 'spki' }).toString('base64');
  const release = { application, version: '1.2.0-rc.1', privateKey, publicKey: spki };

  const path = await writeRelease({ ...release, feedFolder: join(folder, 'feed') });
  // The suffix `-rc.1` in the version decides the manifest's name.
  expect(path).toMatch(/feed\/linux\/\w+\/rc\.json$/);
  const manifest = JSON.parse(await readFile(path, 'utf8'));
  const archive = await readFile(join(dirname(path), manifest.path));
  const digest = createHash('sha256').update(archive).digest('hex');
  // Same fields, order and line breaks as in `writeRelease`; the signature covers exact bytes.
  // Size and digest come from the archive itself, not from the manifest's claims.
  const signed = Buffer.from(['1.2.0-rc.1', archive.length, digest].join('\n'));
  const signature = Buffer.from(manifest.signature, 'base64');
  expect(verify(null, signed, createPublicKey(privateKey), signature)).toBe(true);

  // `publicKey` still belongs to the first pair, so the two halves no longer match.
  const other = generateKeyPairSync('ed25519').privateKey;
  await expect(writeRelease({ ...release, privateKey: other, feedFolder: folder })).rejects.toThrow(
    "the key isn't the edition's",
  );
});
