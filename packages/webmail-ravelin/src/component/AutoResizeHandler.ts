/*
 * Debounces the window's resize event for the object it is mixed into, and stops listening through
 * a function kept per object until dispose.
 */
import { createMixin } from '../class/Mixin.ts';

export interface AutoResizeMembers {
  /** Called when the window has kept its size for a moment. */
  resizeHandler?(evt: UIEvent): void;
}

const delayMs = 50;
const stopListening = new WeakMap<object, () => void>();

export const AutoResizeHandler = createMixin<AutoResizeMembers>({
  mixinName: 'AutoResizeHandler',

  initialize() {
    let timer: number | undefined;
    const onResize = (evt: UIEvent) => {
      // Each event restarts the wait: events at 0, 30 and 60 ms lead to one call, at about 110 ms,
      // with the last event.
      window.clearTimeout(timer);
      timer = window.setTimeout(() => this.resizeHandler?.(evt), delayMs);
    };
    window.addEventListener('resize', onResize);
    stopListening.set(this, () => {
      window.clearTimeout(timer);
      window.removeEventListener('resize', onResize);
    });
  },

  dispose() {
    stopListening.get(this)?.();
  },

  members: {},
});
