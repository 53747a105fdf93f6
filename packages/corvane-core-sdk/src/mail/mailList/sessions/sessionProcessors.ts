import { MailItemType } from 'corvane-interface';
import type {
  GlobalEventListeners,
  MailIncrementUpdatePayload,
  MailTagUpdatePayload,
  PendingChange,
} from '../../../events/index.ts';
import type { SessionListItem } from '../../records.ts';
import {
  isSameTagList,
  pagesContainIds,
  processRemoveByIdsForPages,
  processTagUpdateForPages,
  updateItemsInPages,
} from '../pages/pageProcessors.ts';
import type { Pages, PagesEdit, ProcessedPages } from '../pages/types.ts';

type WithPages<Params> = Params & { pages: Pages<SessionListItem> };
type Processed = ProcessedPages<SessionListItem>;

export const getSessionId = ({ id }: SessionListItem) => id;

/** The events that change fields of listed conversations, in every kind of conversation list. */
export function createSessionListeners(
  applyEdit: (edit: PagesEdit<SessionListItem>, pending?: PendingChange) => void,
): GlobalEventListeners {
  const editWith =
    <Event>(process: (params: WithPages<Event>) => Processed) =>
    (event: Event & { pending?: PendingChange }) =>
      applyEdit((pages) => process({ ...event, pages }).pages, event.pending);
  return {
    SessionReadStatusUpdate: editWith(processSessionReadStatusUpdateForPages),
    SessionTagLocalUpdate: editWith(processSessionTagLocalUpdateForPages),
    MailTagUpdate: editWith(processSessionTagUpdateForPages),
  };
}

export function processSessionReadStatusUpdateForPages({
  pages,
  sessionIds,
  isRead,
}: WithPages<{ sessionIds: readonly string[]; isRead: boolean }>): Processed {
  return updateItemsInPages(pages, sessionIds, getSessionId, (session) =>
    session.read === isRead ? session : { ...session, read: isRead },
  );
}

export function processSessionTagUpdateForPages({
  type,
  ...change
}: WithPages<MailTagUpdatePayload>): Processed {
  if (type !== MailItemType.session) return { pages: change.pages, hasChanges: false };
  return processTagUpdateForPages({
    ...change,
    getId: getSessionId,
    getTagList: ({ tagList }) => tagList,
    setTagList: (session, tagList) => ({ ...session, tagList }),
  });
}

export function processSessionTagLocalUpdateForPages({
  pages,
  sessionId,
  tagList,
}: WithPages<{ sessionId: string; tagList: string[] }>): Processed {
  return updateItemsInPages(pages, [sessionId], getSessionId, (session) =>
    isSameTagList(session.tagList, tagList) ? session : { ...session, tagList },
  );
}

export function processSessionDeleteForPages({
  pages,
  ids,
}: WithPages<{ ids: readonly string[] }>): Processed {
  return processRemoveByIdsForPages({ pages, ids, getMailId: getSessionId });
}

export function checkPagesContainSessionIds({
  pages,
  ids,
}: WithPages<{ ids: readonly string[] }>): boolean {
  return pagesContainIds(pages, ids, getSessionId);
}

export function checkSessionListAffected(
  event: MailIncrementUpdatePayload,
  { folderId, tagId }: { folderId?: string; tagId?: string },
) {
  const affectedByFolder = event.affectedFolders?.some(({ id }) => id === folderId) ?? false;
  const affectedByTag = event.affectedTags?.some(({ id }) => id === tagId) ?? false;
  return { affectedByFolder, affectedByTag, isAffected: affectedByFolder || affectedByTag };
}

/** Silent new mail names its conversation but does not count. */
export function extractNewSessionIdsFromEvent(
  event: MailIncrementUpdatePayload,
  folderId: string | undefined,
): { newSessionIds: string[]; newMailCountDelta: number } {
  if (folderId === undefined) return { newSessionIds: [], newMailCountDelta: 0 };
  const announced = event.newStableIds?.[folderId] ?? [];
  const arrived = [...announced, ...(event.silenceNewStableIds?.[folderId] ?? [])];
  return {
    newSessionIds: arrived.flatMap(({ sessionId }) => sessionId || []),
    newMailCountDelta: announced.length,
  };
}
