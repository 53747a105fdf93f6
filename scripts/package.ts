// Packs the client for users: a Debian package, and a release for the update feed. CORVANE_EDITION
// names the edition, "standard" by default; CORVANE_RELEASE_KEY is the file of the private key (PEM)
// whose public half stands in the edition.
import { createPrivateKey } from 'node:crypto';
import { mkdir, readFile, rm } from 'node:fs/promises';
import { join, relative } from 'node:path';
import packageJson from '../package.json' with { type: 'json' };
import { buildApplication } from './buildApplication.ts';
import { getRunFolder } from './getRunFolder.ts';
import { assembleApplication } from './packaging/assembleApplication.ts';
import { writeDebianPackage } from './packaging/writeDebianPackage.ts';
import { writeRelease } from './packaging/writeRelease.ts';

const name = process.env.CORVANE_EDITION ?? 'standard';
const { edition } = await import(`../src/common/customConfig/editions/${name}.ts`);
const { version } = packageJson;
const { CORVANE_RELEASE_KEY: keyFile } = process.env;
const privateKey = keyFile ? createPrivateKey(await readFile(keyFile)) : undefined;

const work = getRunFolder('.local/packages');
const built = join(work, 'built');
const application = join(work, 'application');
const outputFolder = join(import.meta.dirname, '../release', name);
const show = (path: string) => console.log(relative(process.cwd(), path));

await buildApplication(name, built);
await assembleApplication(built, application);
await rm(outputFolder, { recursive: true, force: true });
await mkdir(outputFolder, { recursive: true });
show(
  await writeDebianPackage({
    application,
    version,
    scheme: edition.scheme,
    productName: edition.package.productNameEn,
    outputFolder,
  }),
);

if (privateKey && edition.update) {
  const { publicKey } = edition.update;
  const feedFolder = join(outputFolder, 'feed');
  show(await writeRelease({ application, version, privateKey, publicKey, feedFolder }));
} else if (edition.update) {
  console.log('No release for the update feed: CORVANE_RELEASE_KEY names no key to sign it with.');
}
