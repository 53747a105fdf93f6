/*
 * Makes each operation of a field wait until the field is ready, then runs the original with the
 * same arguments. The wrapping is done per instance during initialization, and the unwrapped
 * operation stays reachable under a prefixed name. The watchdog here only logs a slow wait; ending
 * one is left to `processWaitDeferred`, which a field has to call for its own deferred.
 */
import { abstractFunc } from '../class/abstractFunc.ts';
import { createMixin } from '../class/Mixin.ts';
import { Deferred } from '../deferred/Deferred.ts';
import { LogCollector } from '../log/LogCollector.ts';
import type { FieldMembers } from './Field.ts';

const watchdogMs = 5000;

const operations = ['setValue', 'getValue', 'clear', 'validate', 'isDirty'] as const;

export interface AsynFieldMembers {
  /** Returns a deferred that resolves when the field is ready. */
  waitForFieldReady(...args: unknown[]): unknown;
  /** Ends a wait that has taken too long, as if the field were ready. */
  processWaitDeferred(
    deferred: Deferred<unknown> | null | undefined,
    delayMs: number,
    callback?: () => void,
  ): void;

  // The operations without the wait.

  AsynFieldSetValue?(value: unknown): unknown;
  AsynFieldGetValue?(args?: unknown): unknown;
  AsynFieldClear?(): unknown;
  AsynFieldValidate?(submitArgs?: unknown): unknown;
  AsynFieldIsDirty?(): unknown;
}

/** For a field that is not ready at once: its operations wait, and return deferreds. */
export const AsynField = createMixin<AsynFieldMembers, FieldMembers>({
  mixinName: 'AsynField',

  initialize() {
    const methods = this as unknown as Record<string, unknown>;
    for (const name of operations) {
      const operation = methods[name];
      if (typeof operation !== 'function') continue;
      // `isDirty` is kept as `AsynFieldIsDirty`, which lets the form's synchronous dirty check
      // skip the wait.
      methods[`AsynField${name.charAt(0).toUpperCase()}${name.slice(1)}`] = operation;
      methods[name] = (...args: unknown[]) => {
        const ready = Deferred.when(this.waitForFieldReady(...args));
        const watchdog = setTimeout(() => {
          if (this.objectDisposed) return;
          const text = `${this.__CLASS_NAME}[${this.name}][${name}] is timeout deferred!!`;
          LogCollector.pushLog({ level: 'error', text });
        }, watchdogMs);
        ready.always(() => clearTimeout(watchdog));
        // Disposal is checked after the wait, not at the call, because the field can be disposed
        // in between.
        return ready.then(() =>
          this.objectDisposed
            ? Deferred.createRejectedDeferred({ reason: 'DISPOSE_REJECT' })
            : operation.apply(this, args),
        );
      };
    }
  },

  dispose() {
    Object.assign(this, { setValue: null, getValue: null, clear: null, validate: null });
  },

  members: {
    waitForFieldReady: abstractFunc,

    processWaitDeferred(deferred, delayMs, callback) {
      if (!deferred) return;
      setTimeout(() => {
        // The timer is not cleared when the wait ends early, so a deferred that is already
        // fulfilled is left alone and `callback` is not run.
        if (deferred.isFulfilled()) return;
        if (this.objectDisposed) {
          deferred.cancel({ reason: 'DISPOSE_REJECT' });
          return;
        }
        // Runs before the deferred resolves, so whatever it prepares is there when the waiting
        // operations continue.
        callback?.();
        deferred.resolve(undefined);
      }, delayMs);
    },
  },
});
