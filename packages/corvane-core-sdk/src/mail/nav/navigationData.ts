import { type EitherResult, ok } from 'corvane-err-utils';
import { NumericBoolean } from 'corvane-interface';
import type {
  NavigationFolder,
  NavigationShortcut,
  NavigationTag,
  RequestClient,
} from 'corvane-request-routes';
import * as z from 'zod/mini';
import { checkResponse } from '../../base/checkResponse.ts';

export interface NavigationSnapshot {
  folders: readonly NavigationFolder[];
  tags: readonly NavigationTag[];
}

/** The `parentId` of a top-level folder. */
export const RootLevelParentFolderId = '';

export const navigationRecordSchema = z.object({ id: z.string() });

const navigationSchema = z.object({
  folders: z.array(navigationRecordSchema),
  tags: z.optional(z.array(navigationRecordSchema)),
});

const shortcutsSchema = z.object({
  dataMap: z.optional(z.object({ go_mail: z.optional(z.array(z.object({ type: z.string() }))) })),
});

/**
 * The desktop client answers this from its own database, which may lack what was created a moment
 * ago. It leaves queries for POP mailboxes to the service, which is what `isFresh` makes use of.
 */
export async function requestNavigation(
  requestClient: RequestClient,
  { isFresh = false } = {},
): Promise<EitherResult<NavigationSnapshot>> {
  const response = await requestClient.request('NavigateGetMailNavData', {
    queryFolder: NumericBoolean.True,
    queryPop: isFresh ? NumericBoolean.True : NumericBoolean.False,
    queryTag: NumericBoolean.True,
    queryStack: NumericBoolean.False,
  });
  const result = checkResponse('NavigateGetMailNavData', response, navigationSchema);
  if (result.isErr()) return result;
  return ok({ folders: result.value.folders ?? [], tags: result.value.tags ?? [] });
}

/** Resolves to undefined after a failure, and to an empty array when none are stored yet. */
export async function requestShortcuts(
  requestClient: RequestClient,
): Promise<NavigationShortcut[] | undefined> {
  const response = await requestClient.request('NavigateGetShortcutList', {});
  const result = checkResponse('NavigateGetShortcutList', response, shortcutsSchema);
  return result.isOk() ? (result.value.dataMap?.go_mail ?? []) : undefined;
}
