/*
 * Registers a handler with the real desktop tools in a temporary home and checks it from end to
 * end: by opening a URL, by running the written command line in a shell, and by a registration
 * that has to fail.
 */
import { execFile } from 'node:child_process';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, it } from 'vitest';
import { setDefaultProtocolClient } from './defaultProtocolClient.ts';

const run = promisify(execFile);

it('makes the system start the application for its URLs, whatever its path holds', async () => {
  const home = await mkdtemp(join(tmpdir(), 'host-client-'));
  // Passed instead of the whole environment, so that a variable such as `XDG_DATA_HOME` can't lead
  // out of the temporary home.
  const environment = { PATH: process.env.PATH, HOME: home, DISPLAY: ':4711' };
  const set = (command: string[], changes = {}) =>
    setDefaultProtocolClient({
      scheme: 'testapp',
      applicationId: 'test-client',
      applicationName: 'Test',
      command,
      environment: { ...environment, ...changes },
      home,
    });
  expect(await set(['/bin/mkdir', '-p'])).toBe(true);
  await run('xdg-open', ['testapp://open?id=1'], { env: environment, cwd: home });
  expect(await readdir(join(home, 'testapp:'))).toEqual(['open?id=1']);

  const path = 'My "apps" $(id) `id` \\ 100%';
  await set(['/bin/echo', path]);
  const file = join(home, '.local/share/applications/test-client-testapp.desktop');
  const entry = /^Exec=(.*) %u$/m.exec(await readFile(file, 'utf8'))?.[1] ?? '';
  // Read as desktops do: as text, for its fields, then like a shell.
  const command = entry.replaceAll('\\\\', '\\').replaceAll('%%', '%');
  expect((await run('sh', ['-c', command])).stdout).toBe(`${path}\n`);

  // With an empty `PATH`, `xdg-mime` isn't found, which has to give false instead of an exception.
  expect(await set(['/bin/true'], { PATH: '' })).toBe(false);
  await rm(home, { recursive: true });
});
