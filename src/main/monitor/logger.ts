import { isInDevEnv } from '../utils/environment.ts';
import { guardConsoleTransport } from './guardConsoleTransport.ts';
import { createLogFile } from './logFile.ts';
import { requestErrorToString } from './requestErrorToString.ts';

export interface Logger {
  debug(...parts: unknown[]): void;
  info(...parts: unknown[]): void;
  warn(...parts: unknown[]): void;
  error(...parts: unknown[]): void;
}

type Transport = (line: string) => void;

const transports: Transport[] = [];

// A user who starts the application from a terminal reads its sentences, not its log.
if (isInDevEnv) {
  const toConsole = Object.assign((line: string) => console.log(line), { level: 'debug' });
  transports.push(guardConsoleTransport<string>(toConsole, process.stdout, process.stderr));
}

/** Text from outside can neither start a line of its own nor control a terminal that shows the log. */
const escapeControls = (text: string) =>
  text
    .replace(/\r?\n/g, '\n  ')
    .replace(
      /(?![\n\t])\p{Cc}/gu,
      (character) => `\\x${character.charCodeAt(0).toString(16).padStart(2, '0')}`,
    );

/** The logger of one area; `scope` is a dotted name such as "main.protocol". */
export function getLogger(scope: string): Logger {
  const write =
    (level: string) =>
    (...parts: unknown[]) => {
      const text = parts.map((part) =>
        typeof part === 'string' ? part : requestErrorToString(part),
      );
      const line = `[${new Date().toISOString()}] [${level}] (${scope}) ${escapeControls(text.join(' '))}`;
      for (const transport of transports) transport(line);
    };
  return { debug: write('debug'), info: write('info'), warn: write('warn'), error: write('error') };
}

/** Sends all lines to a file below `directory` too, which only its owner can read. */
export function startLogging(directory: string): void {
  transports.push(createLogFile(directory));
}
