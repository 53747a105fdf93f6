import {
  type MailItemNameShowMode,
  MailItemType,
  type MailReplyForwardStatus,
} from 'corvane-interface';
import type {
  MailFolderIdUpdatePayload,
  MailIncrementUpdatePayload,
} from '../../../events/index.ts';
import type { MailListItem } from '../../records.ts';
import { ContinuousListModel } from '../core/ContinuousListModel.ts';
import type { ListDeps } from '../core/ListModel.ts';
import { mailDataAdapter, namesNoMails } from '../pages/incrementProcessors.ts';
import { pagesContainIds } from '../pages/pageProcessors.ts';
import type { MailListQueryParams } from '../query/index.ts';
import {
  getMailId,
  getMailListOptions,
  type MailListExtra,
  MailListSource,
} from './MailListSource.ts';
import { createMailListeners, judgeIncrement, setReplyForwardStatus } from './mailReducers.ts';

/** The scrolling list of a folder, tag, flag or search, with one row per mail. */
export class MailListReactiveModelV2 extends ContinuousListModel<MailListItem, MailListExtra> {
  readonly #params: MailListQueryParams;

  constructor(
    deps: ListDeps,
    params: MailListQueryParams,
    pageSize: number,
    nameShowMode: MailItemNameShowMode,
  ) {
    super(getMailListOptions(new MailListSource(deps, params, nameShowMode), params, pageSize));
    this.#params = params;
    this.startReactive(deps, {
      ...createMailListeners(params, {
        getPages: () => this.originValue.pages,
        applyEdit: this.applyEdit,
        reload: () => this.refreshUnlessHeld(),
      }),
      MailIncrementUpdate: (event) => this.#mailIncrementUpdateReducer(event),
      MailFolderIdUpdate: (event) => this.#mailFolderIdUpdateReducer(event),
    });
    this.initLoad();
  }

  /** Queues a check that fetches new mail and reads the changed rows again. */
  appendCheckNewMailEvent({
    newStableIds = [],
    newMailIds = [],
    updatedStableIds = [],
  }: Partial<Record<'newStableIds' | 'newMailIds' | 'updatedStableIds', readonly string[]>>): void {
    this.enqueueCheck({ newStableIds, newMailIds, updatedStableIds });
  }

  updateMailReplyForwardStatus(mailId: string, newStatus: MailReplyForwardStatus): void {
    this.applyEdit(setReplyForwardStatus(mailId, newStatus));
  }

  #mailIncrementUpdateReducer(event: MailIncrementUpdatePayload): void {
    // Scrolling makes the cache grow, which must not make the list read all its rows again.
    if (event.historyOnly && this.originValue.hasMore) return;
    const effects = judgeIncrement(this.#params, this.originValue.pages, event);
    this.removeRows(event.removedStableIds ?? [], mailDataAdapter.getStableId);
    this.countNewMails(effects.newMailCountDelta);
    if (!effects.concernsList) return;
    if (namesNoMails(event)) this.markStale();
    // All updated ids, not only the listed ones: a page that holds others may be on its way.
    this.appendCheckNewMailEvent({ ...effects, updatedStableIds: event.updatedStableIds });
  }

  #mailFolderIdUpdateReducer({ type, ids, destFolderId }: MailFolderIdUpdatePayload): void {
    const { folderId } = this.#params;
    if (destFolderId !== undefined && destFolderId === folderId) this.refreshUnlessHeld();
    else if (type !== MailItemType.mail) return;
    else if (folderId !== undefined) this.removeRows(ids);
    else if (pagesContainIds(this.originValue.pages, ids, getMailId)) this.refreshUnlessHeld();
  }
}
