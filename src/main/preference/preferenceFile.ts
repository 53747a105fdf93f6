import { readFile } from 'node:fs/promises';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { getLogger } from '../monitor/logger.ts';
import { replaceFile } from '../utils/fileOperations/index.ts';

/** What a user has chosen for the application on this machine. */
export interface DesktopPreference {
  /** Locale key of the chosen language; absent: the system's languages decide. */
  language?: string;
}

const logger = getLogger('main.preference');

/** Reads and writes the preferences at one fixed path, as a whole. */
export function createPreferenceFile(path: string) {
  return {
    /** The stored preferences; absent when the file is missing or damaged. */
    async read(): Promise<DesktopPreference | undefined> {
      logger.info(`read file from ${path}`);
      let text: string;
      try {
        text = await readFile(path, 'utf8');
      } catch {
        logger.error(`userPreferenceJson not found in ${path}!`);
        return undefined;
      }
      logger.info(`settingStr = ${text}`);
      try {
        return JSON.parse(text);
      } catch {
        logger.error(`invalid json in ${path}, settingString is ${text}`);
        return undefined;
      }
    },

    /** Stores the preferences; after a failure the old ones still stand. */
    async write(preference: DesktopPreference): Promise<EitherResult<DesktopPreference>> {
      const json = JSON.stringify(preference, null, 1);
      logger.info(`write ${json} to ${path}`);
      const replaced = await replaceFile(path, json);
      if (replaced.isOk()) return ok(preference);
      logger.error(`write userPreferenceJson failed to ${path}!`);
      return err({
        code: GlobalErrCode.DESKTOP_SETTING_WRITE_FAILED,
        reason: 'desktop setting write failed',
        cause: replaced.value,
      });
    },
  };
}
