/*
 * Builds a Debian package from the built application, unpacks it into the test's home folder and
 * starts the application from there. While it runs, the test changes the unpacked files as an
 * upgrade would, then checks that the settings still open. Each step works on the output of the
 * one before, so their order is fixed.
 */
import { execFile } from 'node:child_process';
import { readFile, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, it } from 'vitest';
import { builtApplication } from '../../../scripts/buildApplication.ts';
import { assembleApplication } from '../../../scripts/packaging/assembleApplication.ts';
import { writeDebianPackage } from '../../../scripts/packaging/writeDebianPackage.ts';
import { setUpTestDesktop } from '../support/desktop.ts';
import { inboxRows } from '../support/mainWindow.ts';
import { openSettings } from '../support/settings.ts';
import { until } from '../support/startApplication.ts';

const desktop = setUpTestDesktop();
const run = promisify(execFile);

it('packs an application that runs without this checkout, and while another version replaces it', async () => {
  const application = join(desktop.home, 'application');
  await assembleApplication(join(builtApplication(), '../../..'), application);
  const file = await writeDebianPackage({
    application,
    version: '1.2.0-rc.1',
    scheme: 'corvanedesktop',
    productName: 'CorVane',
    outputFolder: desktop.home,
    compression: 1,
  });
  // In Debian versions a tilde sorts before the end of the string, so 1.2.0~rc.1 counts as older
  // than 1.2.0 and the final release can replace it.
  expect((await run('dpkg-deb', ['--field', file, 'Version'])).stdout).toBe('1.2.0~rc.1\n');
  const root = join(desktop.home, 'installed');
  await run('dpkg-deb', ['--extract', file, root]);
  const entry = await readFile(
    join(root, 'usr/share/applications/corvane-desktop.desktop'),
    'utf8',
  );
  const command = /^Exec=(\S+) %u$/m.exec(entry)?.[1] ?? '';
  // The mask drops the file type bits and leaves the permissions, which must let every user run
  // the program.
  expect((await stat(join(root, 'opt/corvane-desktop', command))).mode & 0o777).toBe(0o755);

  const { page } = await desktop.startSignedIn({
    command: [join(root, 'opt/corvane-desktop', command)],
  });
  await inboxRows(page).first().waitFor();

  // As dpkg does it: new files appear beside the old ones, which go once all are there.
  const installed = join(root, 'opt/corvane-desktop');
  // The application reacts to this file by keeping a copy of its own files. The log line has to
  // appear before the folders go, or the deletion could overtake the copy.
  await writeFile(join(installed, 'build/main/index.js.dpkg-new'), '');
  await until('the copy', async () =>
    (await readFile(join(desktop.dataRoot, 'logs/main.log'), 'utf8')).includes(
      'has kept its files',
    ),
  );
  for (const name of ['build', 'dist', 'resources']) {
    await rm(join(installed, name), { recursive: true });
  }
  await openSettings(page);
});
