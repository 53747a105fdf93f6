import { ReactiveModel, VersionMutex } from 'corvane-utils';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import type { GlobalEventListeners } from '../../../events/index.ts';

export type ListDeps = Pick<
  SdkDeps,
  'requestClient' | 'globalEventBus' | 'getUserSettingRM' | 'getSystemEnvRM'
>;

/** A model that follows events with background requests, which a view can put on hold. */
export abstract class HoldableModel<Stored, Shown = Stored> extends ReactiveModel<Stored, Shown> {
  /** Every load takes a ticket; only the latest one may publish. */
  protected readonly version = new VersionMutex();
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
    this.version.update();
  }

  protected abstract reloadSilently(): void;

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
    this.setValue({ ...this.originValue, ...changes });
  }
}
