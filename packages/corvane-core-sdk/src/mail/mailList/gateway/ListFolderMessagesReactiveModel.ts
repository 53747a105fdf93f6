import { MailItemType } from 'corvane-interface';
import type { MailIncrementUpdatePayload } from '../../../events/index.ts';
import { SystemFolderIds } from '../../constants/index.ts';
import type { MailMessage } from '../../records.ts';
import { CursorListModel } from '../core/CursorListModel.ts';
import type { ListDeps } from '../core/ListModel.ts';
import { getMailId } from '../mails/MailListSource.ts';
import {
  mailDataAdapter,
  processIncrementUpdateEventForPages,
} from '../pages/incrementProcessors.ts';
import { updateItemsInPages } from '../pages/pageProcessors.ts';
import { type FolderListParams, listFolderMessages } from './folderPages.ts';
import { createMessageListeners, removeMessages } from './messageReducers.ts';

const $select =
  'id,mailId,sessionId,folderId,subject,summary,from,toRecipients,ccRecipients,sentDateTime,receivedDateTime,isRead,priority,hasAttachments,tags,isReplied,isForwarded,innerExtensions,confidentialityForSave';

/** The mails of one folder, or of one date group of it, paged by cursor. */
export class ListFolderMessagesReactiveModel extends CursorListModel<
  MailMessage,
  { mailList: readonly MailMessage[] }
> {
  constructor(deps: ListDeps, params: FolderListParams) {
    super({
      async fetchPage(cursor) {
        const page = await listFolderMessages(deps, {
          ...params,
          $select,
          ...(cursor && { cursor }),
        });
        return page.applyOnOk(({ messages, ...position }) => ({ ...position, items: messages }));
      },
      getItemId: getMailId,
      getStableId: mailDataAdapter.getStableId,
      nameRows: (mailList) => ({ mailList }),
    });
    const { folderId } = params;
    const reload = () => this.refreshUnlessHeld();
    this.startReactive(deps, {
      ...createMessageListeners(this.applyEdit),
      MailFolderIdUpdate: ({ type, ids, destFolderId }) => {
        if (type !== MailItemType.mail) return;
        if (destFolderId === folderId) reload();
        else this.applyEdit(removeMessages(ids));
      },
      MailIncrementUpdate: (event) => this.#mailIncrementUpdateReducer(event, folderId),
      MailReplyStatusUpdate: ({ mailId, isReplied }) =>
        this.updateReplyForwardStatus(mailId, { isReplied }),
      MailForwardStatusUpdate: ({ mailId, isForwarded }) =>
        this.updateReplyForwardStatus(mailId, { isForwarded }),
      MailListForceUpdate: reload,
      ...(folderId === SystemFolderIds.draft && { MailDraftUpdate: reload }),
    });
    this.loadMore();
  }

  updateReplyForwardStatus(
    mailId: string,
    fields: Pick<MailMessage, 'isReplied' | 'isForwarded'>,
  ): void {
    const update = (message: MailMessage) => {
      const next = { ...message, ...fields };
      const isSame =
        next.isReplied === message.isReplied && next.isForwarded === message.isForwarded;
      return isSame ? message : next;
    };
    this.applyEdit((pages) => updateItemsInPages(pages, [mailId], getMailId, update).pages);
  }

  #mailIncrementUpdateReducer(event: MailIncrementUpdatePayload, folderId: string): void {
    // The service lists the folder, however much of it is cached.
    if (event.historyOnly) return;
    const { pages } = this.originValue;
    const adapter = mailDataAdapter;
    const { needsRefresh, newStableIds, updatedStableIds } = processIncrementUpdateEventForPages({
      pages,
      event,
      folderId,
      adapter,
    });
    this.applyEdit(removeMessages(event.removedStableIds ?? [], adapter.getStableId));
    if (newStableIds.length > 0 && updatedStableIds.length === 0) {
      this.refreshUnlessHeld(() => this.loadRows(newStableIds));
    } else if (needsRefresh) {
      this.refreshUnlessHeld();
    }
  }
}
