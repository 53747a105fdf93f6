import { execFile } from 'node:child_process';
import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, it } from 'vitest';
import { builtApplication } from '../../../scripts/buildApplication.ts';
import { assembleApplication } from '../../../scripts/packaging/assembleApplication.ts';
import { writeDebianPackage } from '../../../scripts/packaging/writeDebianPackage.ts';
import { setUpTestDesktop } from '../support/desktop.ts';
import { inboxRows } from '../support/mainWindow.ts';

const desktop = setUpTestDesktop();
const run = promisify(execFile);

it('packs an application that runs without this checkout', async () => {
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
  expect((await run('dpkg-deb', ['--field', file, 'Version'])).stdout).toBe('1.2.0~rc.1\n');
  const root = join(desktop.home, 'installed');
  await run('dpkg-deb', ['--extract', file, root]);
  const entry = await readFile(
    join(root, 'usr/share/applications/corvane-desktop.desktop'),
    'utf8',
  );
  const command = /^Exec=(\S+) %U$/m.exec(entry)?.[1] ?? '';
  expect((await stat(join(root, 'opt/corvane-desktop', command))).mode & 0o777).toBe(0o755);

  const { page } = await desktop.startSignedIn({
    command: [join(root, 'opt/corvane-desktop', command)],
  });
  await inboxRows(page).first().waitFor();
});
