import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { jsonParse, jsonStringify } from 'corvane-spec';
import { observable, type ReadonlyObservable } from 'corvane-utils';
import * as z from 'zod/mini';
import { type LocalStateApi, LocalStateKey } from '../localState/localStateApi.ts';

export type PageDensity = 'COMPACT' | 'COMFORTABLE';

export interface RendererPreferenceSnapshot {
  pageDensity: PageDensity;
  mailTableToolsEnabled: boolean;
}

export interface RendererPreference {
  snapshot: ReadonlyObservable<RendererPreferenceSnapshot>;
  setPageDensity: (pageDensity: PageDensity) => void;
  /** Follows the local-state flags. Returns a function that disconnects. */
  connectLocalState: () => () => void;
}

type GetStorage = () => Pick<Storage, 'getItem' | 'setItem'>;

// Loose, so that fields written by a newer version survive a save.
const storedSchema = z.looseObject({
  pageDensity: z._default(z.enum(['COMPACT', 'COMFORTABLE']), 'COMFORTABLE'),
});
type Stored = z.output<typeof storedSchema>;

function readStored(storage: GetStorage, key: string): EitherResult<Stored | undefined> {
  try {
    const json = jsonParse(storage().getItem(key) ?? '');
    return ok(json.isOk() ? storedSchema.safeParse(json.value).data : undefined);
  } catch (cause) {
    return err({
      code: GlobalErrCode.RENDERER_PREFERENCE_STORAGE_READ_FAILED,
      reason: 'Failed to read cached renderer preference',
      cause,
    });
  }
}

function writeStored(storage: GetStorage, key: string, stored: Stored): EitherResult<unknown> {
  const json = jsonStringify(stored);
  if (json.isErr()) return json;
  try {
    storage().setItem(key, json.value ?? '{}');
    return ok();
  } catch (cause) {
    return err({
      code: GlobalErrCode.RENDERER_PREFERENCE_STORAGE_WRITE_FAILED,
      reason: 'Failed to persist renderer preference',
      cause,
    });
  }
}

/** An account's display preferences, cached in local storage so that the first paint has them. */
export function createRendererPreference({
  accountKey,
  storage,
  localState,
}: {
  /** The API origin, a slash and the lower-cased account id. */
  accountKey: string;
  storage: GetStorage;
  localState?: LocalStateApi;
}): RendererPreference {
  const key = `webmail-renderer-preference:${accountKey}`;
  const read = readStored(storage, key);
  let stored = (read.isOk() ? read.value : undefined) ?? storedSchema.parse({});
  const areToolsEnabled = () => localState?.get(LocalStateKey.MailTableToolsDisabled) !== true;
  const snapshot = observable({ ...stored, mailTableToolsEnabled: areToolsEnabled() });

  function syncTools() {
    const mailTableToolsEnabled = areToolsEnabled();
    const current = snapshot.getValue();
    if (current.mailTableToolsEnabled === mailTableToolsEnabled) return;
    snapshot.setValue({ ...current, mailTableToolsEnabled });
  }

  return {
    snapshot,
    setPageDensity(pageDensity) {
      stored = { ...stored, pageDensity };
      // A failed write only costs the next start its head start.
      writeStored(storage, key, stored);
      const current = snapshot.getValue();
      if (current.pageDensity !== pageDensity) snapshot.setValue({ ...current, pageDensity });
    },
    connectLocalState() {
      const unsubscribe = localState?.subscribe((changedKey) => {
        if (changedKey === LocalStateKey.MailTableToolsDisabled) syncTools();
      });
      syncTools();
      return () => unsubscribe?.();
    },
  };
}
