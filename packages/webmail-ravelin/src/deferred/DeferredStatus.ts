/*
 * Lets an object carry one current piece of work as a deferred and answers questions about its
 * state by asking that deferred each time. The link sits in a module-wide weak map keyed by the
 * owner, so no status flag has to be kept in step. With no deferred set, only isWaiting is true.
 */
import { createMixin } from '../class/Mixin.ts';
import type { Deferred } from './Deferred.ts';

export interface DeferredStatusMembers {
  setWorkDeferred<Work extends Deferred<unknown>>(deferred: Work): Work;
  getWorkDeferred(): Deferred<unknown> | undefined;
  /** Makes the object wait for new work. */
  clearWorkDeferred(): void;
  cancelWorkDeferred(reason: unknown): void;
  /** No work has started. */
  isWaiting(): boolean;
  isWorking(): boolean;
  /** Whether the work has succeeded or failed. */
  isFinished(): boolean;
  isError(): boolean;
  isSuccessful(): boolean;
}

const workByOwner = new WeakMap<object, Deferred<unknown>>();

/** The status of an object's current work. */
export const DeferredStatus = createMixin<DeferredStatusMembers>({
  mixinName: 'DeferredStatus',

  dispose() {
    // Cancelling comes first because it looks the deferred up in the map, and the next call
    // removes it from there.
    this.cancelWorkDeferred({ reason: 'DISPOSE_REJECT' });
    this.clearWorkDeferred();
  },

  members: {
    setWorkDeferred(deferred) {
      workByOwner.set(this, deferred);
      return deferred;
    },

    getWorkDeferred() {
      return workByOwner.get(this);
    },

    clearWorkDeferred() {
      workByOwner.delete(this);
    },

    cancelWorkDeferred(reason) {
      this.getWorkDeferred()?.cancel(reason);
    },

    isWaiting() {
      return !this.getWorkDeferred();
    },

    isWorking() {
      // Comparing with false keeps an object without work out, since the chain then gives
      // undefined.
      return this.getWorkDeferred()?.isFulfilled() === false;
    },

    isFinished() {
      return this.getWorkDeferred()?.isFulfilled() === true;
    },

    isError() {
      return this.getWorkDeferred()?.isRejected() === true;
    },

    isSuccessful() {
      return this.getWorkDeferred()?.isResolved() === true;
    },
  },
});
