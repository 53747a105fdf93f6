import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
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

/** How long a later start waits for the process that works in the folder. */
const timeouts = {
  /** While it does not respond. */
  silentMs: 10_000,
  /** While it responds that it is starting or ending, which takes long on a busy machine. */
  busyMs: 60_000,
};

const taken = 'taken';

/**
 * Makes this process the one that works in a data folder. Another one that already does gets the
 * command line; the response is then undefined.
 */
export async function claimDataFolder(
  folder: string,
  start: LaterStart,
  { silentMs, busyMs } = timeouts,
): Promise<DataFolderClaim | undefined> {
  const startedAt = Date.now();
  let hasResponded = false;
  while (!lock(folder)) {
    const response = await handOver(folder, start, silentMs);
    if (response === taken) return undefined;
    hasResponded ||= response !== undefined;
    if (Date.now() - startedAt > (hasResponded ? busyMs : silentMs)) {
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
  await once(server, 'listening');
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

/** Offers the command line to the running application; without a response, nothing is returned. */
async function handOver(
  folder: string,
  start: LaterStart,
  timeoutMs: number,
): Promise<string | undefined> {
  const connection = withSocketPath(folder, (path) => createConnection(path));
  connection.setTimeout(timeoutMs, () => connection.destroy());
  try {
    connection.end(JSON.stringify(start));
    return await text(connection);
  } catch {
    return undefined;
  }
}
