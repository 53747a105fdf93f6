/*
 * Makes chosen methods of an object refuse to run while it is locked. At initialization each of
 * them is replaced on the instance by a wrapper that asks `isLock` on every call, so a change of
 * the lock needs no new wrapping. The lock state and the wrapped names are kept outside the
 * object.
 */
import { createMixin } from '../class/Mixin.ts';
import { Deferred } from '../deferred/Deferred.ts';
import type { EventTargetMembers } from '../events/eventTarget.ts';

export interface LockableMembers {
  /** The methods that return a rejected deferred while the object is locked. */
  cfg_lock_methods?: readonly string[] | null;
  /** Starts locked. */
  cfg_lock?: boolean | 0 | 1 | null;
  isLock(): boolean;
  /** Returns whether the lock has changed. */
  setLock(isLocked: unknown): boolean;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    ChangeLockStatus: boolean;
  }
}

const lockedObjects = new WeakSet<object>();
const wrappedMethods = new WeakMap<object, string[]>();

export const Lockable = createMixin<LockableMembers, EventTargetMembers>({
  mixinName: 'Lockable',

  initialize() {
    const methods = this as unknown as Record<string, unknown>;
    const wrapped: string[] = [];
    for (const name of this.cfg_lock_methods ?? []) {
      const method = methods[name];
      if (typeof method !== 'function') continue;
      methods[name] = (...args: unknown[]) =>
        this.isLock() ? Deferred.createRejectedDeferred() : method.apply(this, args);
      wrapped.push(name);
    }
    wrappedMethods.set(this, wrapped);
    // Goes through `setLock`, so an object that starts locked fires `ChangeLockStatus` too.
    if (this.cfg_lock) this.setLock(true);
  },

  dispose() {
    // Lets go of the wrappers and the methods they hold.
    for (const name of wrappedMethods.get(this) ?? []) Object.assign(this, { [name]: null });
    wrappedMethods.delete(this);
  },

  members: {
    isLock() {
      return lockedObjects.has(this);
    },

    setLock(isLocked) {
      const flag = !!isLocked;
      // Locking twice fires one event: the second call returns false here.
      if (flag === this.isLock()) return false;
      if (flag) lockedObjects.add(this);
      else lockedObjects.delete(this);
      this.fire('ChangeLockStatus', flag);
      return true;
    },
  },
});
