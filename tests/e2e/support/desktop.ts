import { chmod, mkdir, mkdtemp, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sampleEmail, seedSignedInProfile } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach } from 'vitest';
import { type DevService, startDevService } from '../../../dev-service/index.ts';
import { type Application, startApplication, until } from './startApplication.ts';
import { type Display, startDisplay } from './startDisplay.ts';
import { takeApplicationSlot } from './takeApplicationSlot.ts';

/** A user at a desktop of their own, with a mail service that knows them. */
export interface TestDesktop {
  home: string;
  /** The value of DISPLAY. */
  display: string;
  /** Where the application keeps its data. */
  dataRoot: string;
  service: DevService;
  /** Starts the application as a file manager or a browser does, too. */
  start(options?: Partial<Parameters<typeof startApplication>[0]>): Application;
  /** Starts the application with these accounts (by default the sample one) already signed in. */
  startSignedIn(
    options?: Parameters<TestDesktop['start']>[0] & { accounts?: readonly string[] },
  ): Promise<{ application: Application; page: Page }>;
  /** Ends the service and returns how to bring it back. */
  stopService(): Promise<() => Promise<void>>;
}

/** Sets up a new desktop and mail service for each test of a file. */
export function setUpTestDesktop({ screenSize }: { screenSize?: string } = {}): TestDesktop {
  let display: Display;
  let running: Application[];
  let isServiceRunning: boolean;
  const desktop = {} as TestDesktop;

  beforeAll(async () => {
    display = await startDisplay(screenSize);
    desktop.display = display.name;
  });
  afterAll(() => display.stop());

  beforeEach(takeApplicationSlot, 30 * 60_000);
  beforeEach(async () => {
    running = [];
    desktop.home = await mkdtemp(join(tmpdir(), 'corvane-home-'));
    desktop.dataRoot = join(desktop.home, '.config/corvane-desktop-local');
    const dataDirectory = join(desktop.home, 'service');
    desktop.service = await startDevService({ dataDirectory });
    isServiceRunning = true;
    const port = Number(new URL(desktop.service.url).port);
    desktop.start = ({ environment, ...options } = {}) => {
      const application = startApplication({
        home: desktop.home,
        display: display.name,
        environment: {
          CORVANE_DEV_SERVICE_URL: desktop.service.url,
          NODE_EXTRA_CA_CERTS: desktop.service.certificateFile,
          ...environment,
        },
        ...options,
      });
      running.push(application);
      return application;
    };
    desktop.startSignedIn = async ({ accounts = [sampleEmail], ...options } = {}) => {
      await seedSignedInProfile(desktop.service, desktop.dataRoot, accounts);
      const application = desktop.start(options);
      return { application, page: await application.page('index') };
    };
    desktop.stopService = async () => {
      await desktop.service.stop();
      isServiceRunning = false;
      return async () => {
        desktop.service = await startDevService({ dataDirectory, port });
        isServiceRunning = true;
      };
    };
  });

  afterEach(async ({ task }) => {
    if (task.result?.state === 'fail') {
      for (const application of running) console.error(await application.describePages());
    }
    await Promise.all(running.map((application) => application.quit()));
    await reportReloads(desktop.dataRoot);
    if (task.result?.state === 'fail') {
      for (const application of running) console.error(application.output());
      await showLog(desktop.dataRoot);
    }
    if (isServiceRunning) await desktop.service.stop();
    // After a crash the browser goes on writing for a moment.
    await rm(desktop.home, { recursive: true, force: true, maxRetries: 10 });
  });
  return desktop;
}

/**
 * Puts a program in the place of the system's browser; returns where it writes what it is to open.
 */
export async function watchBrowser({ home }: TestDesktop) {
  const folder = join(home, 'bin');
  await mkdir(folder);
  const program = join(folder, 'xdg-open');
  await writeFile(program, `#!/bin/sh\necho "$1" > '${home}/opened'`);
  await chmod(program, 0o755);
  await symlink(program, join(folder, 'xdg-email'));
  return {
    environment: { PATH: `${folder}:${process.env.PATH}` },
    opened: () =>
      until('the browser', async () =>
        (await readFile(join(home, 'opened'), 'utf8').catch(() => '')).trim(),
      ),
  };
}

/** Stands in for the file dialogs: chooses one path for opening and another for saving. */
export async function scriptFileDialogs(
  { home }: TestDesktop,
  { open, save = '' }: { open: string; save?: string },
) {
  const program = join(home, 'dialog');
  const script = `#!/bin/sh\n[ "$1" = open ] && echo '${open}' || echo '${save}'`;
  await writeFile(program, script);
  await chmod(program, 0o755);
  return { HOST_DIALOG_PROGRAM: program };
}

/** The application reloads a page that can't start, which a test that passes would hide. */
async function reportReloads(dataRoot: string): Promise<void> {
  const log = await readFile(join(dataRoot, 'logs/main.log'), 'utf8').catch(() => '');
  for (const line of log.split('\n')) if (line.includes("can't start: ")) console.error(line);
}

/** What the application wrote while a test failed is all that is left of it. */
async function showLog(dataRoot: string): Promise<void> {
  const log = await readFile(join(dataRoot, 'logs/main.log'), 'utf8').catch(() => '(no log)');
  const lines = log.split('\n').filter((line) => !line.includes('(main.service.database)'));
  console.error(lines.slice(-60).join('\n'));
}

/** The mail service's own page, which opens in another window than the one that requests it. */
export function servicePage(loginPage: Page): Promise<Page> {
  return until('the page of the mail service', () =>
    loginPage
      .context()
      .pages()
      .find((page) => page.url().includes('/login.json?')),
  );
}

/** Signs the sample user in, from the login page to the home page. */
export async function signIn(application: Application): Promise<Page> {
  const loginPage = await application.page('loginV2');
  await loginPage.getByRole('button', { name: 'Continue' }).click();
  await (await servicePage(loginPage)).getByRole('button', { name: 'Clara Whitfield' }).click();
  return application.page('index');
}
