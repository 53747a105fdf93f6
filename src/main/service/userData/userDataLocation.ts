import { readFile } from 'node:fs/promises';
import { isAbsolute, join, normalize } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { isMissing } from '../../utils/fileOperations/index.ts';
import { withoutLinks } from './withoutLinks.ts';
import { writeSystemFile } from './writeSystemFile.ts';

export const USER_DATA_LOCATION_VERSION = 1;

/** Where a user has moved the user-data root; kept outside every root. */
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

/** Knows where the user-data root is, and makes another place the root of later starts. */
export interface UserDataLocationStore {
  /** Holds what says where the root is, and therefore lies outside of every root. */
  readonly userDataMigrationSystemDir: string;
  readonly defaultUserDataPath: string;
  /** The path that the user chose; absent when the data is where it is by default. */
  readConfiguredActivePath(): Promise<EitherResult<string | undefined>>;
  /** The chosen path, or the default one. */
  readActivePathOrDefault(): Promise<EitherResult<string>>;
  writeActivePath(activePath: string): Promise<EitherResult<void>>;
}

/** Finds the control file that belongs to a default root. */
export async function openUserDataLocation(
  defaultUserDataPath: string,
): Promise<UserDataLocationStore> {
  return createUserDataLocationStore({
    // A home directory is often reached through a link.
    userDataMigrationSystemDir: await withoutLinks(`${defaultUserDataPath}-system`),
    defaultUserDataPath,
  });
}

/** Reads and writes the control file in the given directory. */
export function createUserDataLocationStore(places: {
  userDataMigrationSystemDir: string;
  defaultUserDataPath: string;
}): UserDataLocationStore {
  const { userDataMigrationSystemDir, defaultUserDataPath } = places;
  const controlFile = join(userDataMigrationSystemDir, 'user-data-location.json');

  async function readConfiguredActivePath(): Promise<EitherResult<string | undefined>> {
    let text: string;
    try {
      text = await readFile(controlFile, 'utf8');
    } catch (cause) {
      if (isMissing(cause)) return ok(undefined);
      return err({
        code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_FILE_SYSTEM_OPERATION_FAILED,
        reason: `Failed to read the user data location from ${controlFile}.`,
        cause,
      });
    }
    return parseUserDataLocation(decode(text)).applyOnOk(({ activePath }) =>
      activePath === defaultUserDataPath ? undefined : activePath,
    );
  }

  return {
    ...places,
    readConfiguredActivePath,

    async readActivePathOrDefault() {
      const configured = await readConfiguredActivePath();
      return configured.applyOnOk((path) => path ?? defaultUserDataPath);
    },

    async writeActivePath(activePath) {
      const location = parseUserDataLocation({ version: USER_DATA_LOCATION_VERSION, activePath });
      if (location.isErr()) return location;
      return writeSystemFile(controlFile, location.value, 'Failed to save the user data location.');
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
