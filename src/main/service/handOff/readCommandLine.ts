import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { checkFileExists } from '../../utils/fileOperations/index.ts';

/** What the desktop hands over when it starts the application for a file or a link. */
export type KnownHandOff =
  { type: 'eml'; filePath: string } | { type: 'mailto'; uri: string } | { type: 'unknown' };

/** The first argument with an extension, as a whole path, if such a file exists. */
export async function parseFilePathFromArgv(
  argv: readonly string[],
  extension: string,
  workingDirectory: string,
): Promise<string | undefined> {
  const argument = argv.find((text) => text.endsWith(extension));
  const filePath = argument && toPath(argument, workingDirectory);
  if (!filePath) return undefined;
  const exists = await checkFileExists(filePath);
  return exists.isOk() && exists.value ? filePath : undefined;
}

/** The first argument of a scheme, such as "mailto:", in whatever case it is written. */
export function parseSchemeUriFromArgv(
  argv: readonly string[],
  schemePrefix: string,
): string | undefined {
  return argv.find((text) => text.toLowerCase().startsWith(schemePrefix));
}

/** Tells what a command line requests. A relative path counts from where the start was made. */
export async function parseKnownParamsFromArgv(
  argv: readonly string[],
  workingDirectory: string,
): Promise<KnownHandOff> {
  const filePath = await parseFilePathFromArgv(argv, '.eml', workingDirectory);
  if (filePath) return { type: 'eml', filePath };
  const uri = parseSchemeUriFromArgv(argv, 'mailto:');
  return uri === undefined ? { type: 'unknown' } : { type: 'mailto', uri };
}

/** File managers name a file by its path or by its URL. */
function toPath(argument: string, workingDirectory: string): string | undefined {
  if (!/^[a-z][\w.+-]+:/i.test(argument)) return resolve(workingDirectory, argument);
  try {
    return fileURLToPath(argument);
  } catch {
    // A URL of another scheme or machine, or one that is badly encoded, names no file here.
    return undefined;
  }
}
