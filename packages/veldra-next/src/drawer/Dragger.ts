type GetElement = () => HTMLElement | null | undefined;

interface DraggerElements {
  /** The panel that moves. */
  getDrawer: GetElement;
  /** The backdrop behind the panel. */
  getBg: GetElement;
  /** The element on which a gesture may start. */
  getDraggable: GetElement;
  /** The element around all of them. */
  getRoot: GetElement;
}

type Direction = 'horizontal' | 'vertical';

/** How far a finger moves, in pixels, before it is clear what it does. */
const scrollThreshold = 5;
/** A drag over more than this share of the panel's height closes it. */
const closingShare = 0.25;

const scrollFields = {
  horizontal: ['scrollLeft', 'scrollWidth', 'clientWidth', 'overflowX'],
  vertical: ['scrollTop', 'scrollHeight', 'clientHeight', 'overflowY'],
} as const;

const block = (event: TouchEvent) => event.cancelable && event.preventDefault();

const move = (element: HTMLElement, pixels: number, transition: string) => {
  element.style.transition = transition;
  element.style.transform = `translateY(${pixels}px)`;
};

const fade = (element: HTMLElement, opacity: '0' | '1', transition: string) => {
  element.style.transition = transition;
  element.style.opacity = opacity;
};

/** Moves a drawer: in, out, and with the finger that pulls it down. */
export class Dragger {
  startTouch: Touch | undefined;
  translateY = 0;
  drawerHeight = 0;
  scrollDirection: Direction | 'notScroll' = 'notScroll';
  status: 'none' | 'scrolling' | 'dragging' = 'none';
  readonly #elements: DraggerElements;
  readonly #onDraggedOut: (() => void) | undefined;

  /** `onDraggedOut` is called when a drag has closed the drawer. */
  constructor(elements: DraggerElements, onDraggedOut?: () => void) {
    this.#elements = elements;
    this.#onDraggedOut = onDraggedOut;
  }

  enableDrag(): void {
    this.#elements.getDraggable()?.addEventListener('touchstart', this.onTouchStart);
  }

  disableDrag(): void {
    this.#elements.getDraggable()?.removeEventListener('touchstart', this.onTouchStart);
  }

  slideIn(): void {
    const { drawer, bg } = this.#getMoving();
    if (!drawer || !bg) return;
    this.drawerHeight = drawer.clientHeight;
    fade(bg, '1', 'opacity 0.2s');
    drawer.style.transition = 'transform 0.2s';
    drawer.style.transform = 'translateY(0)';
  }

  slideOut(): void {
    const { drawer, bg } = this.#getMoving();
    if (!drawer || !bg) return;
    move(drawer, this.#getLargestDisplacement(), 'transform 0.4s');
    fade(bg, '0', 'opacity 0.4s');
  }

  /** Keeps a displacement between the panel's resting place and its own height. */
  formatTransformY(displacement: number): number {
    return Math.min(Math.max(displacement, 0), this.#getLargestDisplacement());
  }

  readonly onTouchStart = (event: TouchEvent): void => {
    const [touch, another] = event.changedTouches;
    if (!touch || another) return;
    this.startTouch = touch;
    this.translateY = 0;
    const root = this.#elements.getRoot();
    root?.addEventListener('touchmove', this.onTouchMove, { passive: false });
    root?.addEventListener('touchend', this.onTouchEnd);
    root?.addEventListener('touchcancel', this.onTouchEnd);
  };

  readonly onTouchMove = (event: TouchEvent): void => {
    const travel = this.#getTravel(event);
    if (!travel) {
      block(event);
      this.touchEnd();
      return;
    }
    if (this.status === 'none') this.#decide(travel);
    if (this.status === 'scrolling') {
      event.stopPropagation();
      return;
    }
    block(event);
    if (this.status !== 'dragging') return;
    this.translateY = this.formatTransformY(travel.y);
    const drawer = this.#elements.getDrawer();
    if (drawer) move(drawer, this.translateY, 'none');
  };

  readonly onTouchEnd = (event: TouchEvent): void => {
    event.stopPropagation();
    const travel = this.#getTravel(event);
    if (travel) this.translateY = this.formatTransformY(travel.y);
    this.touchEnd(travel && this.translateY);
    const root = this.#elements.getRoot();
    root?.removeEventListener('touchmove', this.onTouchMove);
    root?.removeEventListener('touchend', this.onTouchEnd);
    root?.removeEventListener('touchcancel', this.onTouchEnd);
    this.scrollDirection = 'notScroll';
    this.status = 'none';
  };

  /** Closes the panel after a drag, or springs back. */
  touchEnd(displacement?: number): void {
    const { drawer, bg } = this.#getMoving();
    if (!drawer || !bg || this.status !== 'dragging') return;
    const height = this.#getLargestDisplacement();
    const isClosing = (displacement || this.translateY) > closingShare * height;
    if (isClosing) {
      move(drawer, height, 'transform 0.2s');
      fade(bg, '0', 'opacity 0.6s');
      this.translateY = height;
    } else {
      move(drawer, 0, 'transform 0.2s');
      fade(bg, '1', '');
      this.translateY = 0;
    }
    // Without a start touch the gesture has been settled before.
    const isFirst = this.startTouch !== undefined;
    this.startTouch = undefined;
    if (isClosing && isFirst) this.#onDraggedOut?.();
  }

  /** Whether the element or one around it can scroll further. A finger moving down scrolls back. */
  isScrollable(
    element: Element | null | undefined,
    direction: Direction,
    distance: number,
  ): boolean {
    if (!element || element === this.#elements.getRoot()) return false;
    const [offset, scrollSize, clientSize, overflowName] = scrollFields[direction];
    const style = getComputedStyle(element);
    const isScroller =
      element[scrollSize] > element[clientSize] &&
      [style[overflowName], style.overflow].some((value) => value === 'scroll' || value === 'auto');
    const hasRoom =
      distance > 0
        ? element[offset] > 0
        : distance < 0 && element[offset] + element[clientSize] < element[scrollSize];
    return (isScroller && hasRoom) || this.isScrollable(element.parentElement, direction, distance);
  }

  #decide({ x, y }: { x: number; y: number }): void {
    if (Math.max(Math.abs(x), Math.abs(y)) <= scrollThreshold) return;
    const isHorizontal = Math.abs(x) > Math.abs(y);
    this.scrollDirection = isHorizontal ? 'horizontal' : 'vertical';
    const target = this.startTouch?.target;
    const element = target instanceof Element ? target : null;
    if (this.isScrollable(element, this.scrollDirection, isHorizontal ? x : y)) {
      this.status = 'scrolling';
    } else if (!isHorizontal) this.status = 'dragging';
  }

  /** Returns how far the finger that began the gesture has travelled, if the event is about it. */
  #getTravel({ changedTouches }: TouchEvent): { x: number; y: number } | undefined {
    const start = this.startTouch;
    const touch = [...changedTouches].find(({ identifier }) => identifier === start?.identifier);
    return start && touch
      ? { x: touch.clientX - start.clientX, y: touch.clientY - start.clientY }
      : undefined;
  }

  #getMoving() {
    return { drawer: this.#elements.getDrawer(), bg: this.#elements.getBg() };
  }

  #getLargestDisplacement(): number {
    return this.drawerHeight || this.#elements.getDrawer()?.clientHeight || 0;
  }
}
