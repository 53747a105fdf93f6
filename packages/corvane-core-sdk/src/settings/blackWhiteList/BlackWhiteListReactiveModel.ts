/*
 * Holds the addresses of one sender list, black or white, and keeps them in step with changes made
 * through the SDK. A fetch loads the whole list; after that, the bus events of this list edit the
 * held addresses without another request.
 */
import { emailKey } from 'corvane-spec';
import { QueryReactiveModel } from '../../base/QueryReactiveModel.ts';
import {
  type BlackWhiteListDeps,
  BlackWhiteListEventName,
  type BlackWhiteListType,
  getBlackWhiteList,
} from './blackWhiteListOperations.ts';

interface Senders {
  /** Email addresses and domains, newest first. */
  datalist: readonly string[];
}

export class BlackWhiteListReactiveModel extends QueryReactiveModel<Senders> {
  override isDropFromCache = false;

  constructor(deps: BlackWhiteListDeps, dataType: BlackWhiteListType) {
    super({
      empty: { datalist: [] },
      async fetch() {
        const result = await getBlackWhiteList(deps, { dataType });
        return result.applyOnOk(({ addresses }) => ({ datalist: addresses }));
      },
    });
    this.followFailedWrites();
    const events = BlackWhiteListEventName[dataType];
    const bus = deps.globalEventBus;
    const change = (datalist: readonly string[]) => this.commit({ datalist });
    // New addresses go to the front and replace older entries of the same sender: adding b to [a,
    // b] gives [b, a].
    this.addCleanup(
      bus.on(events.add, ({ addresses }) => change([...addresses, ...this.#except(addresses)])),
    );
    this.addCleanup(bus.on(events.delete, ({ addresses }) => change(this.#except(addresses))));
    this.addCleanup(bus.on(events.clear, () => change([])));
  }

  #except(addresses: readonly string[]): string[] {
    // Both sides are compared by emailKey, so two spellings with the same key count as one sender.
    const excluded = new Set(addresses.map(emailKey));
    return this.value.datalist.filter((address) => !excluded.has(emailKey(address)));
  }
}
