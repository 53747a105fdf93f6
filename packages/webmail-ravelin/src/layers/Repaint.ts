/*
 * A mixin in which the public method decides when to run, while `_repaint` resizes the component
 * and answers with a resolved Deferred.
 */
import { createMixin } from '../class/Mixin.ts';
import type { Component } from '../component/Component.ts';
import { Deferred } from '../deferred/Deferred.ts';

export interface RepaintMembers {
  /** Adapts the component to its content, at once or after `delayMs`. */
  repaint(delayMs?: number): Deferred<unknown>;
  _repaint(): Deferred<unknown>;
}

export const Repaint = createMixin<RepaintMembers, Component>({
  mixinName: 'Repaint',

  members: {
    repaint(delayMs) {
      if (!delayMs) return this._repaint();
      const waiting = new Deferred();
      setTimeout(() => waiting.resolve(), delayMs);
      // The component may be disposed while the timer runs; the Deferred then still resolves, but
      // nothing is resized.
      return waiting.then(() => (this.objectDisposed ? undefined : this._repaint()));
    },

    _repaint() {
      this.resizeComponent();
      return Deferred.createResolvedDeferred();
    },
  },
});
