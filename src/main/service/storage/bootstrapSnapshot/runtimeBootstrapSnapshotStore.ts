/*
 * Stores the snapshot as JSON text in one entry of the app config, and validates it with
 * parseSnapshotValue on the way in and on the way out. Saving an invalid snapshot is an error,
 * while loading one counts as having none.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { readAs } from 'corvane-interface/responses';
import { jsonParse, jsonStringify } from 'corvane-spec';
import { AppConfigKey, type UserStorage } from '../userStorage.ts';
import { parseSnapshotValue, type RuntimeBootstrapSnapshot } from './runtimeBootstrapSnapshot.ts';

/** Keeps the one snapshot of an account. */
export interface RuntimeBootstrapSnapshotStore {
  /** The stored snapshot; nothing when there is none that this version can use. */
  load(): Promise<EitherResult<RuntimeBootstrapSnapshot | undefined>>;
  /**
   * An invalid snapshot is refused before anything is written, so the stored one stays.
   */
  replace(snapshot: RuntimeBootstrapSnapshot): Promise<EitherResult<undefined>>;
}

export function createRuntimeBootstrapSnapshotStore(
  storage: Pick<UserStorage, 'getAppConfig' | 'setAppConfig'>,
): RuntimeBootstrapSnapshotStore {
  return {
    async load() {
      const stored = await storage.getAppConfig(AppConfigKey.RuntimeBootstrapSnapshot);
      if (stored.isErr()) return stored;
      const decoded = jsonParse(stored.value ?? '');
      const validation = decoded.isOk() ? parseSnapshotValue(decoded.value) : undefined;
      // Text that cannot be decoded leaves the validation undefined and ends here too. Only a
      // failed read of the storage itself is returned as an error.
      if (validation?.status !== 'valid') return ok(undefined);
      // Earlier versions have stored it as it came.
      readAs('StartupInfo', validation.value.bootstrapConfig);
      return ok(validation.value);
    },

    async replace(snapshot) {
      const validation = parseSnapshotValue(snapshot);
      if (validation.status === 'invalid') {
        return err({
          code: GlobalErrCode.STORAGE_OP_ERROR,
          reason: `Refuse invalid runtime bootstrap snapshot: ${validation.reason}`,
        });
      }
      // The validated value is written, not the argument: zod drops keys that the object schemas
      // do not name, so an unknown entry point does not reach the storage.
      const text = jsonStringify(validation.value);
      if (text.isErr()) return text;
      return storage.setAppConfig(AppConfigKey.RuntimeBootstrapSnapshot, String(text.value));
    },
  };
}
