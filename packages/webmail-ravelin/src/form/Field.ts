import { abstractFunc } from '../class/abstractFunc.ts';
import { createMixin } from '../class/Mixin.ts';
import type { Child } from '../component/Children.ts';
import type { EventTargetMembers } from '../events/eventTarget.ts';

export interface FieldMembers {
  /** Unique in its form. */
  name?: string | null;
  /** A value, or a function that returns one. */
  cfg_default_value?: unknown;
  /** Leaves the field out of the form's values. */
  cfg_disable_get_value?: boolean | 0 | 1 | null;

  /** Returns whether there is a default value. */
  setDefaultValue(): boolean;
  /** Whether the user has changed the value. */
  isDirty(): unknown;
  cleanDirty(): void;
  /** Marks the field as changed by the user, and fires `ChangeField`. */
  makeDirty(change?: unknown): void;
  setTabindex(tabIndex: number): void;

  // These can return a deferred.

  /** Rejects when the value can't be submitted. */
  validate(submitArgs?: unknown): unknown;
  clear(): unknown;
  getValue(args?: unknown): unknown;
  setValue(value: unknown): unknown;
}

/** What a form can hold. */
export interface FormField extends FieldMembers, EventTargetMembers, Child {}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    ChangeField: unknown;
  }
}

const dirtyFields = new WeakSet<object>();

/** A value that the user can change, usually as part of a form. */
export const Field = createMixin<FieldMembers, EventTargetMembers>({
  mixinName: 'Field',

  members: {
    setDefaultValue() {
      const { cfg_default_value: defaultValue } = this;
      if (defaultValue === undefined || defaultValue === null || Number.isNaN(defaultValue)) {
        return false;
      }
      this.setValue(typeof defaultValue === 'function' ? defaultValue.call(this) : defaultValue);
      return true;
    },

    isDirty() {
      return dirtyFields.has(this);
    },

    cleanDirty() {
      dirtyFields.delete(this);
    },

    makeDirty(change) {
      dirtyFields.add(this);
      this.fire('ChangeField', change);
    },

    validate: () => undefined,
    setTabindex: () => undefined,
    clear: abstractFunc,
    getValue: abstractFunc,
    setValue: abstractFunc,
  },
});
