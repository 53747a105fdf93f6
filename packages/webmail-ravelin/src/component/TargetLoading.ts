/*
 * Ties the visibility of elements to the course of a deferred. `TargetLoading` shows its target
 * while the deferred is pending and hides it however that ends. `AjaxTargetLoading` adds an
 * element for success and one for failure. Both return the deferred they were given, so a caller
 * can go on using it.
 */
import { createClass } from '../class/createClass.ts';
import type { Deferred, RejectReason } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import { eventTarget } from '../events/eventTarget.ts';

const defaultDelayMs = 200;

type Target = HTMLElement | null | undefined;

export interface TargetLoadingConfig {
  cfg_target: Target;
}

/** Shows an element while something is loading, but not for short waits. */
export class TargetLoading extends createClass({ Implements: [eventTarget] }) {
  static override className = 'TargetLoading';

  declare cfg_target: Target;

  constructor(config: TargetLoadingConfig) {
    super(config);
  }

  /** With a delay of 0, the element appears when the deferred reports progress. */
  processDeferred<Watched extends Deferred<unknown>>(
    deferred: Watched,
    delayMs = defaultDelayMs,
  ): Watched {
    this.hideLoading();
    if (deferred.isFulfilled()) return deferred;
    const show = () => {
      if (!deferred.isFulfilled()) this.showLoading();
    };
    // With the default delay, a wait of 150 ms shows nothing, and one of 500 ms shows the target
    // for the last 300.
    const timer = delayMs === 0 ? undefined : setTimeout(show, delayMs);
    const finish = () => {
      clearTimeout(timer);
      this.hideLoading();
    };
    deferred.then(finish, finish, delayMs === 0 ? show : undefined);
    return deferred;
  }

  showLoading(): void {
    // The deferred can outlive this object, so its late callbacks must leave the element alone.
    if (!this.objectDisposed) domUtils.show(this.cfg_target);
  }

  hideLoading(): void {
    if (!this.objectDisposed) domUtils.hide(this.cfg_target);
  }
}

export interface AjaxTargetLoadingConfig extends TargetLoadingConfig {
  /** Shown after a success. */
  cfg_target_success?: Target;
  /** Shown after a failed request. */
  cfg_target_error?: Target;
}

/** Also shows whether a request succeeded. */
export class AjaxTargetLoading extends TargetLoading {
  static override className = 'AjaxTargetLoading';

  declare cfg_target_success: Target;
  declare cfg_target_error: Target;

  constructor(config: AjaxTargetLoadingConfig) {
    super(config);
  }

  override processDeferred<Watched extends Deferred<unknown>>(deferred: Watched): Watched {
    // Clears the outcome of an earlier request before the new one starts.
    domUtils.hide(this.cfg_target_success);
    domUtils.hide(this.cfg_target_error);
    super.processDeferred(deferred, 0);
    deferred.then(
      () => {
        if (!this.objectDisposed) domUtils.show(this.cfg_target_success);
      },
      (error) => {
        // Other rejections, such as a cancelled showing with `DISPOSE_REJECT`, leave both elements
        // hidden. The reason may also be undefined.
        const isRequestError = (error as RejectReason | undefined)?.reason === 'AJAX_REJECT';
        if (isRequestError && !this.objectDisposed) domUtils.show(this.cfg_target_error);
      },
    );
    return deferred;
  }
}
