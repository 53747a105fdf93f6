/*
 * Translates native hover events into commands that a lock can silence. The shared base class
 * points the event target at `cfg_target`, and the two subclasses add their listeners after its
 * `initialize`. The lock is read at each event, so assigning `cfg_lock` takes effect from the next
 * one, with no listener removed.
 */
import { createClass } from '../class/createClass.ts';
import { eventTarget } from '../events/eventTarget.ts';

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    MouseEnterCommand: MouseEvent;
    MouseLeaveCommand: MouseEvent;
    MouseOverCommand: MouseEvent;
  }
}

export interface HoverNavConfig {
  cfg_target: HTMLElement | null;
  /** With 1, it fires nothing. */
  cfg_lock?: 0 | 1;
}

class HoverNav extends createClass({ Implements: [eventTarget] }) {
  declare cfg_target: HTMLElement | null;
  declare cfg_lock: 0 | 1 | undefined;

  constructor(config: HoverNavConfig) {
    super(config);
  }

  override initialize(config: HoverNavConfig): void {
    super.initialize(config);
    // `??=` keeps a getter that is already set, and the arrow function reads `cfg_target` when it
    // is called.
    this.cfg_get_event_target ??= () => this.cfg_target;
  }
}

/** Fires `MouseOverCommand` when the pointer moves onto the target or an element in it. */
export class MouseOverNav extends HoverNav {
  static override className = 'MouseOverNav';

  override initialize(config: HoverNavConfig): void {
    super.initialize(config);
    this.on('mouseover', (evt) => {
      if (!this.cfg_lock) this.fire('MouseOverCommand', evt);
    });
  }
}

/** Fires `MouseEnterCommand` and `MouseLeaveCommand` for the target as a whole. */
export class MouseEnterNav extends HoverNav {
  static override className = 'MouseEnterNav';

  override initialize(config: HoverNavConfig): void {
    super.initialize(config);
    // Unlike `mouseover`, `mouseenter` is not repeated when the pointer crosses between children
    // of the target.
    this.on('mouseenter', (evt) => {
      if (!this.cfg_lock) this.fire('MouseEnterCommand', evt);
    });
    this.on('mouseleave', (evt) => {
      if (!this.cfg_lock) this.fire('MouseLeaveCommand', evt);
    });
  }
}
