import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';

/** A path in a directory of its own that is removed after the test. */
export function temporaryFile(name = 'test.pst'): string {
  const directory = mkdtempSync(join(tmpdir(), 'pst-file-writer-'));
  onTestFinished(() => rmSync(directory, { recursive: true }));
  return join(directory, name);
}
