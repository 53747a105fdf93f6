import { createClass } from '../class/createClass.ts';
import { extend } from '../class/extend.ts';
import { Children } from '../component/Children.ts';
import { Lockable } from '../component/Lockable.ts';
import { eventTarget } from '../events/eventTarget.ts';

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    MouseDownCommand: MouseEvent;
    MouseMoveCommand: MouseEvent;
    MouseUpCommand: MouseEvent;
  }
}

type Target = HTMLElement | Document | null;

export interface MouseUpNavConfig {
  cfg_target: Target;
  /** Locks itself after each release. */
  cfg_auto_lock?: 0 | 1;
  cfg_lock?: 0 | 1;
}

/** Fires `MouseUpCommand` when the mouse button is released on the target. */
export class MouseUpNav extends createClass({ Implements: [eventTarget, Lockable] }) {
  static override className = 'MouseUpNav';

  declare cfg_target: Target;
  declare cfg_auto_lock: 0 | 1;

  constructor(config: MouseUpNavConfig) {
    super(extend(config, { cfg_auto_lock: 1 as const }));
  }

  override initialize(config: MouseUpNavConfig): void {
    super.initialize(config);
    this.cfg_get_event_target ??= () => this.cfg_target;
    const onMouseUp = (evt: MouseEvent) => {
      this.fire('MouseUpCommand', evt);
      if (this.cfg_auto_lock && !this.objectDisposed) this.setLock(1);
    };
    this.on('mouseup', onMouseUp);
    this.on('ChangeLockStatus', (isLocked) => {
      if (isLocked) this.off('mouseup', onMouseUp);
      else this.on('mouseup', onMouseUp);
    });
  }
}

export interface MouseDownUpNavConfig {
  cfg_target: Target;
  /** Where the release is noticed, such as the document; the target by default. */
  cfg_mouseup_target?: Target;
  cfg_lock?: 0 | 1;
}

/** Fires `MouseDownCommand` for a press on the target, and `MouseUpCommand` for its release. */
export class MouseDownUpNav extends createClass({
  Implements: [eventTarget, Children, Lockable],
}) {
  static override className = 'MouseDownUpNav';

  declare cfg_target: Target;
  declare cfg_mouseup_target: Target | undefined;
  declare private pressed: 0 | 1;

  constructor(config: MouseDownUpNavConfig) {
    super(config);
  }

  override initialize(config: MouseDownUpNavConfig): void {
    super.initialize(config);
    this.cfg_get_event_target ??= () => this.cfg_target;
    this.pressed = 0;
    const release = this.registerChild(
      new MouseUpNav({ cfg_target: this.cfg_mouseup_target ?? this.cfg_target, cfg_lock: 1 }),
    );
    release.on('MouseUpCommand', (evt) => {
      this.pressed = 0;
      this.fire('MouseUpCommand', evt);
    });
    const onMouseDown = (evt: MouseEvent) => {
      this.pressed = 1;
      release.setLock(0);
      this.fire('MouseDownCommand', evt);
    };
    this.on('mousedown', onMouseDown);
    this.on('ChangeLockStatus', (isLocked) => {
      if (isLocked) {
        this.pressed = 0;
        release.setLock(1);
        this.off('mousedown', onMouseDown);
      } else {
        this.on('mousedown', onMouseDown);
      }
    });
  }

  isMouseDown(): 0 | 1 {
    return this.pressed;
  }
}

export interface DragNavConfig {
  /** The handle. */
  cfg_target: HTMLElement | null;
  /** Decides about a move by its event; a press that may not move starts no drag. */
  cfg_allow_move_func?: ((evt: MouseEvent) => boolean) | null;
  cfg_lock?: 0 | 1;
}

/**
 * Dragging a handle: `MouseDownCommand`, `MouseMoveCommand` while it moves, then `MouseUpCommand`.
 * The pointer may leave the handle, and the window.
 */
export class DragNav extends createClass({ Implements: [eventTarget, Lockable] }) {
  static override className = 'DragNav';

  declare cfg_target: HTMLElement | null;
  declare cfg_allow_move_func: DragNavConfig['cfg_allow_move_func'];
  declare private isDragging: boolean;

  constructor(config: DragNavConfig) {
    super(config);
  }

  override initialize(config: DragNavConfig): void {
    super.initialize(config);
    this.cfg_get_event_target ??= () => this.cfg_target;
    this.isDragging = false;
    const end = (evt: MouseEvent) => {
      if (!this.isDragging) return;
      this.isDragging = false;
      this.fire('MouseUpCommand', evt);
    };
    this.on('pointerdown', (evt) => {
      if (evt.button !== 0 || this.isLock() || this.cfg_allow_move_func?.(evt) === false) return;
      this.isDragging = true;
      // Otherwise moves over a frame would not be heard here.
      if (evt.isTrusted) this.cfg_target?.setPointerCapture(evt.pointerId);
      this.fire('MouseDownCommand', evt);
    });
    this.on('pointermove', (evt) => {
      if (!this.isDragging || this.cfg_allow_move_func?.(evt) === false) return;
      this.fire('MouseMoveCommand', evt);
    });
    this.on('pointerup pointercancel', end);
    this.on('ChangeLockStatus', () => {
      this.isDragging = false;
    });
  }
}
