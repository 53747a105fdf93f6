/*
 * Wraps `execFile` in a promise that yields standard output, and rejects when the program cannot
 * start, exits with a failure or prints too much.
 */
import { execFile } from 'node:child_process';

/**
 * Node ends a program that prints more than this, and the promise rejects.
 */
const maximumOutputBytes = 64 * 1024;

/** Runs a program directly, without a shell, and returns what it prints. */
export function executeFile(
  executablePath: string,
  executableArguments: readonly string[],
  env: NodeJS.ProcessEnv,
): Promise<string> {
  return new Promise((resolve, reject) => {
    execFile(
      executablePath,
      executableArguments,
      { env, encoding: 'utf8', windowsHide: true, maxBuffer: maximumOutputBytes },
      (exception, output) => {
        if (!exception) return resolve(output);
        // The original exception stays reachable as `cause`, with its exit code.
        reject(new Error(exception.message || 'Command execution failed.', { cause: exception }));
      },
    );
  });
}
