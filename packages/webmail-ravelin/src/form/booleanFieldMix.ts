import { createMixin } from '../class/Mixin.ts';
import type { Component } from '../component/Component.ts';
import * as domUtils from '../dom/domUtils.ts';
import { BooleanField } from './BooleanField.ts';
import type { FieldMembers } from './Field.ts';

export interface BooleanFieldMixMembers {
  /** Switches the field's check box. */
  toggleMixRecord(isOn: unknown): void;
}

const checkboxes = new WeakMap<object, BooleanField>();

/**
 * Makes a field optional: with its check box off, it has no value. The check box is on the element
 * of class `e_boolean_field_mix` inside the field.
 */
export const booleanFieldMix = createMixin<BooleanFieldMixMembers, Component & FieldMembers>({
  mixinName: 'booleanFieldMix',

  initialize() {
    const checkbox = this.registerChild(
      new BooleanField({ cfg_dom_node: domUtils.find(this.el, '.e_boolean_field_mix') }),
    );
    checkboxes.set(this, checkbox);

    const { getValue, clear, makeDirty } = this;
    this.getValue = (args) => (checkbox.getValue() ? getValue.call(this, args) : undefined);
    this.clear = () => {
      this.toggleMixRecord(false);
      return clear.call(this);
    };
    // Whoever changes the value wants to have it.
    this.makeDirty = (change) => {
      this.toggleMixRecord(true);
      makeDirty.call(this, change);
    };
    checkbox.on('ChangeField', (isOn) => makeDirty.call(this, isOn));
  },

  members: {
    toggleMixRecord(isOn) {
      checkboxes.get(this)?.setValue(isOn);
    },
  },
});
