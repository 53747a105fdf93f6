/*
 * Runs the host in real processes and checks how they start, hand over, relaunch, quit and fail.
 * Before each test a small application script is written to a fresh folder, which also serves as
 * the home folder, so profiles of different tests never meet. `start` launches that script and
 * gathers its output; tests wait for the words it prints, send signals or messages, then compare
 * exit code and text. All tests share one display, except where a test replaces it.
 */
import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { afterAll, beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { type Display, startDisplay } from '../../../tests/e2e/support/startDisplay.ts';

const run = promisify(execFile);

let display: Display;
let folder: string;

beforeAll(async () => {
  display = await startDisplay();
});

afterAll(() => display.stop());

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'host-process-'));
  // The words "ready", "later" and "quit" are what the tests wait for. A message is an array whose
  // first element goes to `relaunch`; an empty array therefore relaunches without given arguments.
  await writeFile(
    join(folder, 'application.ts'),
    `import { startHost } from '${join(import.meta.dirname, 'index.ts')}';
    const host = await startHost({
      applicationPath: '.', applicationId: 'test-process', applicationName: 'Test', version: '1',
    });
    const window = await host.createWindow({ width: 200, height: 100, title: 'Test' });
    host.app.onSecondInstance((args, folder) => console.log('later', JSON.stringify([args, folder])));
    host.app.onQuit(async () => { await null; console.log('quit'); });
    process.on('message', ([args]) => { host.app.relaunch(args); void host.app.quit(); });
    console.log('ready', JSON.stringify(host.app.arguments));`,
  );
  // Vitest runs a returned function after each test. Retries help where ending processes still
  // write to the folder.
  return () => rm(folder, { recursive: true, force: true, maxRetries: 10 });
});

/**
 * `env` replaces itself with the command, so without a launcher the child's pid is the
 * application's and signals reach it directly. Absolute paths for `env` and Node let a test empty
 * PATH. The later spread of `environment` overrides the defaults.
 */
function start(args: string[] = [], environment: NodeJS.ProcessEnv = {}, launcher: string[] = []) {
  const command = [...launcher, process.execPath, join(folder, 'application.ts'), ...args];
  const child = spawn('/usr/bin/env', command, {
    cwd: folder,
    env: {
      ...process.env,
      HOME: folder,
      XDG_CONFIG_HOME: '',
      DISPLAY: display.name,
      ...environment,
    },
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
  });
  const output = { text: '' };
  for (const stream of [child.stdout, child.stderr]) {
    stream?.setEncoding('utf8').on('data', (part: string) => {
      output.text += part;
    });
  }
  // "close" comes only when the output pipes are closed too, so the text is complete by then. A
  // relaunched process that inherits the pipes delays it as well. The code is null after a fatal
  // signal.
  return { child, output, ended: once(child, 'close').then(([code]) => code) };
}

/** The browser processes that work for this test. */
async function findBrowsers(): Promise<string[]> {
  const { stdout } = await run('ps', ['-eo', 'pid,args']);
  return stdout.split('\n').filter((line) => line.includes(`${folder}/.config`));
}

it('hands a later start over, and a crash blocks no new one', async () => {
  const first = start();
  await vi.waitFor(() => expect(first.output.text).toContain('ready'));
  const profile = join(folder, '.config/test-process');
  // The mask drops the file type bits and leaves the permissions: access for the owner alone.
  expect((await stat(profile)).mode & 0o777).toBe(0o700);
  expect((await stat(join(profile, 'browser'))).mode & 0o777).toBe(0o700);
  // Without room on the disk, mapped files end the browser.
  expect(
    (await readdir(profile, { recursive: true })).filter((name) => /\.pma$/.test(name)),
  ).toEqual([]);

  // The space in the first argument shows that arguments arrive whole rather than split again.
  const second = start(['a b.eml', '--x']);
  expect([await second.ended, second.output.text]).toEqual([0, '']);
  const later = `later ${JSON.stringify([['a b.eml', '--x'], folder])}`;
  await vi.waitFor(() => expect(first.output.text).toContain(later));

  // SIGKILL leaves the process no chance to clean up, so the third start meets whatever the first
  // left behind.
  first.child.kill('SIGKILL');
  const third = start();
  await vi.waitFor(() => expect(third.output.text).toContain('ready'));
  third.child.kill('SIGTERM');
  expect([await third.ended, third.output.text]).toEqual([0, 'ready []\nquit\n']);
  await vi.waitFor(async () => expect(await findBrowsers()).toEqual([]));
  const preferences = await readFile(join(profile, 'browser/Default/Preferences'), 'utf8');
  expect(JSON.parse(preferences).profile.exit_type).toBe('Normal');
});

