import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';

const maximumBytes = 5 * 1024 * 1024;

/**
 * Appends lines to "main.log" in a directory; a full file becomes "main.old.log". Lines are written
 * at once, so that the last words before a crash are there. A disk that takes none costs the line,
 * never the work that wrote it.
 */
export function createLogFile(directory: string): (line: string) => void {
  const path = join(directory, 'main.log');
  const written = { bytes: 0 };
  neverFail(() => mkdirSync(directory, { recursive: true, mode: 0o700 }));
  neverFail(() => {
    written.bytes = statSync(path).size;
  });
  return (line) =>
    neverFail(() => {
      if (written.bytes > maximumBytes) {
        renameSync(path, join(directory, 'main.old.log'));
        written.bytes = 0;
      }
      appendFileSync(path, `${line}\n`, { mode: 0o600 });
      written.bytes += Buffer.byteLength(line) + 1;
    });
}

function neverFail(operation: () => void): void {
  try {
    operation();
  } catch {
    // There is no better place left to tell.
  }
}
