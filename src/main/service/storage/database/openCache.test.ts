/*
 * Opens an account's databases in child processes under a file size limit, which stands in for a
 * full disk. The limit binds the process that sets it, so the test runner itself stays unaffected.
 */
import { execFile } from 'node:child_process';
import { mkdtempDisposable } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, it } from 'vitest';

const run = promisify(execFile);
const storages = join(import.meta.dirname, '../openAccountMailStorages.ts');

/** Opens the databases in a process whose files can grow up to a number of blocks. */
async function open(folder: string, blocks: string) {
  const program = `
    const { openAccountMailStorages } = await import('${storages}');
    const paths = { navigationDbPath: '${folder}/data.db', mailDbPath: '${folder}/mail.db' };
    const opened = await openAccountMailStorages(paths);
    console.log(JSON.stringify(opened.isOk() || opened.value));
    if (opened.isOk()) await opened.value.close();
  `;
  // The shell sets the limit, then exec turns it into Node, which inherits it.
  const command = `ulimit -f ${blocks}; exec "$0" --input-type=module -e "$1"`;
  const { stdout } = await run('sh', ['-c', command, process.execPath, program]);
  // Either true or the error record, which a failed expectation then shows.
  return JSON.parse(stdout);
}

it('opens the databases of an account also when the disk has no room for the files beside them', async () => {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'full-'));
  // The unlimited run creates the databases, so the second only has to open existing files.
  expect(await open(folder.path, 'unlimited')).toBe(true);
  expect(await open(folder.path, '0')).toBe(true);
});