it('loses no start that comes while another begins or ends', async () => {
  // Either start may win. The loser's argument must then appear in the winner's output, as `later
  // [["1"]` or `later [["2"]`.
  const starts = [start(['1']), start(['2'])];
  const outputs = () => starts.map(({ output }) => output.text).join('');
  await vi.waitFor(() => expect(outputs()).toMatch(/later \[\["[12]"\]/));

  const first = starts.find(({ output }) => output.text.includes('ready'));
  first?.child.kill('SIGTERM');
  // Begins while the first is still quitting, and must become an application of its own instead of
  // handing over to one that ends.
  const next = start(['3']);
  await vi.waitFor(() => expect(next.output.text).toContain('ready ["3"]'));
  next.child.kill('SIGTERM');
  await next.ended;
});

it('quits in good order when its browser dies, and starts again when told to', async () => {
  const first = start();
  await vi.waitFor(() => expect(first.output.text).toContain('ready'));
  // Chromium's lock is a symbolic link to host name and pid. Host names may contain hyphens, so
  // the last part counts: "my-host-1234" gives 1234.
  const lock = await run('readlink', [join(folder, '.config/test-process/browser/SingletonLock')]);
  process.kill(Number(lock.stdout.trim().split('-').at(-1)), 'SIGKILL');
  expect([await first.ended, first.output.text]).toEqual([0, 'ready []\nquit\n']);

  const second = start(['mailto:ann@x.example', '--new']);
  await vi.waitFor(() => expect(second.output.text).toContain('ready'));
  // Relaunches with switches only: the mailto link has been opened already and must not return.
  second.child.send([]);
  await vi.waitFor(() => expect(second.output.text).toContain('ready ["--new"]'));
  const { stdout } = await run('ps', ['-eo', 'pid,args']);
  // The relaunched process is no child of this test, so its command line has to identify it. The
  // earlier one has the link between script and switch and doesn't match. `parseInt` reads the
  // leading pid and stops at the space.
  const again = stdout.split('\n').find((line) => line.includes(`${folder}/application.ts --new`));
  process.kill(Number.parseInt(again ?? '', 10), 'SIGINT');
  await second.ended;
  expect(second.output.text).toBe(
    'ready ["mailto:ann@x.example","--new"]\nquit\nready ["--new"]\nquit\n',
  );
  await vi.waitFor(async () => expect(await findBrowsers()).toEqual([]));
});

it('quits in good order when a logout takes the display, or comes before there is a connection', async () => {
  // A display of its own, as stopping the shared one would break the other tests.
  const ownDisplay = await startDisplay();
  const first = start([], { DISPLAY: ownDisplay.name });
  await vi.waitFor(() => expect(first.output.text).toContain('ready'));
  await ownDisplay.stop();
  expect([await first.ended, first.output.text]).toEqual([0, 'ready []\nquit\n']);

  // Accepts connections but never answers, which keeps the start waiting for its display.
  const silentDisplay = createServer().listen(0, '127.0.0.1');
  onTestFinished(() => void silentDisplay.close());
  await once(silentDisplay, 'listening');
  const { port } = silentDisplay.address() as AddressInfo;
  const browser = join(folder, 'browser');
  // Stands in for the browser: it leaves a mark once started, then blocks reading descriptor 3.
  await writeFile(browser, `#!/bin/sh\necho > ${folder}/started\ncat <&3`, { mode: 0o755 });
  // X display n listens on TCP port 6000 + n, so port 45000 becomes display 39000.
  const second = start([], { DISPLAY: `127.0.0.1:${port - 6000}`, CHROMIUM_PATH: browser });
  await vi.waitFor(() => stat(join(folder, 'started')));
  second.child.kill('SIGTERM');
  // No "quit" here, since the script had not yet registered its listener.
  expect([await second.ended, second.output.text]).toEqual([0, '']);
});

it.each([
  ['a display', { DISPLAY: '' }, 'No X display answers'],
  ['a display that answers', { DISPLAY: ':4711' }, 'No X display answers'],
  ['Chromium', { PATH: '', CHROMIUM_PATH: '' }, 'install the package "chromium"'],
])('says in one line that %s is missing', async (_what, environment, line) => {
  const { ended, output } = start([], environment);
  expect(await ended).toBe(1);
  expect(output.text).toContain(line);
  // One line also means that no stack trace reaches the terminal.
  expect(output.text.trim().split('\n')).toHaveLength(1);
});

it('tells a user who sees no terminal that the data folder is of no use', async () => {
  const dialog = join(folder, 'dialog');
  await writeFile(dialog, `#!/bin/sh\necho "$2" > ${folder}/shown`, { mode: 0o755 });
  // A plain file where a folder is needed makes it impossible to create the profile below it.
  await writeFile(join(folder, '.config'), 'no folder');
  const { ended } = start([], { HOST_DIALOG_PROGRAM: dialog });
  expect(await ended).toBe(1);
  expect(JSON.parse(await readFile(join(folder, 'shown'), 'utf8'))).toMatchObject({
    type: 'error',
    message: `The data folder can't be written to: ${folder}/.config/test-process`,
  });
});

it('waits until the user has read why Chromium opens no window', async () => {
  const dialog = join(folder, 'dialog');
  // The file appears only after a second; a process that ended without waiting for the dialog
  // would leave nothing to read.
  await writeFile(dialog, `#!/bin/sh\nsleep 1\necho "$2" > ${folder}/read`, { mode: 0o755 });
  const { ended } = start([], { CHROMIUM_PATH: '/bin/false', HOST_DIALOG_PROGRAM: dialog });
  expect(await ended).toBe(1);
  expect(await readFile(join(folder, 'read'), 'utf8')).toContain('Chromium ended before');
});

it('says that the disk is full where Chromium has no room for its files', async () => {
  const data = join(folder, '.config');
  await mkdir(data);
  // Puts a tiny file system over the data folder, then becomes the real command. The folder must
  // exist beforehand as mount point.
  const mount = `mount -t tmpfs -o size=600k none ${data} && exec "$@"`;
  // Mapping to root permits the mount without real root rights, and the separate mount namespace
  // hides it from other processes. The last "sh" fills `$0`, so that `$@` begins with Node.
  const launcher = ['unshare', '--map-root-user', '--mount', 'sh', '-c', mount, 'sh'];
  const dialog = { HOST_DIALOG_PROGRAM: '/bin/true' };
  const { ended, output } = start([], { CHROMIUM_PATH: '/bin/false', ...dialog }, launcher);
  expect(await ended).toBe(1);
  expect(output.text).toContain('The disk is full');
});
