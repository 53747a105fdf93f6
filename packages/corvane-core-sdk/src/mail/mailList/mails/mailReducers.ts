/*
 * Translates mail events into edits of the listed pages or into reloads, for the scrolling and the
 * paginated list alike. An edit is a function from pages to pages, which the list runs through its
 * own applyEdit. Increments are only judged here: the result says whether they concern the list
 * and how many new mails to count, and each list decides what to do with that.
 */
import { MailItemType, MailReplyForwardStatus } from 'corvane-interface';
import type {
  GlobalEventListeners,
  MailIncrementUpdatePayload,
  MailReadStatusUpdatePayload,
  MailTagUpdatePayload,
  PendingChange,
} from '../../../events/index.ts';
import { SystemFolderIds } from '../../constants/index.ts';
import type { MailListItem } from '../../records.ts';
import {
  mailDataAdapter,
  processIncrementUpdateEventForPages,
} from '../pages/incrementProcessors.ts';
import {
  pagesContainIds,
  processReadStatusUpdateForPages,
  processReplyForwardStatusUpdateForPages,
  processTagUpdateForPages,
} from '../pages/pageProcessors.ts';
import type { Pages, PagesEdit } from '../pages/types.ts';
import {
  canMatchNewMailLocally,
  isMailListSearchMode,
  type MailListQueryParams,
} from '../query/index.ts';
import { getMailId } from './MailListSource.ts';

type MailEdit = PagesEdit<MailListItem>;

/** The events to which the scrolling and the paginated mail list react alike. */
export function createMailListeners(
  { folderId }: MailListQueryParams,
  {
    getPages,
    applyEdit,
    reload,
  }: {
    /**
     * A function and not an array, since the pages have to be those at the time of the event.
     */
    getPages: () => Pages<MailListItem>;
    applyEdit: (edit: MailEdit, pending?: PendingChange) => void;
    reload: () => void;
  },
): GlobalEventListeners {
  const { None, Replied, Forwarded } = MailReplyForwardStatus;
  // Search results may list a draft that has been sent by now.
  const mailDraftUpdateReducer = ({ removedDraftMailId: id }: { removedDraftMailId?: string }) => {
    // Without an id only the draft folder reloads. With one, so does any other list that shows
    // this mail.
    const isListed = id !== undefined && pagesContainIds(getPages(), [id], getMailId);
    if (isListed || folderId === SystemFolderIds.draft) reload();
  };
  return {
    MailReadStatusUpdate: (event) => applyEdit(readStatusUpdateReducer(event), event.pending),
    MailTagUpdate: (event) => applyEdit(mailChangeTagUpdateReducer(event), event.pending),
    MailReplyStatusUpdate: ({ mailId, isReplied }) =>
      applyEdit(setReplyForwardStatus(mailId, isReplied ? Replied : None)),
    MailForwardStatusUpdate: ({ mailId, isForwarded }) =>
      applyEdit(setReplyForwardStatus(mailId, isForwarded ? Forwarded : None)),
    MailDraftUpdate: mailDraftUpdateReducer,
    MailListForceUpdate: reload,
    MailDisplayNameShowModeChange: reload,
  };
}

/**
 * Only builds the edit. Nothing changes until the caller hands it to applyEdit.
 */
export function setReplyForwardStatus(mailId: string, newStatus: MailReplyForwardStatus): MailEdit {
  return (pages) =>
    processReplyForwardStatusUpdateForPages({ pages, mailId, newStatus, getMailId }).pages;
}

/** What an increment means for the list of a query. Only a plain folder counts new mail. */
export function judgeIncrement(
  params: MailListQueryParams,
  pages: Pages<MailListItem>,
  event: MailIncrementUpdatePayload,
) {
  // A query without a folder, such as one for a tag, is treated as a search even if it is not in
  // search mode, and so counts no new mail.
  const isSearch = isMailListSearchMode(params) || params.folderId === undefined;
  const matchesLocally = canMatchNewMailLocally(params);
  // The folder is passed on for a plain folder and for a search whose new mail can be matched
  // locally. For other searches it is undefined, as arrival in the folder does not tell whether a
  // mail fits the query. A local match without a folder looks at new mail in all folders.
  const effects = processIncrementUpdateEventForPages({
    pages,
    event,
    adapter: mailDataAdapter,
    folderId: !isSearch || matchesLocally ? params.folderId : undefined,
    matchNewMailsAcrossFolders: matchesLocally && params.folderId === undefined,
  });
  // The desktop lists only plain folders from its cache.
  const isAboutCache = isSearch && event.historyOnly;
  // The two fields after the spread replace those of effects, so they must stay behind it. For a
  // search, a delta of 3 becomes 0, although the list may still have to read again.
  return {
    ...effects,
    concernsList:
      !isAboutCache && (effects.needsRefresh || effects.hasRemovals || effects.isFolderAffected),
    newMailCountDelta: isSearch ? 0 : effects.newMailCountDelta,
  };
}

function readStatusUpdateReducer({ mailIds, isRead }: MailReadStatusUpdatePayload): MailEdit {
  return (pages) =>
    processReadStatusUpdateForPages<MailListItem>({
      pages,
      mailIds,
      isRead,
      getMailId,
      getIsRead: ({ read }) => read,
      // Makes a new row and leaves the old object as it is, so that a changed row can be told by
      // its identity.
      setIsRead: (mail, read) => ({ ...mail, read }),
    }).pages;
}

/** A conversation's tag change reaches every listed mail of that conversation. */
function mailChangeTagUpdateReducer({ type, ...change }: MailTagUpdatePayload): MailEdit {
  // The event type decides what ids are compared with. Ids ['both'] of a conversation change each
  // listed mail with that sessionId, while ids of type mail are looked up by mailId.
  return (pages) =>
    processTagUpdateForPages<MailListItem>({
      ...change,
      pages,
      getId: type === MailItemType.mail ? getMailId : ({ sessionId }) => sessionId ?? '',
      getTagList: ({ tagList }) => tagList,
      setTagList: (mail, tagList) => ({ ...mail, tagList }),
    }).pages;
}
