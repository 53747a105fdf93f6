import type { MailIncrementUpdatePayload } from '../../../events/index.ts';
import { NotEffectiveFolderIds } from '../../constants/index.ts';
import { processRemoveByIdsForPages } from './pageProcessors.ts';
import type { Pages } from './types.ts';

export interface IncrementParams<Item> {
  event: MailIncrementUpdatePayload;
  /** Absent for a list that spans folders, or whose conditions only the service can judge. */
  folderId?: string;
  adapter: { getStableId: (item: Item) => string };
  matchNewMailsAcrossFolders?: boolean;
}

export interface IncrementEffects {
  hasRemovals: boolean;
  /** New or changed mail may belong in the list, so the caller must fetch it. */
  needsRefresh: boolean;
  isFolderAffected: boolean;
  newStableIds: string[];
  /** Increments name new mail by its stable id only, so this stays empty. */
  newMailIds: string[];
  /** The changed mails that the list holds. */
  updatedStableIds: string[];
  newMailCountDelta: number;
}

/** Mails of every list type carry their stable id in `id`. */
export const mailDataAdapter = { getStableId: ({ id }: { id: string }) => id };

/** Works out what a pushed increment means for a list of mails. */
export function processIncrementUpdateEvent<Item>({
  items,
  event,
  folderId,
  adapter,
  matchNewMailsAcrossFolders = false,
}: IncrementParams<Item> & { items: readonly Item[] }): IncrementEffects {
  const listedAmong = (ids: readonly string[] = []) => {
    if (ids.length === 0) return [];
    const wanted = new Set(ids);
    return [...new Set(items.map(adapter.getStableId).filter((id) => wanted.has(id)))];
  };
  const isInScope = (id: string) =>
    folderId === undefined
      ? !(matchNewMailsAcrossFolders && NotEffectiveFolderIds.includes(id))
      : id === folderId;
  const arrivals = (byFolder: MailIncrementUpdatePayload['newStableIds'] = {}) =>
    Object.entries(byFolder).flatMap(([id, mails]) => (isInScope(id) ? mails : []));

  const announced = arrivals(event.newStableIds);
  const arrived = [...announced, ...arrivals(event.silenceNewStableIds)];
  const updatedStableIds = listedAmong(event.updatedStableIds);
  const isScopeAffected = event.affectedFolders?.some(({ id }) => isInScope(id)) ?? false;
  const isJudgedLocally = folderId !== undefined || matchNewMailsAcrossFolders;
  // A mail that the list does not hold may match it after its change, as when it was tagged.
  const mayMatchNow = folderId === undefined && Boolean(event.updatedStableIds?.length);

  return {
    hasRemovals: listedAmong(event.removedStableIds).length > 0,
    needsRefresh:
      arrived.length > 0 || updatedStableIds.length > 0 || isScopeAffected || mayMatchNow,
    isFolderAffected: folderId !== undefined && isScopeAffected,
    newStableIds: isJudgedLocally ? arrived.map(({ id }) => id) : [],
    newMailIds: [],
    updatedStableIds,
    newMailCountDelta: isJudgedLocally ? announced.length : 0,
  };
}

/** Like `processIncrementUpdateEvent`, and also drops the removed mails from the pages. */
export function processIncrementUpdateEventForPages<Item>({
  pages,
  ...params
}: IncrementParams<Item> & { pages: Pages<Item> }): IncrementEffects & { pages: Pages<Item> } {
  const effects = processIncrementUpdateEvent({ ...params, items: pages.flat() });
  const ids = effects.hasRemovals ? (params.event.removedStableIds ?? []) : [];
  const remaining = processRemoveByIdsForPages({
    pages,
    ids,
    getMailId: params.adapter.getStableId,
  });
  return { ...effects, pages: remaining.pages };
}

/** A catch-up after a long pause names only folders; any row of them may have changed. */
export function namesNoMails(event: MailIncrementUpdatePayload): boolean {
  const { newStableIds = {}, silenceNewStableIds = {}, updatedStableIds, removedStableIds } = event;
  const lists = [...Object.values(newStableIds), ...Object.values(silenceNewStableIds)];
  return [...lists, updatedStableIds, removedStableIds].every((ids) => !ids?.length);
}
