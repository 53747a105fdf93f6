import { readFileSync, readlinkSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

/** How long a browser may take to save its profile. */
const timeoutMs = 5000;

/**
 * Waits for the browser of a process that has ended or crashed: it ends a moment later, and until
 * then a new one would only hand its windows over to it.
 */
export async function waitForFormerBrowser(dataFolder: string): Promise<void> {
  const lock = join(dataFolder, 'SingletonLock');
  const deadline = Date.now() + timeoutMs;
  for (let owner = findOwner(lock, dataFolder); owner; owner = findOwner(lock, dataFolder)) {
    if (Date.now() > deadline) process.kill(owner, 'SIGKILL');
    await wait(20);
  }
  // A machine that changed its name would take the lock of a crashed browser for another machine's.
  rmSync(lock, { force: true });
}

/** The browser that works in the folder, if it is alive. */
function findOwner(lock: string, dataFolder: string): number | undefined {
  try {
    const owner = Number(readlinkSync(lock).split('-').at(-1));
    const commandLine = readFileSync(`/proc/${owner}/cmdline`, 'utf8');
    return commandLine.includes(dataFolder) ? owner : undefined;
  } catch {
    // No lock, or no such process any more.
    return undefined;
  }
}
