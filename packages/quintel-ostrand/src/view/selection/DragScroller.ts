import type { ScrollTarget } from '../dom/scrolling.ts';

/** Shares of the distance between pointer and edge, in each frame. */
const SPEED = 0.2;
const MAX_STEP = 60;

/** Scrolls as long as a drag holds the pointer above or below what is in sight. */
export class DragScroller {
  readonly #container: ScrollTarget;
  readonly #onScroll: () => void;
  #step = 0;
  #frame = 0;

  constructor(container: ScrollTarget, onScroll: () => void) {
    this.#container = container;
    this.#onScroll = onScroll;
  }

  follow(y: number): void {
    const container = this.#container;
    const { top, bottom } =
      container instanceof Element
        ? container.getBoundingClientRect()
        : { top: 0, bottom: container.innerHeight };
    const distance = y < top ? y - top : Math.max(y - bottom, 0);
    this.#step = Math.max(-MAX_STEP, Math.min(distance * SPEED, MAX_STEP));
    if (this.#step === 0) this.stop();
    else this.#frame ||= requestAnimationFrame(this.#scroll);
  }

  stop(): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = 0;
  }

  readonly #scroll = (): void => {
    const top = Math.sign(this.#step) * Math.ceil(Math.abs(this.#step));
    this.#container.scrollBy({ top, behavior: 'instant' });
    this.#onScroll();
    this.#frame = requestAnimationFrame(this.#scroll);
  };
}
