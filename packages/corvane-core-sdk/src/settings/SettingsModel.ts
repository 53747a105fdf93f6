import type { BasicError, EitherResult } from 'corvane-err-utils';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import type { SdkDeps } from '../base/sdkDeps.ts';
import type { GlobalEventListeners } from '../events/eventBus.ts';

export type SettingsDeps = Pick<SdkDeps, 'requestClient' | 'globalEventBus'>;

export type SettingsValue<Data> = Data & { isLoading: boolean; error?: BasicError };

interface Options<Data> {
  initial: Data;
  fetch(): Promise<EitherResult<Data>>;
  /** Falls back to the initial data during a visible load and after a failed one. */
  clearsOnLoad?: boolean;
}

/**
 * Settings that load when the model is created and drop overtaken responses. The service does not
 * push most settings, so a model refreshes silently when a view returns to it.
 */
export class SettingsModel<Data extends object> extends ReactiveModel<SettingsValue<Data>> {
  protected readonly deps: SettingsDeps;
  private readonly options: Options<Data>;
  private readonly loads = new VersionMutex();
  private readonly cleanups: (() => void)[] = [];
  private runningLoad: Promise<unknown> | undefined;
  private listenerCount = 0;
  private isStale = false;

  constructor(deps: SettingsDeps, options: Options<Data>) {
    super({ initValue: { ...options.initial, isLoading: true } });
    this.deps = deps;
    this.options = options;
    void this.load();
  }

  /** With `isSilence`, keeps the current value until the response arrives. */
  async reload({ isSilence = false }: { isSilence?: boolean } = {}): Promise<void> {
    if (!isSilence) this.setValue({ ...this.fallback(), isLoading: true, error: undefined });
    await this.load();
  }

  override onUpdate(listener: (value: SettingsValue<Data>) => void): () => void {
    if (this.isStale && !this.runningLoad) void this.reload({ isSilence: !this.value.error });
    this.isStale = false;
    this.listenerCount += 1;
    const unsubscribe = super.onUpdate(listener);
    return () => {
      unsubscribe();
      this.listenerCount -= 1;
      // A view that only resubscribes is back before this runs.
      queueMicrotask(() => {
        this.isStale = this.listenerCount <= 0;
      });
    };
  }

  override deactivate(): void {
    for (const cleanup of this.cleanups.splice(0)) cleanup();
  }

  protected readonly refresh = (): void => void this.load();

  protected follow(listeners: GlobalEventListeners): void {
    this.addCleanup(this.deps.globalEventBus.subscribe(listeners));
  }

  protected addCleanup(cleanup: () => void): void {
    this.cleanups.push(cleanup);
  }

  protected patch(changes: Partial<Data>): void {
    this.setValue({ ...this.value, ...changes });
  }

  /** Applies a change that the service has accepted. A running load may have been served before it. */
  protected commit(changes: Partial<Data>): void {
    this.patch(changes);
    if (this.runningLoad || this.value.error) this.refresh();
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

  protected load(): Promise<EitherResult<undefined>> {
    const ticket = this.loads.update();
    const load = this.options.fetch().then((result) => {
      if (!ticket.isExpired()) {
        this.runningLoad = undefined;
        this.setValue(
          result.isOk()
            ? { ...result.value, isLoading: false }
            : { ...this.fallback(), isLoading: false, error: result.value },
        );
      }
      return result.applyOnOk(() => undefined);
    });
    this.runningLoad = load;
    return load;
  }

  private fallback(): Data {
    return this.options.clearsOnLoad ? this.options.initial : this.value;
  }
}
