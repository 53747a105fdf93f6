/*
 * Turns a drag on a handle into three hooks that a subclass fills in. A private `DragNav` listens
 * on `cfg_trigger`, and its press, move and release commands reach `_beforeMorphing`,
 * `_doMorphing` and `_afterMorphing` in that order. The lock status is passed on to the nav and
 * also decides which cursor the handle shows.
 */
import { abstractFunc } from '../class/abstractFunc.ts';
import { createClass } from '../class/createClass.ts';
import { Lockable } from '../component/Lockable.ts';
import * as domUtils from '../dom/domUtils.ts';
import { eventTarget } from '../events/eventTarget.ts';
import { DragNav, type DragNavConfig } from './pressNavs.ts';

export interface MorphingConfig {
  /** The handle. */
  cfg_trigger: HTMLElement;
  cfg_allow_move_func?: DragNavConfig['cfg_allow_move_func'];
  /** The cursor on the handle while it can be used. */
  cfg_cursor?: string;
  cfg_lock?: 0 | 1;
}

/** Something that changes while its handle is dragged, such as a size. */
export class Morphing extends createClass({ Implements: [eventTarget, Lockable] }) {
  static override className = 'Morphing';

  /**
   * `declare` emits no field, so values that are set while `super(config)` runs are not reset to
   * undefined afterwards.
   */
  declare cfg_trigger: HTMLElement;
  declare cfg_allow_move_func: MorphingConfig['cfg_allow_move_func'];
  declare cfg_cursor: string | undefined;
  declare private dragNav: DragNav;

  constructor(config: MorphingConfig) {
    super(config);
  }

  override initialize(config: MorphingConfig): void {
    super.initialize(config);
    this.dragNav = new DragNav({
      cfg_target: this.cfg_trigger,
      cfg_allow_move_func: this.cfg_allow_move_func,
    });
    this.dragNav.on('MouseDownCommand', (evt) => this._beforeMorphing(evt));
    this.dragNav.on('MouseMoveCommand', (evt) => this._doMorphing(evt));
    this.dragNav.on('MouseUpCommand', (evt) => this._afterMorphing(evt));
    this.setCursor(this.cfg_cursor);
    this.on('ChangeLockStatus', (isLocked) => {
      this.setCursor(isLocked ? 'default' : this.cfg_cursor);
      // Locking the nav also drops a drag that is under way, so later moves and the release reach
      // no hook.
      this.dragNav.setLock(isLocked);
    });
  }

  _beforeMorphing(_evt: MouseEvent): void {
    abstractFunc.call(this);
  }

  _doMorphing(_evt: MouseEvent): void {
    abstractFunc.call(this);
  }

  _afterMorphing(_evt: MouseEvent): void {
    abstractFunc.call(this);
  }

  override dispose(): void {
    this.dragNav.dispose();
    super.dispose();
  }

  private setCursor(cursor: string | undefined): void {
    // Without `cfg_cursor` the handle's style is never touched, not even with 'default' on a lock.
    if (this.cfg_cursor) domUtils.setStyle(this.cfg_trigger, 'cursor', cursor);
  }
}
