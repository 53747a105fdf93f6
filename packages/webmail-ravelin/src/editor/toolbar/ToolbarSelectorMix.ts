/*
 * Makes a selector behave as a toolbar item whose disabled state also locks it. Setup runs the
 * initializer of `MsdnPreventMix`, applies `cfg_disabled` and then calls `onAfterInit`, so that
 * hook runs when the configured state has been applied.
 */
import { createMixin } from '../../class/Mixin.ts';
import type { Component } from '../../component/Component.ts';
import type { LockableMembers } from '../../component/Lockable.ts';
import { MsdnPreventMix } from '../../component/MsdnPreventMix.ts';
import {
  changeDisabled,
  isItemDisabled,
  type ToolbarItemHooks,
  type ToolbarItemMembers,
} from './ToolbarButtonMix.ts';

/** A selector in the toolbar. Disabled, it doesn't open its menu. */
export const ToolbarSelectorMix = createMixin<ToolbarItemMembers, Component & LockableMembers>({
  mixinName: 'ToolbarSelectorMix',

  initialize() {
    MsdnPreventMix.initialize?.call(this);
    if (this.cfg_disabled) this.setDisabled(true);
    (this as ToolbarItemHooks<unknown>).onAfterInit?.call(this);
  },

  members: {
    setDisabled(isDisabled) {
      // If `changeDisabled` reports no change, the lock stays as it is and the caller gets false.
      if (!changeDisabled(this, isDisabled)) return false;
      this.setLock(isDisabled);
      return true;
    },

    isDisabled() {
      return isItemDisabled(this);
    },
  },
});
