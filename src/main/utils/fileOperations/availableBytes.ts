import * as fileSystem from 'node:fs/promises';
import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { attempt, type FileResult } from './attempt.ts';
import { executeFile } from './executeFile.ts';

// The path travels in the environment: no character of it can become part of the command.
const windowsScript =
  "$ErrorActionPreference = 'Stop'; " +
  '$item = Get-Item -LiteralPath $env:CORVANE_DISK_SPACE_QUERY_PATH -ErrorAction Stop; ' +
  '[Console]::Out.Write($item.PSDrive.Free)';

/** The bytes that the user can still write on the directory's volume. */
export async function getAvailableBytes(directoryPath: string): Promise<FileResult<number>> {
  const response = await attempt(
    {
      code: GlobalErrCode.IO_ACCESS_FILE_ERROR,
      reason: `Failed to query available space for: ${directoryPath}.`,
      withCause: true,
    },
    async () => {
      if (!fileSystem.statfs) return queryAvailableBytesWithSystemCommand(directoryPath);
      const { bavail, bsize } = await fileSystem.statfs(directoryPath);
      return ok(bavail * bsize);
    },
  );
  return response.isErr() ? response : response.value;
}

/** Queries the system's own command, for runtimes without a call for it. */
export async function queryAvailableBytesWithSystemCommand(
  directoryPath: string,
  platform = process.platform,
  execute = executeFile,
): Promise<FileResult<number>> {
  if (platform === 'win32') {
    const output = await execute(
      'powershell.exe',
      ['-NoLogo', '-NoProfile', '-NonInteractive', '-Command', windowsScript],
      { ...process.env, CORVANE_DISK_SPACE_QUERY_PATH: directoryPath },
    );
    return parseAvailableBytes(output, 'PowerShell');
  }
  const output = await execute('/bin/df', ['-Pk', directoryPath], { ...process.env, LC_ALL: 'C' });
  const fields = output.trim().split(/\r?\n/).filter(Boolean).at(-1)?.split(/\s+/) ?? [];
  if (fields.length < 4) return invalidResponse('df');
  return parseAvailableBytes(String(Number(fields[3]) * 1024), 'df');
}

/** Reads a number of bytes as a program printed it. */
export function parseAvailableBytes(text: string, source: string): FileResult<number> {
  const trimmed = text.trim();
  const bytes = Number(trimmed);
  return trimmed !== '' && Number.isSafeInteger(bytes) && bytes >= 0
    ? ok(bytes)
    : invalidResponse(source);
}

function invalidResponse(source: string): FileResult<number> {
  return err({
    code: GlobalErrCode.IO_ACCESS_FILE_ERROR,
    reason: `Invalid available-space result returned by ${source}.`,
  });
}
