import type { BasicError } from 'corvane-err-utils';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import {
  type BlackWhiteListDeps,
  BlackWhiteListEventName,
  type BlackWhiteListType,
  getBlackWhiteList,
} from './blackWhiteListOperations.ts';

export interface BlackWhiteListValue {
  /** Email addresses and domains, newest first. */
  datalist: readonly string[];
  isLoading: boolean;
  error?: BasicError;
}

export class BlackWhiteListReactiveModel extends ReactiveModel<BlackWhiteListValue> {
  override isDropFromCache = false;

  private readonly deps: BlackWhiteListDeps;
  private readonly dataType: BlackWhiteListType;
  private readonly loads = new VersionMutex();
  private readonly unsubscribes: (() => void)[];

  constructor(deps: BlackWhiteListDeps, dataType: BlackWhiteListType) {
    super({ initValue: { datalist: [], isLoading: true } });
    this.deps = deps;
    this.dataType = dataType;
    const events = BlackWhiteListEventName[dataType];
    const bus = deps.globalEventBus;
    this.unsubscribes = [
      bus.on(events.add, ({ addresses }) => this.change([...addresses, ...this.except(addresses)])),
      bus.on(events.delete, ({ addresses }) => this.change(this.except(addresses))),
      bus.on(events.clear, () => this.change([])),
    ];
    void this.reload();
  }

  async reload(): Promise<void> {
    const ticket = this.loads.update();
    this.setValue({ datalist: this.value.datalist, isLoading: true });
    const result = await getBlackWhiteList(this.deps, { dataType: this.dataType });
    if (ticket.isExpired()) return;
    this.setValue(
      result.isOk()
        ? { datalist: result.value.addresses, isLoading: false }
        : { ...this.value, isLoading: false, error: result.value },
    );
  }

  override deactivate(): void {
    for (const unsubscribe of this.unsubscribes.splice(0)) unsubscribe();
  }

  private except(addresses: readonly string[]): string[] {
    const excluded = new Set(addresses.map((address) => address.toLowerCase()));
    return this.value.datalist.filter((address) => !excluded.has(address.toLowerCase()));
  }

  private change(datalist: readonly string[]): void {
    this.setValue({ ...this.value, datalist });
    // A running load may have been served before the change.
    if (this.value.isLoading || this.value.error) void this.reload();
  }
}
