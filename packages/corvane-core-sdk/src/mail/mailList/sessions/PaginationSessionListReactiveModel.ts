import { MailItemType } from 'corvane-interface';
import type { SessionListItem } from '../../records.ts';
import type { ListDeps } from '../core/ListModel.ts';
import { PaginatedListModel } from '../core/PaginatedListModel.ts';
import type { MailListQueryParams } from '../query/index.ts';
import { getSessionListOptions, type SessionListExtra } from './getSessionListOptions.ts';
import {
  checkPagesContainSessionIds,
  checkSessionListAffected,
  createSessionListeners,
  extractNewSessionIdsFromEvent,
} from './sessionProcessors.ts';

/** The numbered pages of the conversations of one folder, tag or flag. */
export class PaginationSessionListReactiveModel extends PaginatedListModel<
  SessionListItem,
  SessionListExtra
> {
  constructor(deps: ListDeps, params: MailListQueryParams, pageSize: number) {
    super(getSessionListOptions(deps, params, pageSize));
    this.startReactive(deps, {
      ...createSessionListeners(this.applyEdit),
      MailIncrementUpdate: (event) => {
        this.countNewMails(extractNewSessionIdsFromEvent(event, params.folderId).newMailCountDelta);
        if (checkSessionListAffected(event, params).isAffected) this.refreshUnlessHeld();
        // A row also counts the mail that its conversation has in other folders.
        else this.#refreshIfCached(event.affectedSessionIds ?? []);
      },
      MailFolderIdUpdate: ({ type, ids, destFolderId }) => {
        if (destFolderId === params.folderId) this.refreshUnlessHeld();
        else if (type === MailItemType.session) this.#refreshIfCached(ids);
      },
      SessionDeleteUpdate: ({ ids }) => this.#refreshIfCached(ids),
      MailDisplayNameShowModeChange: () => this.refreshUnlessHeld(),
      MailListForceUpdate: () => this.refreshUnlessHeld(),
    });
    this.initLoad();
  }

  #refreshIfCached(ids: readonly string[]): void {
    if (checkPagesContainSessionIds({ pages: this.cachedPages, ids })) this.refreshUnlessHeld();
  }
}
