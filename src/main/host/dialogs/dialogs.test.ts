import { execFile } from 'node:child_process';
import { chmod, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Display, startDisplay } from '../../../../tests/e2e/support/startDisplay.ts';
import { findDialogs } from './findDialogs.ts';
import { kdialog } from './kdialog.ts';
import { zenity } from './zenity.ts';

const run = promisify(execFile);
let folder: string;
let display: Display;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'host-dialogs-'));
  display = await startDisplay();
});

afterAll(async () => {
  await display.stop();
  await rm(folder, { recursive: true, force: true, maxRetries: 10 });
});

it('asks the user through the dialog program of the desktop', async () => {
  const environment = {
    ...process.env,
    DISPLAY: display.name,
    XDG_CURRENT_DESKTOP: 'GNOME',
    // Systems name locales that aren't installed, and the program then reads nothing but ASCII.
    LC_ALL: 'nowhere.UTF-8',
  };
  const { dialogs } = findDialogs(environment);
  const press = async (title: string, ...keys: string[]) => {
    const find = ['search', '--sync', '--onlyvisible', '--name', title];
    await run('xdotool', [...find, 'windowactivate', '--sync'], { env: environment });
    await run('xdotool', ['key', '--delay', '60', ...keys], { env: environment });
  };
  const box = {
    type: 'question' as const,
    title: '--title',
    message: '--help C:\\new <b>\n& "more" $(id) 保存しますか？',
    buttons: ['--cancel', 'Keep', 'Delete'],
    defaultId: 2,
    cancelId: 0,
  };
  const responses: number[] = [];
  for (const [key, defaultId] of [
    ['Return', 2],
    ['Escape', 2],
    ['Return', 0],
    ['space', 0],
  ] as const) {
    const response = dialogs.showMessageBox({ ...box, defaultId });
    await press('^--title$', key);
    responses.push(await response);
  }
  expect(responses).toEqual([2, 0, 0, 0]);

  await writeFile(join(folder, 'a b.txt'), '');
  const paths = dialogs.showOpenDialog({ title: 'Choose', defaultPath: join(folder, 'a b.txt') });
  await press('^Choose$', 'Return');
  expect(await paths).toEqual([join(folder, 'a b.txt')]);
  const save = dialogs.showSaveDialog({ title: 'Save', defaultPath: join(folder, 'new.eml') });
  await press('^Save$', 'Escape');
  expect(await save).toBeUndefined();
});

it.each([
  ['zenity', zenity, { code: 1, output: 'Keep\n' }, { code: 0, output: '' }],
  ['kdialog', kdialog, { code: 0, output: '1\n' }, { code: 0, output: '0\n' }],
])('%s tells every button apart', (_name, program, keepPressed, quitPressed) => {
  const box = {
    type: 'warning' as const,
    title: 'T',
    message: 'M',
    buttons: ['Cancel', 'Keep', 'Delete'],
    defaultId: 2,
    cancelId: 0,
  };
  expect(program.readButton(box, keepPressed)).toBe(1);
  expect(program.readButton(box, { code: 1, output: '' })).toBe(0);

  const startsOnCancel = { ...box, buttons: ['Quit', 'Keep'], defaultId: 1, cancelId: 1 };
  expect(program.readButton(startsOnCancel, quitPressed)).toBe(0);
  expect(program.readButton(startsOnCancel, { code: 1, output: '' })).toBe(1);
});

it("lets a test's program respond", async () => {
  const program = join(folder, 'answer');
  await writeFile(
    program,
    `#!/bin/sh\necho "$LANGUAGE $@" >> '${folder}/asked'\n[ "$1" = open ] && echo '/tmp/a b' || echo 1`,
  );
  await chmod(program, 0o755);
  const { dialogs } = findDialogs({ ...process.env, HOST_DIALOG_PROGRAM: program });
  expect(await dialogs.showMessageBox({ title: 'T', message: 'M', buttons: ['A', 'B'] })).toBe(1);
  dialogs.language = 'ja_JP';
  expect(await dialogs.showOpenDialog({ title: 'T' })).toEqual(['/tmp/a b']);
  const [first, second] = (await readFile(join(folder, 'asked'), 'utf8')).split('\n');
  expect(first).toContain('"message":"M"');
  expect(second).toMatch(/^ja_JP /);
});

it('closes an open question when the application ends', async () => {
  const program = join(folder, 'waiting');
  const pidFile = join(folder, 'pid');
  await writeFile(
    program,
    `#!/bin/sh\necho $$ > '${pidFile}.new'\nmv '${pidFile}.new' '${pidFile}'\nexec sleep 60`,
  );
  await chmod(program, 0o755);
  const application = `
    import { existsSync } from 'node:fs';
    import { findDialogs } from '${join(import.meta.dirname, 'findDialogs.ts')}';
    void findDialogs(process.env).dialogs.showMessageBox({ title: 'T', message: 'M', buttons: ['A'] });
    setInterval(() => existsSync('${pidFile}') && process.exit(), 20);`;
  const env = { ...process.env, HOST_DIALOG_PROGRAM: program };
  await run(process.execPath, ['--input-type=module-typescript', '--eval', application], { env });
  const pid = Number(await readFile(pidFile, 'utf8'));
  await expect.poll(() => isRunning(pid)).toBe(false);
});

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}
