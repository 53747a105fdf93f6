import { execFileSync } from 'node:child_process';

/** Runs a program of the system and returns what it prints; it has three seconds. */
export function readProgramOutput(program: string, args: readonly string[]): string {
  return execFileSync(program, args, {
    encoding: 'utf8',
    timeout: 3000,
    windowsHide: true,
    stdio: ['ignore', 'pipe', 'ignore'],
  });
}
