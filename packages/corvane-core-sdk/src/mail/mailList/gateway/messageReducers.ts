import { MailItemType } from 'corvane-interface';
import type { GlobalEventListeners, PendingChange } from '../../../events/index.ts';
import type { MailMessage } from '../../records.ts';
import { getMailId } from '../mails/MailListSource.ts';
import {
  processReadStatusUpdateForPages,
  processRemoveByIdsForPages,
  processTagUpdateForPages,
} from '../pages/pageProcessors.ts';
import type { PagesEdit } from '../pages/types.ts';

/** The events that change the read state and tags of the gateway's messages. */
export function createMessageListeners(
  applyEdit: (edit: PagesEdit<MailMessage>, pending?: PendingChange) => void,
): GlobalEventListeners {
  return {
    MailReadStatusUpdate({ mailIds, isRead, pending }) {
      applyEdit(
        (pages) =>
          processReadStatusUpdateForPages<MailMessage>({
            pages,
            mailIds,
            isRead,
            getMailId,
            getIsRead: (message) => message.isRead,
            setIsRead: (message) => ({ ...message, isRead }),
          }).pages,
        pending,
      );
    },
    MailTagUpdate({ type, pending, ...change }) {
      if (type !== MailItemType.mail) return;
      applyEdit(
        (pages) =>
          processTagUpdateForPages<MailMessage>({
            ...change,
            pages,
            getId: getMailId,
            getTagList: ({ tags }) => tags ?? [],
            setTagList: (message, tags) => ({ ...message, tags }),
          }).pages,
        pending,
      );
    },
  };
}

export function removeMessages(
  ids: readonly string[],
  getId: (message: MailMessage) => string = getMailId,
): PagesEdit<MailMessage> {
  return (pages) => processRemoveByIdsForPages({ pages, ids, getMailId: getId }).pages;
}
