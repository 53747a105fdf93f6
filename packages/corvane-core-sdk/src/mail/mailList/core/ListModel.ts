import { type BasicError, type EitherResult, mayWorkLater } from 'corvane-err-utils';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import { isSameFailure, LoadRetries } from '../../../base/LoadRetries.ts';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import type { GlobalEventListeners, PendingChange } from '../../../events/index.ts';
import type { PagesEdit } from '../pages/types.ts';

export type ListDeps = Pick<
  SdkDeps,
  'requestClient' | 'globalEventBus' | 'getUserSettingRM' | 'getSystemEnvRM'
>;

export interface ListLoadState {
  isLoadingMore: boolean;
  loadingMoreError?: BasicError;
}

/** Applies to fetched rows the edits that were made since their request was sent. */
export type ReplayEdits<Item> = (items: readonly Item[]) => readonly Item[];

/**
 * A list whose rows are edited by events, also while a response with older rows is on its way. It follows
 * events with background requests, too, which a view can put on hold.
 */
export abstract class ListModel<
  Item,
  Stored extends ListLoadState,
  Shown = Stored,
> extends ReactiveModel<Stored, Shown> {
  readonly #versions = new VersionMutex();
  readonly #retries = new LoadRetries();
  readonly #journals = new Set<PagesEdit<Item>[]>();
  /** What the service may not know yet, so that its rows lack it. */
  readonly #unconfirmedEdits = new Set<PagesEdit<Item>>();
  #stopReactive: (() => void) | undefined;
  #isHeld = false;
  #hasMissedReload = false;

  /**
   * While held, the model still applies events to its rows but makes no background request. When
   * it is released, it reloads once if it missed anything. Explicit loads are never held back.
   */
  setHeld(isHeld: boolean): void {
    this.#isHeld = isHeld;
    if (isHeld || !this.#hasMissedReload) return;
    this.#hasMissedReload = false;
    this.reloadSilently();
  }

  override deactivate(): void {
    this.#stopReactive?.();
    this.#hasMissedReload = false;
    this.#versions.update();
    this.#retries.dispose();
  }

  protected abstract reloadSilently(): void;

  /** Applies an edit to the stored rows, and publishes only if it changed any. */
  protected abstract editStoredPages(edit: PagesEdit<Item>): void;

  /** Call it before the first request, which may itself cause events. */
  protected startReactive(
    { globalEventBus }: Pick<ListDeps, 'globalEventBus'>,
    listeners: GlobalEventListeners,
  ): void {
    this.#stopReactive = globalEventBus.subscribe(listeners);
  }

  /** Runs background work now, or leaves it to the reload that follows the hold. */
  protected refreshUnlessHeld(refresh = () => this.reloadSilently()): void {
    if (this.#isHeld) this.#hasMissedReload = true;
    else refresh();
  }

  protected publish(changes: Partial<Stored>): void {
    const { loadingMoreError } = this.originValue;
    const isSame = isSameFailure(loadingMoreError, changes.loadingMoreError);
    this.setValue({ ...this.originValue, ...changes, ...(isSame && { loadingMoreError }) });
  }

  protected readonly applyEdit = (edit: PagesEdit<Item>, pending?: PendingChange): void => {
    this.editPendingRows(edit);
    this.editStoredPages(edit);
    if (!pending) return;
    this.#unconfirmedEdits.add(edit);
    pending.onSettled(() => this.#unconfirmedEdits.delete(edit));
  };

  protected editPendingRows(edit: PagesEdit<Item>): void {
    for (const journal of this.#journals) journal.push(edit);
  }

  /**
   * Runs a load, of which only the latest may publish. Its rows have to be replayed: a late response would undo a
   * change, such as bringing back a deleted mail. What has failed, but may work later, is repeated silently.
   */
  protected async runLoad(
    load: (isExpired: () => boolean, replay: ReplayEdits<Item>) => Promise<EitherResult<undefined>>,
    repeat = () => this.reloadSilently(),
  ): Promise<EitherResult<undefined>> {
    const wasAwaited = this.originValue.isLoadingMore;
    const { isExpired } = this.#versions.update();
    this.#retries.start();
    const journal = [...this.#unconfirmedEdits];
    this.#journals.add(journal);
    try {
      const result = await load(isExpired, (items) =>
        journal.reduce((rows, edit) => edit([rows])[0] ?? [], items),
      );
      const isMissing = result.isErr() && mayWorkLater(result.value);
      if (!isExpired()) {
        this.#retries.end(() => this.refreshUnlessHeld(repeat), { isMissing, wasAwaited });
      }
      return result;
    } finally {
      this.#journals.delete(journal);
    }
  }
}
