/*
 * Answers requests for the navigation shortcuts from memory and keeps that list in step with the
 * cache and the service. Creating the routes already starts loading the cache and a first refresh.
 * A read waits for the cache only, starts another refresh and returns what `current` holds. A save
 * merges the edit with the service's latest list, and a version counter keeps refreshes that began
 * earlier from undoing it.
 */
import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type {
  NavigationShortcut,
  RequestClient,
  ShortcutListResponse,
} from 'corvane-request-routes';
import type { RequestRoutes } from 'corvane-request-routes/node';
import { jsonParse } from 'corvane-spec';
import { createSingletonCachePromiseFn, type Observable } from 'corvane-utils';
import { z } from 'zod';
import { getLogger } from '../../monitor/logger.ts';
import { requestErrorToString } from '../../monitor/requestErrorToString.ts';

const logger = getLogger('main.service.requestClient');

/** Where an account keeps the favourites of its navigation. */
export interface NavigationShortcutSource {
  /** The current response; nothing until the cache or the service has provided one. */
  current: Observable<ShortcutListResponse | undefined>;
  /** Returns the JSON text of the list that was kept last. */
  loadCache: () => Promise<EitherResult<string | undefined>>;
  /**
   * Receives the bare list as JSON, not the whole response, in the form that `loadCache` has to
   * return.
   */
  replaceCache: (json: string) => Promise<EitherResult<unknown>>;
}

/**
 * Unknown fields of an entry are kept, so they survive a save. A single entry with an unknown
 * `type` makes the whole list invalid.
 */
const shortcutList = z.array(
  z.looseObject({
    type: z.enum(['folder', 'tag', 'unread']),
    objectId: z.string().optional(),
    always: z.boolean().optional(),
  }),
);

/** The favourites: at hand at once from the last time, and then as the service has them. */
export function createNavigationShortcutRoutes(
  requestFromService: RequestClient['request'],
  { current, loadCache, replaceCache }: NavigationShortcutSource,
): Partial<RequestRoutes> {
  // Counts the saves that changed the local list.
  let saveVersion = 0;

  async function takeCached(): Promise<void> {
    const cached = await loadCache();
    if (cached.isErr()) return logFailure('[navigationShortcutsCache] load failed', cached.value);
    const shortcuts = parseShortcuts(cached.value);
    // The first refresh runs at the same time and may have finished already; its newer list must
    // not be replaced by the cached one.
    if (shortcuts && !current.getValue()) current.setValue(toResponse(shortcuts));
  }

  const refresh = createSingletonCachePromiseFn(async () => {
    // Taken before the request: if a save raises the version from 0 to 1 meanwhile, the response
    // may predate that save and is not applied.
    const versionBefore = saveVersion;
    const response = await requestFromService('NavigateGetShortcutList', {});
    if (response.isErr()) {
      logFailure('[navigationShortcutsRefresh] NavigateGetShortcutList failed', response.value);
    } else if (saveVersion === versionBefore) {
      // A response without `go_mail` counts as an empty list and clears the favourites.
      await apply(response.value.dataMap?.go_mail ?? [], response.value);
    }
    return response;
  });

  async function apply(shortcuts: NavigationShortcut[], previous?: ShortcutListResponse) {
    // Memory comes first, so readers see the list even when writing the cache fails, which is only
    // logged.
    current.setValue(toResponse(shortcuts, previous));
    const kept = await replaceCache(JSON.stringify(shortcuts));
    if (kept.isErr()) logFailure('[navigationShortcutsCache] save failed', kept.value);
  }

  const cacheLoad = takeCached();
  void refresh();

  return {
    async NavigateGetShortcutList() {
      await cacheLoad;
      // Not awaited: this call returns the list known now, and what the refresh brings shows up
      // through `current` and in later calls.
      void refresh();
      const response = current.getValue();
      if (response) return ok(response);
      return err({
        code: GlobalErrCode.MAIL_MOVE_SHORTCUT_LOCAL_SHORTCUT_LIST_NOT_READY,
        reason: 'local navigation shortcuts are not ready',
      });
    },

    async NavigateSaveShortcutList(parameters) {
      // A text that is no valid list goes to the service as given, without a merge, and leaves
      // memory and cache alone.
      let shortcuts = parseShortcuts(parameters.shortcuts);
      const known = current.getValue()?.dataMap?.go_mail;
      if (shortcuts && known) {
        const latest = await requestFromService('NavigateGetShortcutList', {});
        // Without the latest list, a save could undo the changes of another device, so it ends
        // here with that error.
        if (latest.isErr()) return latest;
        shortcuts = mergeShortcuts(known, shortcuts, latest.value.dataMap?.go_mail ?? []);
      }
      const response = await requestFromService('NavigateSaveShortcutList', {
        ...parameters,
        ...(shortcuts && { shortcuts: JSON.stringify(shortcuts) }),
      });
      if (response.isErr() || !shortcuts) return response;
      // Raised before `apply` waits for the cache, since a refresh that ends during that wait
      // would otherwise still pass its check.
      saveVersion += 1;
      await apply(shortcuts, current.getValue());
      return ok(toResponse(shortcuts));
    },
  };
}

/** Keeps what another device has added to the list or removed from it since `known`. */
function mergeShortcuts(
  known: readonly NavigationShortcut[],
  edited: readonly NavigationShortcut[],
  latest: readonly NavigationShortcut[],
): NavigationShortcut[] {
  // Compares by key only, so an entry whose `always` differs counts as the same one.
  const isIn = (list: readonly NavigationShortcut[]) => {
    const keys = new Set(list.map(toKey));
    return (shortcut: NavigationShortcut) => keys.has(toKey(shortcut));
  };
  const [wasKnown, isEdited, isLatest] = [isIn(known), isIn(edited), isIn(latest)];
  // With A and B known, B, A, C edited and A, D latest, the result is A, C, D: B was removed
  // elsewhere, C is new here and D is new there. Entries in both lists keep the order and the
  // fields of the edit.
  return [
    ...edited.filter((shortcut) => isLatest(shortcut) || !wasKnown(shortcut)),
    ...latest.filter((shortcut) => !wasKnown(shortcut) && !isEdited(shortcut)),
  ];
}

/**
 * Unread entries share one key whatever their `objectId`, so they count as the same shortcut.
 */
const toKey = ({ type, objectId }: NavigationShortcut) =>
  type === 'unread' ? type : `${type} ${objectId}`;

/** Reads a list from its JSON text; nothing when the text holds none. */
function parseShortcuts(json = ''): NavigationShortcut[] | undefined {
  const parsed = jsonParse(json);
  // `safeParse` does not throw; its `data` is undefined when the value does not fit the schema.
  return parsed.isOk() ? shortcutList.safeParse(parsed.value).data : undefined;
}

function toResponse(shortcuts: NavigationShortcut[], previous?: ShortcutListResponse) {
  // Other fields and other lists of `previous` stay, and only `go_mail` is replaced.
  return { ...previous, dataMap: { ...previous?.dataMap, go_mail: shortcuts } };
}

function logFailure(what: string, error: BasicError): void {
  logger.error(`${what}: ${requestErrorToString(error)}`);
}
