/*
 * Shows one numbered page at a time and keeps it in step with mail events. Events that only change
 * a row become edits, while an increment or a move that concerns the list makes it read again
 * through refreshUnlessHeld. Both are judged against the cached pages and not just the visible
 * one.
 */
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
import type { ListDeps } from '../core/ListModel.ts';
import { PaginatedListModel } from '../core/PaginatedListModel.ts';
import { pagesContainIds } from '../pages/pageProcessors.ts';
import type { MailListQueryParams } from '../query/index.ts';
import {
  getMailId,
  getMailListOptions,
  type MailListExtra,
  MailListSource,
} from './MailListSource.ts';
import { createMailListeners, judgeIncrement, setReplyForwardStatus } from './mailReducers.ts';

/** The numbered pages of a folder, tag, flag or search, with one row per mail. */
export class PaginationMailListReactiveModel extends PaginatedListModel<
  MailListItem,
  MailListExtra
> {
  readonly #params: MailListQueryParams;
  readonly #mailSource: MailListSource;

  constructor(
    deps: ListDeps,
    params: MailListQueryParams,
    pageSize: number,
    nameShowMode: MailItemNameShowMode,
  ) {
    // Built before super, which needs it in its options, and stored afterwards so that reload can
    // ask whether the search is pinned.
    const source = new MailListSource(deps, params, nameShowMode);
    super(getMailListOptions(source, params, pageSize));
    this.#params = params;
    this.#mailSource = source;
    this.startReactive(deps, {
      ...createMailListeners(params, {
        // A page visited earlier is shown again from the cache, so a mail listed there matters as
        // much as one on the current page.
        getPages: () => this.cachedPages,
        applyEdit: this.applyEdit,
        reload: () => this.refreshUnlessHeld(),
      }),
      MailIncrementUpdate: (event) => this.#mailIncrementUpdateReducer(event),
      MailFolderIdUpdate: (event) => this.#mailFolderIdUpdateReducer(event),
    });
    // Comes after startReactive, so that events arriving during the first load are already heard.
    this.initLoad();
  }

  /** Reloads the current page. An explicit reload of a pinned search starts over at page 1. */
  override reload({ isSilence = false }: { isSilence?: boolean } = {}): Promise<void> {
    const isSearch = this.#params.forceUseSearch || this.#params.keywordParams;
    // A keyword search pinned to a source goes from page 2 back to page 1 and may change its
    // source, while a folder filtered by hasRead reloads page 2. A silent reload keeps the page
    // and the pin in both cases.
    return !isSilence && isSearch && this.#mailSource.isPinned
      ? this.loadPageData({ pageNumber: 1, replaceSource: true })
      : super.reload({ isSilence });
  }

  updateMailReplyForwardStatus(mailId: string, newStatus: MailReplyForwardStatus): void {
    this.applyEdit(setReplyForwardStatus(mailId, newStatus));
  }

  #mailIncrementUpdateReducer(event: MailIncrementUpdatePayload): void {
    const { concernsList, newMailCountDelta } = judgeIncrement(
      this.#params,
      this.cachedPages,
      event,
    );
    this.countNewMails(newMailCountDelta);
    if (concernsList) this.refreshUnlessHeld();
  }

  #mailFolderIdUpdateReducer({ type, ids, destFolderId }: MailFolderIdUpdatePayload): void {
    // The check for undefined is needed: a search across folders has no folderId either, so a move
    // without a destination would otherwise count as a move into it.
    const movedIn = destFolderId !== undefined && destFolderId === this.#params.folderId;
    if (
      movedIn ||
      (type === MailItemType.mail && pagesContainIds(this.cachedPages, ids, getMailId))
    ) {
      this.refreshUnlessHeld();
    }
  }
}
