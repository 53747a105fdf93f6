import { startTimer } from 'corvane-utils';
import { LoadingModel, type LoadState } from '../../../base/LoadingModel.ts';
import type { MailIncrementUpdatePayload } from '../../../events/index.ts';
import type { ListDeps } from '../core/ListModel.ts';
import {
  mailDataAdapter,
  namesNoMails,
  processIncrementUpdateEvent,
} from '../pages/incrementProcessors.ts';
import {
  getMailAggregations,
  type MailAggregationParams,
  type MailAggregations,
} from './getMailAggregations.ts';
import { searchCacheMs } from './searchMails.ts';

export type MailAggregationsValue = MailAggregations & LoadState;

/**
 * The groups of a sorted list. They follow moves, new mail and deletions; the lists of the groups
 * don't follow new mail, so a view reloads those whose total has changed.
 */
export class QueryMailAggregationsReactiveModel extends LoadingModel<MailAggregations> {
  readonly #deps: ListDeps;
  readonly #params: MailAggregationParams;
  #cancelDelayedReload: (() => void) | undefined;

  constructor(deps: ListDeps, params: MailAggregationParams) {
    super({ initValue: { isLoading: true, groups: [] } });
    this.#deps = deps;
    this.#params = params;
    const unsubscribe = deps.globalEventBus.subscribe({
      MailFolderIdUpdate: () => this.#reloadSoon(),
      MailIncrementUpdate: (event) => {
        if (this.#mayChangeTotals(event)) this.#reloadSoon();
      },
    });
    this.addCleanup(unsubscribe);
    this.addCleanup(() => this.#cancelDelayedReload?.());
    void this.load();
  }

  protected override fetch() {
    return getMailAggregations(this.#deps, this.#params);
  }

  #reloadSoon(): void {
    this.#cancelDelayedReload?.();
    this.#cancelDelayedReload = startTimer(() => this.refreshUnasked(), searchCacheMs);
  }

  /** False for a mail that was only read or tagged, and for one that was only cached. */
  #mayChangeTotals(event: MailIncrementUpdatePayload): boolean {
    if (event.historyOnly) return false;
    const { folderId } = this.#params.query;
    const { newStableIds, needsRefresh } = processIncrementUpdateEvent({
      items: [],
      event,
      folderId,
      adapter: mailDataAdapter,
      matchNewMailsAcrossFolders: folderId === undefined,
    });
    const hasRemovals = Boolean(event.removedStableIds?.length);
    return newStableIds.length > 0 || hasRemovals || (needsRefresh && namesNoMails(event));
  }
}
