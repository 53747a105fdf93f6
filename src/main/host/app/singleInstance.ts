import { spawnSync } from 'node:child_process';
import { chmodSync, closeSync, openSync, rmSync } from 'node:fs';
import { createConnection, createServer } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';

/** What a later start hands to the running application. */
export interface LaterStart {
  arguments: readonly string[];
  workingDirectory: string;
}

/** Notifies the process that owns a data folder of later starts. */
export interface DataFolderClaim {
  /**
   * Handles later starts. One that is refused with false retries, and continues by itself once this
   * process has exited.
   */
  onLaterStart(take: (start: LaterStart) => boolean | undefined): void;
}

/** A running application responds at once; a starting or ending one gets this long. */
const timeoutMs = 10_000;

const taken = 'taken';

/**
 * Makes this process the one that works in a data folder. Another one that already does gets the
 * command line; the response is then undefined.
 */
export async function claimDataFolder(
  folder: string,
  start: LaterStart,
): Promise<DataFolderClaim | undefined> {
  const deadline = Date.now() + timeoutMs;
  while (!lock(folder)) {
    if (await handOver(folder, start)) return undefined;
    if (Date.now() > deadline) {
      throw new Error(`Another process holds ${folder} and does not respond.`);
    }
    await wait(50);
  }
  let take: Parameters<DataFolderClaim['onLaterStart']>[0] = () => false;
  await listen(folder, (later) => take(later) !== false);
  return {
    onLaterStart(listener) {
      take = listener;
    },
  };
}

/**
 * Locks a file until this process ends, however it ends. Node has no call for it: the lock belongs
 * to the open file, which the program that sets it shares with us.
 */
function lock(folder: string): boolean {
  const file = openSync(join(folder, 'instance.lock'), 'a', 0o600);
  const { status, error } = spawnSync('flock', ['--nonblock', '3'], {
    stdio: ['ignore', 'ignore', 'ignore', file],
  });
  if (status !== 0) closeSync(file);
  if (error) throw error;
  return status === 0;
}

/** Takes a function that names the socket; its path stays short, however deep the folder lies. */
function withSocketPath<Value>(folder: string, use: (path: string) => Value): Value {
  const directory = openSync(folder, 'r');
  try {
    return use(`/proc/self/fd/${directory}/instance.socket`);
  } finally {
    closeSync(directory);
  }
}

async function listen(folder: string, take: (start: LaterStart) => boolean): Promise<void> {
  // Left behind by a process that could not clean up.
  rmSync(join(folder, 'instance.socket'), { force: true });
  const server = createServer({ allowHalfOpen: true }, (connection) => {
    let received = '';
    connection.setEncoding('utf8');
    connection.on('data', (part) => {
      received += part;
    });
    connection.on('end', () => {
      const start = parseStart(received);
      connection.end(start && take(start) ? taken : '');
    });
    connection.on('error', () => connection.destroy());
  });
  withSocketPath(folder, (path) => server.listen(path));
  server.unref();
  chmodSync(join(folder, 'instance.socket'), 0o600);
}

/** A start that ended halfway through its handing over is none. */
function parseStart(text: string): LaterStart | undefined {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** Whether the running application has taken the command line. */
async function handOver(folder: string, start: LaterStart): Promise<boolean> {
  const connection = withSocketPath(folder, (path) => createConnection(path));
  connection.setTimeout(timeoutMs, () => connection.destroy());
  try {
    connection.end(JSON.stringify(start));
    return (await text(connection)) === taken;
  } catch {
    return false;
  }
}
