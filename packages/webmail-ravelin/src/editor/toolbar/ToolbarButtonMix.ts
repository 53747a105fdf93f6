import { createMixin } from '../../class/Mixin.ts';
import { ClickHandler, type ClickMembers } from '../../component/ClickHandler.ts';
import type { Component, ComponentConfig } from '../../component/Component.ts';
import { MsdnPreventMix } from '../../component/MsdnPreventMix.ts';
import type { Editor } from '../types.ts';

/** What all entries of the toolbar can do. */
export interface ToolbarItemMembers {
  /** Starts disabled. */
  cfg_disabled?: boolean | 0 | 1 | null;
  /** Returns whether the state has changed. */
  setDisabled(isDisabled: unknown): boolean;
  isDisabled(): boolean;
}

export interface ToolbarButtonMembers extends ToolbarItemMembers, ClickMembers {
  /** Returns whether the state has changed. */
  setActive(isActive: unknown): boolean;
}

type Item = Component & ToolbarItemMembers;
export type ToolbarButton = Component & ToolbarButtonMembers;

/** What plug-ins give every entry. */
export interface ToolbarItemHooks<Self = Item> {
  cfg_disabled?: boolean | 0 | 1;
  onAfterInit?: (this: Self) => void;
  /** Runs when the caret has moved or the text has changed. */
  onNodeChange?: (this: Self, editor: Editor) => void;
}

export type ToolbarButtonSettings<Hooks = object> = ComponentConfig &
  ToolbarItemHooks<ToolbarButton> &
  Hooks;

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    /** The user has done something with the button, not only opened its menu. */
    ClickToolbarButton: undefined;
  }
}

const activeButtons = new WeakSet<object>();
const disabledItems = new WeakSet<object>();

export const disabledClass = 'e_editor_toolbar_b_disable';

/** Returns whether the object's place in the set has changed. */
function setFlag(set: WeakSet<object>, object: object, isOn: boolean): boolean {
  if (set.has(object) === isOn) return false;
  if (isOn) set.add(object);
  else set.delete(object);
  return true;
}

export function changeDisabled(item: Component, isDisabled: unknown): boolean {
  if (!setFlag(disabledItems, item, !!isDisabled)) return false;
  item.el.classList.toggle(disabledClass, !!isDisabled);
  item.el.setAttribute('aria-disabled', String(!!isDisabled));
  return true;
}

export const isItemDisabled = (item: object) => disabledItems.has(item);

/** A button of the toolbar. A press on it leaves the selection in the text. */
export const ToolbarButtonMix = createMixin<ToolbarButtonMembers, Component>({
  mixinName: 'ToolbarButtonMix',

  initialize() {
    MsdnPreventMix.initialize?.call(this);
    ClickHandler.initialize?.call(this);
    this.el.setAttribute('role', 'button');
    const handleClick = this.domClickHandler;
    this.domClickHandler = (...args) => {
      if (!this.isDisabled()) handleClick?.apply(this, args);
    };
    if (this.cfg_disabled) this.setDisabled(true);
    (this as ToolbarItemHooks<unknown>).onAfterInit?.call(this);
  },

  members: {
    setActive(isActive) {
      if (!setFlag(activeButtons, this, !!isActive)) return false;
      this.el.classList.toggle('e_editor_toolbar_b_on', !!isActive);
      this.el.setAttribute('aria-pressed', String(!!isActive));
      return true;
    },

    setDisabled(isDisabled) {
      if (!changeDisabled(this, isDisabled)) return false;
      if (isDisabled) this.setActive(false);
      return true;
    },

    isDisabled() {
      return isItemDisabled(this);
    },
  },
});
