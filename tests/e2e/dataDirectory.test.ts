/*
 * Moves the application's data to another folder through its settings, and checks what is left
 * when the move succeeds, is cancelled or crashes. Each test starts with openApplication, which
 * replaces the folder dialog by a script and hands back the step that begins the move. A move
 * restarts the application, so its pages are found by profile path and its processes through
 * /proc. The two disturbed moves add a large file first, because a small profile could be copied
 * before the test gets to disturb it.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { chmod, mkdir, rename, truncate, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import type { Page } from 'playwright-core';
import { afterEach, expect, it } from 'vitest';
import { builtApplication } from '../../scripts/buildApplication.ts';
import { setUpTestDesktop, signIn } from './support/desktop.ts';
import { accountButton, waitForMail } from './support/mainWindow.ts';
import { goToSettingsPage, openSettings } from './support/settings.ts';
import { type Application, until } from './support/startApplication.ts';

const desktop = setUpTestDesktop();

/** Ends the application, also when it has started itself again. */
function endApplication(): void {
  for (const { pid } of findProcesses()) process.kill(pid, 'SIGTERM');
}

afterEach(endApplication);

function findProcesses(): { pid: number; commandLine: string }[] {
  // The entries are separated by NUL and compared whole, so a home of /tmp/a does not match a
  // process whose home is /tmp/ab.
  const isOurs = (pid: string) =>
    readFileSync(`/proc/${pid}/environ`, 'utf8').split('\0').includes(`HOME=${desktop.home}`);
  return readdirSync('/proc').flatMap((pid) => {
    try {
      const commandLine = readFileSync(`/proc/${pid}/cmdline`, 'utf8');
      // The command line is checked first, so the environment, which other users' processes do not
      // let one read, is read for matching programs alone.
      const isApplication = commandLine.includes(builtApplication()) && isOurs(pid);
      return isApplication ? [{ pid: Number(pid), commandLine }] : [];
    } catch {
      return []; // Not a process, or none any more.
    }
  });
}

/** Signs in, and returns how to move the data into a folder. */
async function openApplication(): Promise<{
  application: Application;
  homePage: Page;
  folder: string;
  move(): Promise<void>;
}> {
  // The space in the name takes the path through a case where missing quotes would split it.
  const folder = join(desktop.home, 'My disk');
  await mkdir(folder);
  const program = join(desktop.home, 'answer');
  // Whatever the application asks, this program answers with the folder's path, as if the user had
  // picked it.
  await writeFile(program, `#!/bin/sh\necho '${folder}'`);
  await chmod(program, 0o755);
  const application = desktop.start({ environment: { HOST_DIALOG_PROGRAM: program } });
  const homePage = await signIn(application);
  await waitForMail(homePage);
  return {
    application,
    homePage,
    folder,
    async move() {
      await openSettings(homePage);
      await goToSettingsPage(homePage, 'Local data', 'Data folder');
      await homePage.getByRole('button', { name: 'Change location…' }).click();
      const confirm = homePage.getByRole('button', { name: 'Move and restart' });
      await confirm.waitFor();
      await confirm.click().catch(() => undefined); // The page may end before the click returns.
    },
  };
}

it('moves the data, and goes on there as if nothing had happened', async () => {
  const { application, homePage, folder, move } = await openApplication();
  await homePage.evaluate(() => localStorage.setItem('mark', 'kept'));
  await move();
  const target = join(folder, 'CorvaneData');
  const movedPage = await application.page('index', target);
  await accountButton(movedPage).waitFor();
  expect(await movedPage.evaluate(() => localStorage.getItem('mark'))).toBe('kept');
  await until('the end of the former folder', () => !existsSync(desktop.dataRoot));
  // The databases are opened below, so the application that now works on them has to be gone
  // first.
  endApplication();
  await application.exited;

  const databases = readdirSync(target, { recursive: true, encoding: 'utf8' }).filter((name) =>
    name.endsWith('.db'),
  );
  // Keeps the loop below from passing because it found no database to check.
  expect(databases.length).toBeGreaterThan(2);
  for (const name of databases) {
    const database = new Database(join(target, name), { readonly: true });
    expect(database.pragma('integrity_check', { simple: true })).toBe('ok');
    database.close();
  }

  // The disk is not connected; the user connects it and retries.
  await rename(folder, `${folder}, unplugged`);
  const program = join(desktop.home, 'connect');
  // Plays the user at the question about the missing folder: it first brings the folder back under
  // its old name and then answers 0, so the retry finds the data.
  await writeFile(program, `#!/bin/sh\nmv '${folder}, unplugged' '${folder}'\necho 0`);
  await chmod(program, 0o755);
  const environment = { HOST_DIALOG_PROGRAM: program };
  const next = desktop.start({ userDataPath: target, environment });
  await accountButton(await next.page('index')).waitFor();
  // The application must not have begun a new, empty profile at the old place while the folder was
  // away.
  expect(existsSync(desktop.dataRoot)).toBe(false);
});

/** Makes the move last long enough to be disturbed; the file takes no room until it is copied. */
async function addLargeFile(): Promise<void> {
  await writeFile(join(desktop.dataRoot, 'large'), '');
  // The file's size reads as 4,294,967,296 bytes, and the copy has to work through all of them.
  await truncate(join(desktop.dataRoot, 'large'), 4 * 1024 ** 3);
}

it('returns a move up when the user cancels it, and opens on the data as it was', async () => {
  const { application, folder, move } = await openApplication();
  await addLargeFile();
  await move();
  // The window that shows the move has a profile beside the data folder, outside what is being
  // copied.
  const profile = `${desktop.dataRoot}-system/migration-window`;
  const window = await application.page('userDataMigrationWindow', profile);
  await window.getByText('Copying your data').waitFor();
  // A start meanwhile leads to the move, not to the data.
  expect(await desktop.start().exited).toBe(0);
  await window.getByRole('button', { name: 'Cancel' }).click();
  const homePage = await application.page('index');
  await accountButton(homePage).waitFor();
  // The chosen folder itself stays, as the test made it; what the move had put into it must go.
  await until('an empty folder', () => readdirSync(folder).length === 0);
});

it('opens on the data as it was after a crash in the middle, and clears the half copy away', async () => {
  const { application, folder, move } = await openApplication();
  await addLargeFile();
  await move();
  await until('a copy', () => readdirSync(folder).some((name) => name.includes('.migrating-')));
  const mover = await until('the process that copies', () =>
    findProcesses().find(({ commandLine }) => commandLine.includes('data-migration=')),
  );
  process.kill(mover.pid, 'SIGKILL');
  await application.exited;
  // The half copy is still there after the crash, so it is the next start that has to clear it
  // away.
  expect(readdirSync(folder)).toHaveLength(1);

  const homePage = await desktop.start().page('index');
  await accountButton(homePage).waitFor();
  await until('an empty folder', () => readdirSync(folder).length === 0);
});
