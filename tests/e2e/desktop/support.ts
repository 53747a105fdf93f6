import { execFile } from 'node:child_process';
import { chmod, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { Page } from 'playwright-core';
import type { TestDesktop } from '../support/desktop.ts';
import { until } from '../support/startApplication.ts';

/** Calls the main process as the page's own scripts do. */
export function callBridge<T = unknown>(
  page: Page,
  namespace: string,
  method: string,
  ...args: unknown[]
): Promise<T> {
  return page.evaluate(`NorVo.invoke(...${JSON.stringify([namespace, method, args])})`);
}

export function readLog({ dataRoot }: TestDesktop): Promise<string> {
  return readFile(join(dataRoot, 'logs/main.log'), 'utf8');
}

/**
 * Stands in for system dialogs: records each, and presses the button or picks the path last given
 * to `press`.
 */
export async function scriptDialogs({ home }: TestDesktop) {
  const [program = '', button = '', record = ''] = ['dialog', 'button', 'dialogs'].map((name) =>
    join(home, name),
  );
  await writeFile(program, `#!/bin/sh\necho "$2" >> '${record}'\ncat '${button}'`);
  await chmod(program, 0o755);
  return {
    environment: { HOST_DIALOG_PROGRAM: program },
    press: (choice: number | string) => writeFile(button, `${choice}\n`),
    shown: () => readFile(record, 'utf8').catch(() => ''),
  };
}

/** Real key and mouse events, and what the window manager sees. */
export function screenOf(desktop: TestDesktop) {
  async function run(program: string, ...args: (string | number)[]): Promise<string> {
    const env = { ...process.env, DISPLAY: desktop.display };
    return (
      await promisify(execFile)(program, args.map(String), { env, maxBuffer: 2 ** 24 })
    ).stdout.trim();
  }
  const xdotool = (...args: (string | number)[]) => run('xdotool', ...args);
  /** The ids of all windows on screen. */
  const windows = async (): Promise<string[]> =>
    (await run('xprop', '-root', '_NET_CLIENT_LIST')).match(/0x\w+/g) ?? [];

  return {
    run,
    xdotool,
    windows,
    /** Waits for the window with this title, and focuses it. */
    async focus(title: string): Promise<string> {
      const id = await until(`the window ${title}`, async () => {
        for (const id of await windows())
          if ((await xdotool('getwindowname', id)) === title) return id;
        return undefined;
      });
      await xdotool('windowactivate', '--sync', id);
      return id;
    },
    click: (window: string, { x, y }: { x: number; y: number }, button = 1) =>
      xdotool('mousemove', '--window', window, Math.round(x), Math.round(y), 'click', button),
  };
}
