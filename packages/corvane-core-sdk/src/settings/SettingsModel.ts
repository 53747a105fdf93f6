import type { EitherResult } from 'corvane-err-utils';
import type { BaseDeps } from '../base/baseDeps.ts';
import { QueryReactiveModel, type QueryValue } from '../base/QueryReactiveModel.ts';
import type { GlobalEventListeners } from '../events/eventBus.ts';

export type SettingsDeps = Pick<BaseDeps, 'requestClient' | 'globalEventBus'>;

export type SettingsValue<Data> = QueryValue<Data>;

interface Options<Data> {
  initial: Data;
  fetch(): Promise<EitherResult<Data>>;
}

/** The service does not push most settings, so a model refreshes silently when a view returns. */
export class SettingsModel<Data extends object> extends QueryReactiveModel<Data> {
  protected readonly deps: SettingsDeps;
  #listenerCount = 0;
  #isStale = false;

  constructor(deps: SettingsDeps, { initial, fetch }: Options<Data>) {
    super({ empty: initial, fetch });
    this.deps = deps;
    this.followFailedWrites();
  }

  override onUpdate(listener: (value: SettingsValue<Data>) => void): () => void {
    if (this.#isStale && !this.runningLoad) void this.reload({ isSilence: !this.value.error });
    this.#isStale = false;
    this.#listenerCount += 1;
    const unsubscribe = super.onUpdate(listener);
    return () => {
      unsubscribe();
      this.#listenerCount -= 1;
      // A view that only resubscribes is back before this runs.
      queueMicrotask(() => {
        this.#isStale = this.#listenerCount <= 0;
      });
    };
  }

  /**
   * What is stored now: another device may have changed it since the view has loaded. Unlike a failed
   * reload, a failure leaves the view as it is, with what the user has edited there.
   */
  fetchStored(): Promise<EitherResult<Data>> {
    return this.fetch();
  }

  protected override refreshUnasked(): void {
    if (this.#listenerCount > 0) super.refreshUnasked();
    else this.#isStale = true;
  }

  protected readonly refresh = (): void => void this.load();

  protected follow(listeners: GlobalEventListeners): void {
    this.addCleanup(this.deps.globalEventBus.subscribe(listeners));
  }

  /** Shows a change at once, and takes it back if the write fails. */
  protected async writeOptimistically(
    apply: () => Partial<Data>,
    revert: () => Partial<Data>,
    write: () => Promise<EitherResult<unknown>>,
  ): Promise<EitherResult<undefined>> {
    this.patch(apply());
    const result = await write();
    if (result.isOk()) this.commit(apply());
    else this.patch(revert());
    return result.applyOnOk(() => undefined);
  }

  /** Waits until no load is running. */
  protected async settled(): Promise<void> {
    while (this.runningLoad) await this.runningLoad;
  }
}
