import { createMixin } from '../class/Mixin.ts';
import { isInside } from '../dom/find.ts';
import type { Component } from './Component.ts';

export interface OutsideClickMembers {
  /** Decides instead of the component's element whether a press is outside. */
  cfg_outside_click_condition?: ((this: Component, evt: MouseEvent) => boolean) | null;
  /** Also handles the presses after the first one. */
  cfg_outside_multi_trigger?: boolean | 0 | 1 | null;
  cfg_outside_click_handler?: ((this: Component, evt: MouseEvent) => void) | null;
}

const stopListening = new WeakMap<object, () => void>();

/** Calls the handler when the mouse is pressed outside the component while that is shown. */
export const OutsideClickHandler = createMixin<OutsideClickMembers, Component>({
  mixinName: 'OutsideClickHandler',

  initialize() {
    const { ownerDocument } = this.el;
    const stop = () => {
      stopListening.get(this)?.();
      stopListening.delete(this);
    };
    const onMouseDown = (evt: MouseEvent) => {
      const isOutside = this.cfg_outside_click_condition
        ? this.cfg_outside_click_condition.call(this, evt)
        : !isInside(evt.target as Node, this.el);
      if (!isOutside) return;
      if (!this.cfg_outside_multi_trigger) stop();
      this.cfg_outside_click_handler?.call(this, evt);
    };

    this.on('AfterShow', () => {
      stop();
      // The press that opened the component is no press outside it.
      const timer = setTimeout(() => ownerDocument.addEventListener('mousedown', onMouseDown));
      stopListening.set(this, () => {
        clearTimeout(timer);
        ownerDocument.removeEventListener('mousedown', onMouseDown);
      });
    });
    this.on('AfterHide', stop);
  },

  dispose() {
    stopListening.get(this)?.();
    stopListening.delete(this);
  },

  members: {},
});

/** Hides the component when the mouse is pressed outside it. */
export const AutoHideClickHandler = createMixin<OutsideClickMembers, Component>({
  ...OutsideClickHandler,
  mixinName: 'AutoHideClickHandler',

  initialize() {
    this.cfg_outside_click_handler = () => void this.hide({ fromOutside: 1 });
    OutsideClickHandler.initialize?.call(this);
  },
});
