import { readFile } from 'node:fs/promises';
import { isAbsolute, join, normalize } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { ensureDir, replaceFile } from '../../utils/fileOperations/index.ts';

export const USER_DATA_LOCATION_VERSION = 1;

/** Where a person has moved the user-data root; kept outside every root. */
export interface UserDataLocation {
  version: typeof USER_DATA_LOCATION_VERSION;
  activePath: string;
}

/** Checks a decoded control file. */
export function parseUserDataLocation(value: unknown): EitherResult<UserDataLocation> {
  const record = typeof value === 'object' && value !== null && !Array.isArray(value) ? value : {};
  if (!('version' in record) || record.version !== USER_DATA_LOCATION_VERSION) {
    return invalid('The user data location version is missing or unsupported.');
  }
  const activePath = 'activePath' in record ? record.activePath : undefined;
  if (
    typeof activePath !== 'string' ||
    !isAbsolute(activePath) ||
    normalize(activePath) !== activePath
  ) {
    return invalid('The active user data path must be a normalized absolute path.');
  }
  return ok({ version: USER_DATA_LOCATION_VERSION, activePath });
}

/** Reads and writes the control file in the given directory. */
export function createUserDataLocationStore(directory: string, defaultUserDataPath: string) {
  const controlFile = join(directory, 'user-data-location.json');

  /** The path that the person chose; absent when there is no control file. */
  async function readConfiguredActivePath(): Promise<EitherResult<string | undefined>> {
    let text: string;
    try {
      text = await readFile(controlFile, 'utf8');
    } catch (cause) {
      if (cause instanceof Error && 'code' in cause && cause.code === 'ENOENT') {
        return ok(undefined);
      }
      return err({
        code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_FILE_SYSTEM_OPERATION_FAILED,
        reason: `Failed to read the user data location from ${controlFile}.`,
        cause,
      });
    }
    return parseUserDataLocation(decode(text)).applyOnOk(({ activePath }) => activePath);
  }

  return {
    readConfiguredActivePath,

    /** The chosen path, or the default one. */
    async readActivePathOrDefault(): Promise<EitherResult<string>> {
      const configured = await readConfiguredActivePath();
      return configured.applyOnOk((path) => path ?? defaultUserDataPath);
    },

    /** Makes a path the root of all later starts. */
    async writeActivePath(activePath: string): Promise<EitherResult<void>> {
      const location = parseUserDataLocation({ version: USER_DATA_LOCATION_VERSION, activePath });
      if (location.isErr()) return location;
      const ensured = await ensureDir(directory);
      if (ensured.isErr()) return ensured;
      return replaceFile(controlFile, JSON.stringify(location.value));
    },
  };
}

function decode(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined; // Refused like any other value that is no record.
  }
}

function invalid(reason: string): EitherResult<never> {
  return err({ code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_INVALID_LOCATION, reason });
}
