import { link, readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { ok } from 'corvane-err-utils';
import { unwrap } from 'corvane-testing/node';
import { expect, it, vi } from 'vitest';
import { makeTemporaryRoot } from '../../pstMailbox/testing/startPstMailboxes.ts';
import { writePstFile } from './writePstFile.ts';

vi.mock('node:fs/promises', async (importOriginal) => {
  const original = await importOriginal<typeof import('node:fs/promises')>();
  return { ...original, link: vi.fn(original.link) };
});

const store = { displayName: 'Test' };
const systemError = (code: string) => Object.assign(new Error(code), { code, syscall: 'link' });

it.each(['EEXIST', 'EPERM'])(
  'keeps a file that appears at the last moment, when linking fails with %s',
  async (code) => {
    const directory = await makeTemporaryRoot();
    const path = join(directory, 'Export.pst');
    async function fail(): Promise<never> {
      throw systemError(code);
    }
    vi.mocked(link).mockImplementationOnce(() => writeFile(path, 'precious').then(fail));
    // File systems without hard links refuse every attempt.
    if (code === 'EPERM') vi.mocked(link).mockImplementationOnce(fail);

    const written = unwrap(await writePstFile({ path, store }, async () => ok()));
    expect((await readdir(directory)).sort()).toEqual(['Export(1).pst', 'Export.pst']);
    expect(await readFile(path, 'utf8')).toBe('precious');
    expect(await readFile(written.path)).toHaveLength(written.byteLength);
  },
);

it('leaves nothing behind when the callback throws', async () => {
  const directory = await makeTemporaryRoot();
  const file = { path: join(directory, 'Export.pst'), store };
  await expect(writePstFile(file, () => Promise.reject(new Error('bug')))).rejects.toThrow('bug');
  expect(await readdir(directory)).toEqual([]);
});
