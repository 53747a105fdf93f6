/*
 * Runs the service as a separate Node process and checks its first output, two replies and its
 * exit.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';

test('runs as a program: prints its URL, serves requests, and exits on request', async () => {
  const program = fileURLToPath(new URL('../main.ts', import.meta.url));
  // Port 0 lets the system pick a free port, so the test learns the address from the printed URL.
  const service = spawn(process.execPath, [program, '--port', '0'], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const [line] = await once(service.stdout, 'data');
  const { url } = JSON.parse(String(line));

  expect((await fetch(`${url}/status.vantrel`)).status).toBe(200);
  expect((await fetch(`${url}/nothing/here`)).status).toBe(404);

  service.kill('SIGTERM');
  // Code 0 with a null signal means that the program handled SIGTERM itself; death by the signal
  // would give null and 'SIGTERM'.
  expect(await once(service, 'exit')).toEqual([0, null]);
});
