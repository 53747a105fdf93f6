/*
 * Publishes a repacked build as a newer release on the test service and follows the updater from
 * download to restart. The single test goes through cancelled, damaged and good downloads, then
 * starts the application under several failures to see which version runs next. Downloaded
 * versions and accounts stay in the test's home between starts, so each step depends on the ones
 * before it. `expectUpdated` ends the process it checks, which leaves the way clear for the next
 * start.
 */
import { chmod, glob, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import packageJson from '../../../package.json' with { type: 'json' };
import { builtApplication } from '../../../scripts/buildApplication.ts';
import { assembleApplication } from '../../../scripts/packaging/assembleApplication.ts';
import { writeArchive } from '../../../scripts/packaging/writeRelease.ts';
import { setUpTestDesktop } from '../support/desktop.ts';
import { callBridge } from './support.ts';

const desktop = setUpTestDesktop();
const version = '9.1.0';

/** Packs this very build as a later release. */
async function packRelease(): Promise<string> {
  const folder = join(desktop.home, 'release');
  await assembleApplication(join(builtApplication(), '../../..'), folder);
  // The built scripts contain the version as a quoted string. Matching the quotes too leaves
  // longer strings that merely contain the number unchanged.
  for await (const file of glob(join(folder, 'build/main/*.js'))) {
    await writeFile(
      file,
      (await readFile(file, 'utf8')).replaceAll(`"${packageJson.version}"`, `"${version}"`),
    );
  }
  await writeArchive(folder, `${folder}.tar.gz`);
  return `${folder}.tar.gz`;
}

it('downloads an update, refuses damaged ones, and runs the good one from then on', async () => {
  const release = { version, packageFile: await packRelease() };
  const { publishUpdate } = desktop.service.control;
  const application = desktop.start();
  const page = await application.page('loginV2');
  async function check(title: string) {
    await callBridge(page, 'appMenu', 'activate', 'checkForUpdate');
    const updater = await application.page('updaterWindow');
    await updater.getByRole('heading', { name: title }).waitFor();
    return { updater, press: (name: string) => updater.getByRole('button', { name }).click() };
  }
  const available = `Version ${version} is available`;

  // Nothing has been published yet, so this check must find no update.
  await check("You're up to date");
  // The low rate keeps the download running long enough to see its progress and cancel it.
  publishUpdate({ ...release, bytesPerSecond: 20_000 });
  const slow = await check(available);
  await slow.press('Download');
  await slow.updater.getByText(/KB of /).waitFor();
  // The wait for the closing window starts together with the click, because an event fired before
  // anyone waits would be missed.
  await Promise.all([slow.updater.waitForEvent('close'), slow.press('Cancel')]);
  expect(await callBridge(page, 'updater', 'getCurrentState')).toMatchObject({ state: 'Idle' });

  for (const damage of ['tampered', 'truncated'] as const) {
    publishUpdate({ ...release, damage });
    const { updater, press } = await check(available);
    await press('Download');
    await updater.getByText('The download is damaged').waitFor();
    // A refused download must leave no version folder behind, or a later start could pick it up.
    expect(await Array.fromAsync(glob(join(desktop.home, '.local/share/*/versions/*')))).toEqual(
      [],
    );
  }

  publishUpdate(release);
  const good = await check(available);
  await good.press('Download');
  await Promise.all([page.waitForEvent('close'), good.press('Restart now')]);
  async function expectUpdated(running: typeof application) {
    const updated = await running.page('loginV2');
    await updated.getByRole('button', { name: 'Continue' }).waitFor();
    expect(await callBridge(updated, 'updater', 'getCurrentState')).toMatchObject({
      currentVersion: version,
    });
    await updated.getByRole('button', { name: 'Close' }).click();
    await running.exited;
  }
  // The same handle is used across the restart, so this checks the process that took over; the
  // next line checks a start from scratch.
  await expectUpdated(application);
  await expectUpdated(desktop.start());

  // Who quits before there is a window, here because the accounts can't be read, keeps the version.
  const accounts = join(desktop.dataRoot, 'account.db');
  // The text is no database, and with the copy beside it removed as well, no readable accounts are
  // left. The script then answers the dialog with 1, and the application quits with code 0.
  await writeFile(accounts, 'x'.repeat(8192));
  await rm(`${accounts}-copy`, { force: true });
  const quit = join(desktop.home, 'quit');
  await writeFile(quit, '#!/bin/sh\necho 1');
  await chmod(quit, 0o755);
  expect(await desktop.start({ environment: { HOST_DIALOG_PROGRAM: quit } }).exited).toBe(0);
  // Removing the unreadable file lets the next start reach the sign-in page again.
  await rm(accounts);
  await expectUpdated(desktop.start());

  // So does who has no room for the accounts.
  const mount = `mount -t tmpfs -o size=16k none "$HOME/.config" && exec "$@"`;
  // The mount covers the configuration folder with a 16 KB file system, visible only in this
  // process's own namespace. The last `sh` fills `$0`, so the application's command line becomes
  // `$@`, which `exec` runs in place of the shell.
  const refused = desktop.start({
    launcher: ['unshare', '--map-root-user', '--mount', 'sh', '-c', mount, 'sh'],
    environment: { HOST_DIALOG_PROGRAM: '/bin/true' },
  });
  expect(await refused.exited).toBe(1);
  expect(refused.output()).toContain('The disk is full');
  await expectUpdated(desktop.start());

  // A version that ends before it has a window is passed over at the next start.
  const [script = ''] = await Array.fromAsync(
    glob(join(desktop.home, `.local/share/*/versions/${version}/build/main/index.js`)),
  );
  // The downloaded version now ends at once with code 1. The first start runs into that, and the
  // second must come up as the version in package.json.
  await writeFile(script, 'process.exit(1);');
  await desktop.start().exited;
  const former = await desktop.start().page('loginV2');
  expect(await callBridge(former, 'updater', 'getCurrentState')).toMatchObject({
    currentVersion: packageJson.version,
  });
});
