/*
 * Turns the browser's `focusin` and `focusout` on a target into `FocusCommand` and `BlurCommand`,
 * and lets a component create such a watcher for its own element. Those two events bubble, unlike
 * `focus` and `blur`, so listening on the target also covers the elements inside it.
 */
import { createClass } from '../class/createClass.ts';
import { createMixin } from '../class/Mixin.ts';
import type { Component } from '../component/Component.ts';
import { eventTarget } from '../events/eventTarget.ts';

export interface FocusNavConfig {
  cfg_target: HTMLElement | null;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    FocusCommand: FocusEvent;
    BlurCommand: FocusEvent;
  }
}

/** Tells when an element, or one inside it, gets or loses the focus. */
export class FocusNav extends createClass({ Implements: [eventTarget] }) {
  static override className = 'FocusNav';

  declare cfg_target: HTMLElement | null;

  constructor(config: FocusNavConfig) {
    super(config);
  }

  override initialize(config: FocusNavConfig): void {
    super.initialize(config);
    this.cfg_get_event_target ??= () => this.cfg_target;
    // A move between two elements inside the target fires `BlurCommand` and then `FocusCommand`,
    // so a blur alone does not prove that the focus left the target.
    this.on('focusin', (evt) => void this.fire('FocusCommand', evt));
    this.on('focusout', (evt) => void this.fire('BlurCommand', evt));
  }
}

export interface FocusNavOwnerMembers {
  /** It follows the component's element, and is disposed with the component. */
  createFocusNav(): FocusNav;
}

export const FocusNavOwner = createMixin<FocusNavOwnerMembers, Component>({
  mixinName: 'FocusNavOwner',

  members: {
    createFocusNav() {
      return this.registerChild(new FocusNav({ cfg_target: this.el }));
    },
  },
});
