import { mkdir, mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { type Application, startApplication } from './support/startApplication.ts';
import { type Display, startDisplay } from './support/startDisplay.ts';

let display: Display;
let home: string;
let running: Application[] = [];

beforeAll(async () => {
  display = await startDisplay();
});

afterAll(() => display.stop());

beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), 'corvane-home-'));
});

afterEach(async () => {
  await Promise.all(running.map((application) => application.quit()));
  running = [];
  await rm(home, { recursive: true, force: true, maxRetries: 10 });
});

function start(options: Partial<Parameters<typeof startApplication>[0]> = {}): Application {
  const application = startApplication({ home, display: display.name, ...options });
  running.push(application);
  return application;
}

/** The page's end of the bridge, as its scripts see it. */
declare const NorVo: {
  invoke(namespace: string, method: string, args: unknown[]): Promise<unknown>;
  on(namespace: string, eventName: string, listener: () => void): () => void;
};

it('opens the sign-in window from an empty home directory, and logs how long it ran', async () => {
  const application = start();
  const page = await application.page('loginV2');
  // On a busy machine, the page can run before the display has sized its window.
  await expect.poll(() => page.evaluate(() => [innerWidth, innerHeight])).toEqual([400, 600]);

  const root = join(home, '.config/corvane-desktop-local');
  expect((await stat(root)).mode & 0o777).toBe(0o700);
  expect(await page.evaluate(() => NorVo.invoke('platform', 'getPlatform', []))).toBe('linux');
  await expect(page.evaluate(() => NorVo.invoke('platform', 'format', []))).rejects.toThrow();

  const pushed = page.evaluate(
    () => new Promise((resolve) => NorVo.on('currentWindow', 'maximize', () => resolve('heard'))),
  );
  await page.evaluate(() => NorVo.invoke('currentWindow', 'maximize', []));
  expect(await pushed).toBe('heard');

  const load = (path: string) =>
    page.evaluate(
      (url) =>
        fetch(url)
          .then((response) => response.status)
          .catch(() => 'refused'),
      path,
    );
  expect(await load('loginV2.html')).toBe(200);
  expect(await load('/dist/%2e%2e/package.json')).not.toBe(200);
  expect(await load('/dist/..%2fpackage.json')).toBe('refused');
  expect(await load('/src/main/index.ts')).toBe('refused');

  expect(await application.quit()).toBe(0);
  expect(await readFile(join(root, 'logs/main.log'), 'utf8')).toMatch(
    /app on quit\. time consume: \d+/,
  );
});

it('returns the bridge to the main frame of its own pages only', async () => {
  const application = start();
  const page = await application.page('loginV2');
  const inFrame = await page.evaluate(async () => {
    const frame = document.createElement('iframe');
    frame.srcdoc = '<p>A mail</p>';
    document.body.append(frame);
    await new Promise((resolve) => {
      frame.onload = resolve;
    });
    return Object.getOwnPropertyNames(frame.contentWindow).filter((name) => /norvo/i.test(name));
  });
  expect(inFrame).toEqual([]);
});

it('refuses a data directory that is gone, and creates nothing', async () => {
  const system = join(home, '.config/corvane-desktop-local-system');
  await mkdir(system, { recursive: true });
  const activePath = join(home, 'disk/CorvaneData');
  await writeFile(
    join(system, 'user-data-location.json'),
    JSON.stringify({ version: 1, activePath }),
  );
  // The user cancels the prompt to connect the disk.
  const application = start({ environment: { HOST_DIALOG_PROGRAM: '/bin/false' } });
  expect(await application.exited).toBe(1);
  expect(application.output()).toContain('USERDATA_MIGRATION_SOURCE_UNAVAILABLE');
  expect(await readdir(home)).toEqual(['.config']);
  expect(await readdir(join(home, '.config'))).toEqual(['corvane-desktop-local-system']);
});

it('hands a second start to the first', async () => {
  const first = start();
  await first.page('loginV2');
  const second = start({ arguments: ['corvanedesktop://notification/unknown'] });
  expect(await second.exited).toBe(0);
  await first.quit();
  expect(
    await readFile(join(home, '.config/corvane-desktop-local/logs/main.log'), 'utf8'),
  ).toContain('No route matched for path: /notification/unknown');
});

it('says in one line what to do without a display', async () => {
  const application = start({ display: undefined });
  expect(await application.exited).toBe(1);
  expect(application.output().trim().split('\n')).toEqual([expect.stringContaining('DISPLAY')]);
});
