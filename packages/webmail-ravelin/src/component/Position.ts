/*
 * Places a component while it is being shown. `Position` wraps `_doShow`, so that the element has
 * a layout but can't be seen while `fixPosition` runs, and then calls the wrapped step. `Center`
 * reuses all of this and replaces `_fixPosition` with a calculation from the viewport and the
 * reserves of `calcPosition`.
 */
import { createMixin } from '../class/Mixin.ts';
import { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import type { Component } from './Component.ts';
import { calcPosition } from './calcPosition.ts';

export interface PositionMembers {
  /** Places the element. It can return a deferred. */
  cfg_fix_position_handler?: ((this: Component) => unknown) | null;
  /** Places the element again, unless that is switched off. */
  fixPosition(): unknown;
  /** With 0, the component stays where it is, also when it is shown again. */
  setAllowFixPosition(isAllowed: boolean | 0 | 1): void;
  _fixPosition(): unknown;
}

const fixedComponents = new WeakSet<object>();

/** Places the component just before it becomes visible, when its size is known. */
export const Position = createMixin<PositionMembers, Component>({
  mixinName: 'Position',

  initialize() {
    const { el } = this;
    // Taken from the instance, so a `_doShow` that a subclass or an earlier wrapper put there
    // still runs, after the placing.
    const doShow = this._doShow;
    this._doShow = (args) => {
      // The order matters: the element is made invisible first and displayed second, so it doesn't
      // flash at its old place. `endMeasuring` undoes this in the same manner, ending the display
      // before the invisibility.
      domUtils.hide(el, true);
      domUtils.show(el);
      const endMeasuring = () => {
        domUtils.hide(el);
        domUtils.show(el, true);
      };
      return Deferred.createResolvedDeferred()
        .then(() => this.fixPosition())
        .then(
          () => {
            endMeasuring();
            return doShow.call(this, args);
          },
          (error) => {
            // A failed placing leaves the element undisplayed, and the error passes on to reject
            // the showing.
            endMeasuring();
            return Deferred.createRejectedDeferred(error);
          },
        );
    };
  },

  members: {
    fixPosition() {
      return fixedComponents.has(this) ? undefined : this._fixPosition();
    },

    setAllowFixPosition(isAllowed) {
      if (isAllowed) fixedComponents.delete(this);
      else fixedComponents.add(this);
    },

    _fixPosition() {
      return this.cfg_fix_position_handler?.call(this);
    },
  },
});

export interface CenterMembers extends PositionMembers {
  /** In the middle by default. */
  cfg_vertical?: 'top' | 'bottom' | ((this: Component) => { top?: number; bottom?: number }) | null;
}

/** Places the component in the middle of the window. */
export const Center = createMixin<CenterMembers, Component>({
  ...Position,
  mixinName: 'Center',

  members: {
    ...Position.members,

    // Takes the place of the version in `Position`, so `cfg_fix_position_handler` is not consulted
    // here.
    _fixPosition() {
      const { el, cfg_vertical: vertical } = this;
      const { leftReserve, rightReserve, topReserve, bottomReserve } = calcPosition;
      const view = domUtils.getViewPort();

      // With a view 1000 wide, no reserves and an element 400 wide, 600 is free and `left` is 300,
      // or 350 when the page is scrolled by 50. An element 1200 wide would get -100 unscrolled,
      // which the maximum below raises to 0.
      const freeWidth = view.width - leftReserve - rightReserve - domUtils.getOuterWidth(el);
      const left = freeWidth / 2 + view.scrollLeft + leftReserve;
      domUtils.setStyle(el, 'left', Math.max(left, leftReserve));

      if (typeof vertical === 'function') {
        const { top, bottom } = vertical.call(this);
        // Compared with undefined because 0 is a valid position.
        if (top !== undefined) domUtils.setStyle(el, 'top', Math.max(top, topReserve));
        if (bottom !== undefined) domUtils.setStyle(el, 'bottom', Math.max(bottom, bottomReserve));
      } else if (vertical === 'top') {
        domUtils.setStyle(el, 'top', topReserve);
      } else if (vertical === 'bottom') {
        domUtils.setStyle(el, 'bottom', bottomReserve);
      } else {
        const freeHeight = view.height - topReserve - bottomReserve - domUtils.getOuterHeight(el);
        const top = freeHeight / 2 + view.scrollTop + topReserve;
        domUtils.setStyle(el, 'top', Math.max(top, topReserve));
      }
    },
  },
});
