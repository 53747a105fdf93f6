import { join } from 'node:path';
import log from 'electron-log/node.js';
import { isInDevEnv } from '../utils/environment.ts';
import { guardConsoleTransport } from './guardConsoleTransport.ts';

export interface Logger {
  debug(...parts: unknown[]): void;
  info(...parts: unknown[]): void;
  warn(...parts: unknown[]): void;
  error(...parts: unknown[]): void;
}

const { console: consoleTransport, file } = log.transports;

// Nothing reaches a disk before the application says where its log belongs.
file.level = false;
consoleTransport.level = isInDevEnv ? 'debug' : false;

/** The logger of one area; `scope` is a dotted name such as "main.protocol". */
export function getLogger(scope: string): Logger {
  return log.scope(scope);
}

/** Sends all lines to a file below `directory`, which only its owner can read. */
export function startLogging(directory: string): void {
  file.resolvePathFn = () => join(directory, 'main.log');
  file.writeOptions = { flag: 'a', mode: 0o600, encoding: 'utf8' };
  file.maxSize = 5 * 1024 * 1024;
  file.level = 'debug';
  Object.assign(log.transports, {
    console: guardConsoleTransport(consoleTransport, process.stdout, process.stderr),
  });
}
