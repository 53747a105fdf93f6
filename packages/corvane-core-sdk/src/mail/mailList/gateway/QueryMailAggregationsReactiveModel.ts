import type { BasicError } from 'corvane-err-utils';
import { startTimer } from 'corvane-utils';
import type { MailIncrementUpdatePayload } from '../../../events/index.ts';
import { HoldableModel, type ListDeps } from '../core/HoldableModel.ts';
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

export interface MailAggregationsValue extends MailAggregations {
  isLoading: boolean;
  error?: BasicError;
}

/**
 * The groups of a sorted list. They follow moves, new mail and deletions; the lists of the groups
 * don't follow new mail, so a view reloads those whose total has changed.
 */
export class QueryMailAggregationsReactiveModel extends HoldableModel<MailAggregationsValue> {
  readonly #deps: ListDeps;
  readonly #params: MailAggregationParams;
  #cancelDelayedReload: (() => void) | undefined;

  constructor(deps: ListDeps, params: MailAggregationParams) {
    super({ initValue: { isLoading: true, groups: [] } });
    this.#deps = deps;
    this.#params = params;
    this.startReactive(deps, {
      MailFolderIdUpdate: () => this.#reloadSoon(),
      MailIncrementUpdate: (event) => {
        if (this.#mayChangeTotals(event)) this.#reloadSoon();
      },
    });
    void this.reload();
  }

  /** A failure keeps the groups; a silent one shows no error over groups that are on display. */
  async reload({ isSilence = false }: { isSilence?: boolean } = {}): Promise<void> {
    if (!isSilence) this.publish({ isLoading: true, error: undefined });
    const { isExpired } = this.version.update();
    const result = await getMailAggregations(this.#deps, this.#params);
    if (isExpired()) return;
    if (result.isOk()) this.setValue({ ...result.value, isLoading: false });
    else if (this.value.isLoading) this.publish({ isLoading: false, error: result.value });
  }

  override deactivate(): void {
    super.deactivate();
    this.#cancelDelayedReload?.();
  }

  protected override reloadSilently(): void {
    void this.reload({ isSilence: true });
  }

  #reloadSoon(): void {
    this.#cancelDelayedReload?.();
    this.#cancelDelayedReload = startTimer(() => this.refreshUnlessHeld(), searchCacheMs);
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
