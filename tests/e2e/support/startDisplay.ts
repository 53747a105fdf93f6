import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { text } from 'node:stream/consumers';

/** A display that windows appear on, with a window manager. */
export interface Display {
  /** The value of DISPLAY. */
  name: string;
  stop(): Promise<void>;
}

/** Starts a virtual display, so that no other window can take the focus from a test. */
export async function startDisplay(screenSize = '1600x1200'): Promise<Display> {
  const server = spawn(
    'Xvfb',
    // Otherwise it begins again, and ends the window manager, as soon as its only client has gone.
    ['-noreset', '-displayfd', '3', '-screen', '0', `${screenSize}x24`, '-nolisten', 'tcp'],
    { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] },
  );
  const number = server.stdio[3];
  if (!number || !('read' in number)) throw new Error('Xvfb has no way to name its display');
  const [line] = await Promise.race([once(number, 'data'), failure(server, 'xvfb')]);
  const name = `:${String(line).trim()}`;
  const manager = spawn('openbox', [], {
    env: { ...process.env, DISPLAY: name },
    stdio: 'ignore',
  });
  await Promise.race([windowManager(name), failure(manager, 'openbox')]);
  return {
    name,
    async stop() {
      for (const process of [manager, server]) {
        if (process.exitCode !== null) continue;
        process.kill();
        await once(process, 'exit');
      }
    },
  };
}

async function failure(process: ChildProcess, packageName: string): Promise<never> {
  await Promise.race([once(process, 'exit'), once(process, 'error').catch(() => undefined)]);
  throw new Error(`No virtual display: is the package "${packageName}" installed?`);
}

/** Waits until a window manager looks after the display. */
async function windowManager(display: string): Promise<void> {
  for (;;) {
    const query = spawn('xprop', ['-display', display, '-root', '_NET_SUPPORTING_WM_CHECK'], {
      stdio: ['ignore', 'pipe', 'ignore'],
    });
    if ((await text(query.stdout)).includes('window id')) return;
  }
}
