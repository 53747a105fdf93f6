import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { isAbsolute } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

/** Some programs keep the opening command running; after this time they count as started. */
const timeoutMs = 3000;

/** Opens a URL in the system's browser, or a file with its program. */
export async function openExternal(url: string, environment: NodeJS.ProcessEnv): Promise<void> {
  if (!isAbsolute(url) && !URL.canParse(url)) throw new Error(`This is no address: ${url}`);
  const opener = spawn('xdg-open', [url], { env: environment, stdio: 'ignore', detached: true });
  opener.unref();
  const [code] = await Promise.race([once(opener, 'exit'), wait(timeoutMs, [0], { ref: false })]);
  if (code !== 0) throw new Error(`The system has no program for ${url}`);
}
