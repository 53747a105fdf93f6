import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, statfsSync } from 'node:fs';
import { freemem, tmpdir } from 'node:os';
import { join } from 'node:path';

const backends = new Map<string, { child: ChildProcess; url: Promise<string> }>();

/**
 * Browser commands that give each of the test runner's pages a backend process. It is a process of
 * its own so that SQLite never blocks the runner, and it ends with the runner.
 */
export const backendCommands = {
  getBackendUrl({ sessionId }: { sessionId: string }): Promise<string> {
    let backend = backends.get(sessionId);
    if (!backend || backend.child.exitCode !== null) {
      backend = startBackend();
      backends.set(sessionId, backend);
    }
    return backend.url;
  },
};

/** Runs the edition for development, which has all features. */
function startBackend() {
  const execArgv = ['--conditions=corvane-local'];
  const env = { ...process.env, TMPDIR: findFolderInMemory() ?? tmpdir() };
  const child = fork(join(import.meta.dirname, 'backendProcess.ts'), { execArgv, env });
  const failure = once(child, 'exit').then(() => {
    throw new Error('The test backend did not start; its output is above.');
  });
  const url = Promise.race([once(child, 'message'), failure]).then(([message]) => {
    child.unref();
    child.channel?.unref();
    return String(message);
  });
  return { child, url };
}

/** Each test fills new databases, which would wait for the disk a hundred times. */
function findFolderInMemory(): string | undefined {
  const folder = '/dev/shm';
  if (!existsSync(folder)) return undefined;
  const { bavail, bsize } = statfsSync(folder);
  const enough = 4 * 1024 ** 3;
  return bavail * bsize > enough && freemem() > enough ? folder : undefined;
}
