/*
 * Checks file resolution against a real temporary directory, for a readable path, a missing one
 * and an unsupported type.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { resolveFileFromEnvironmentRelatedFileType as resolveFile } from './resolveFile.ts';

it('opens a file by its path, and says what it can not open', async () => {
  const directory = await mkdtemp(join(tmpdir(), 'resolve-file-'));
  // The name has an umlaut, spaces and an ampersand, and must come back unaltered.
  const path = join(directory, 'Büro & Co.ics');
  await writeFile(path, 'the file');
  const file = await resolveFile({ type: 'path', path });
  expect(file.isOk() && [file.value.name, await file.value.text()]).toEqual([
    'Büro & Co.ics',
    'the file',
  ]);
  // Removing the directory lets the same path serve as the missing file.
  await rm(directory, { recursive: true });
  const missing = await resolveFile({ type: 'path', path });
  expect(missing.value).toEqual({ code: 'FILE_DO_NOT_EXIST', reason: 'file not exist' });
  // An in-memory File is refused with an error value that names its type.
  const inMemory = await resolveFile({ type: 'file', file: new File([], 'a') });
  expect(inMemory.value).toEqual({
    code: 'REQUESTCLIENT_UNEXCEPTED_FILE_TYPE',
    reason: 'unexcepted file type: file',
  });
});
