import { createMixin } from '../class/Mixin.ts';
import { Deferred } from './Deferred.ts';

export interface FlowDeferredMembers {
  /**
   * Runs the callback after the earlier ones with this key, whether these succeeded or failed. It
   * gets the previous result or error. Without a key, there is one common flow.
   */
  createFlowDeferred<Result>(
    callback: (previous: unknown) => Result | PromiseLike<Result>,
    flowKey?: string,
  ): Deferred<Result>;
  /** Cancels the previous deferred with this key, for which nobody waits any more. */
  processSingleDeferred<Single extends Deferred<unknown>>(
    deferred: Single,
    singleKey?: string,
  ): Single;
  cancelSingleDeferred(singleKey?: string): void;
}

type Ends = Map<string | undefined, Deferred<unknown>>;

const workByOwner = new WeakMap<object, { flows: Ends; singles: Ends }>();

/** Work that runs one after another, and work of which only the latest counts. */
export const FlowDeferred = createMixin<FlowDeferredMembers>({
  mixinName: 'FlowDeferred',

  dispose() {
    const { flows, singles } = getWork(this);
    workByOwner.delete(this);
    for (const deferred of [...flows.values(), ...singles.values()]) {
      deferred.cancel({ reason: 'DISPOSE_REJECT' });
    }
  },

  members: {
    createFlowDeferred<Result>(
      callback: (previous: unknown) => Result | PromiseLike<Result>,
      flowKey?: string,
    ) {
      const work = getWork(this);
      const { flows } = work;
      const previous = flows.get(flowKey) ?? Deferred.createResolvedDeferred();
      const end = previous.always((result) =>
        // Steps that were waiting must not run on a disposed object.
        this.objectDisposed || workByOwner.get(this) !== work
          ? Deferred.createRejectedDeferred({ reason: 'DISPOSE_REJECT' })
          : callback(result),
      );
      flows.set(flowKey, end);
      return end as Deferred<Result>;
    },

    processSingleDeferred(deferred, singleKey) {
      this.cancelSingleDeferred(singleKey);
      getWork(this).singles.set(singleKey, deferred);
      return deferred;
    },

    cancelSingleDeferred(singleKey) {
      getWork(this).singles.get(singleKey)?.cancel({ reason: 'SINGLE_REJECT' });
    },
  },
});

function getWork(owner: object): { flows: Ends; singles: Ends } {
  const work = workByOwner.get(owner) ?? { flows: new Map(), singles: new Map() };
  workByOwner.set(owner, work);
  return work;
}
