import { adjust } from './adjust.ts';
import { performApply, prepareApply, revertApply } from './applyRectangle.ts';
import { Eventer } from './Eventer.ts';
import { eleRect, findNearestConstraintRect, winRect } from './measure.ts';
import {
  align,
  flip,
  isMainX,
  mainDir,
  type Placement,
  type PlacementOffset,
  type Side,
} from './placement.ts';
import {
  afterPopAnimation,
  hasPopAnimation,
  popAnimationDir,
  triggerPopAnimation,
} from './popAnimation.ts';
import { offset, type Rectangle, rect } from './rectangle.ts';

type GetElement = () => HTMLElement | null | undefined;

/** The class of the element that `placeArrow` places, in the anchor. */
export const arrowClass = 'vlx-popover-arrow';

/** The least distance between a popup and the edges of what it must stay in. */
const boundsMargin = 16;
/** The least distance between an arrow's tip and the popup's corners. */
const arrowMargin = 16;

export interface AlignerOptions {
  /** The element to which the popup belongs. */
  refTrigger: GetElement;
  /** The popup's positioned wrapper. */
  refAnchor: GetElement;
  /** The popup's content. Its parent scrolls when there is too little room. */
  refContent: GetElement;
  placement?: Placement;
  placementOffset?: PlacementOffset;
  /** Whether the popup opens with an animation. */
  animation?: boolean;
}

/**
 * Keeps a popup beside its trigger and inside the window. Emits "after-align" when the popup has its
 * place, and "after-revert-align" when it has lost it.
 */
export class Aligner extends Eventer {
  readonly refTrigger: GetElement;
  readonly refAnchor: GetElement;
  readonly refContent: GetElement;
  placement: Placement;
  placementOffset: PlacementOffset;
  animation: boolean;
  constraint: (() => Rectangle | null | undefined) | null = null;
  hasScheduledReAlignAfterAnimation = false;

  constructor({
    refTrigger,
    refAnchor,
    refContent,
    placement = 'bottom',
    placementOffset = [0, 0],
    animation = false,
  }: AlignerOptions) {
    super();
    this.refTrigger = refTrigger;
    this.refAnchor = refAnchor;
    this.refContent = refContent;
    this.placement = placement;
    this.placementOffset = [...placementOffset];
    this.animation = animation;
  }

  performApply(fields: Partial<Rectangle>): void {
    const anchor = this.refAnchor();
    const scroller = this.refContent()?.parentElement;
    if (!anchor || !scroller) return;
    performApply(anchor, fields);
    if (fields.width) scroller.style.overflowX = 'auto';
    if (fields.height) scroller.style.overflowY = 'auto';
    if (fields.width || fields.height) scroller.style.scrollbarGutter = 'stable';
  }

  revertApply(): void {
    const anchor = this.refAnchor();
    const content = this.refContent();
    if (!anchor || !content) return;
    revertApply(anchor);
    const scroller = content.parentElement;
    if (!scroller) return;
    scroller.style.overflowX = '';
    scroller.style.overflowY = '';
    scroller.style.scrollbarGutter = '';
  }

  doAlign({ avoidAnimation }: { avoidAnimation: boolean }): void {
    const trigger = this.refTrigger();
    const anchor = this.refAnchor();
    const view = trigger?.ownerDocument.defaultView;
    if (!trigger || !anchor || !view) return;
    if (view.getComputedStyle(trigger).display === 'none') return;
    this.revertApply();

    const { placement } = this;
    const base = eleRect(trigger);
    const aligned = align(eleRect(anchor), base, placement, this.placementOffset);
    const bounds = this.constraint?.() ?? findNearestConstraintRect(trigger) ?? winRect();
    const mainAxis = isMainX(placement) ? 'x' : 'y';
    const { rectangle, flipAxis } = adjust(aligned, withMargin(bounds), {
      flip: {
        axis: mainAxis,
        base: offset(base.left + base.width / 2, base.top + base.height / 2),
      },
      translate: mainAxis === 'x' ? 'y' : 'x',
    });
    const fields = prepareApply(anchor, rectangle);
    const opposite = flip(placement);
    const isFlipped = flipAxis === mainAxis;
    const arrowSide = mainDir(isFlipped ? placement : opposite);
    const finish = () => this.emit('after-align');

    const isAnimated = this.animation && !avoidAnimation;
    if (isAnimated) {
      afterPopAnimation(anchor, finish);
      triggerPopAnimation(anchor, popAnimationDir(isFlipped ? opposite : placement));
    }
    this.performApply(fields);
    this.placeArrow(rectangle, arrowSide);
    if (!isAnimated) finish();
  }

  /** Places the popup when it has opened. */
  align(): void {
    this.doAlign({ avoidAnimation: false });
  }

  /** Places the open popup anew, after its opening animation. */
  reAlign(): void {
    const anchor = this.refAnchor();
    if (!this.refTrigger() || !anchor) return;
    const run = () => {
      this.hasScheduledReAlignAfterAnimation = false;
      this.doAlign({ avoidAnimation: true });
    };
    if (!hasPopAnimation(anchor)) run();
    else if (!this.hasScheduledReAlignAfterAnimation) {
      this.hasScheduledReAlignAfterAnimation = true;
      afterPopAnimation(anchor, run);
    }
  }

  /** Places the popup anew whenever the page or the content changes size. Returns how to stop. */
  keepAlign(): () => void {
    const content = this.refContent();
    const observer = new ResizeObserver(() => this.reAlign());
    if (this.refTrigger() && this.refAnchor() && content) {
      observer.observe(document.body);
      observer.observe(content);
    }
    return () => observer.disconnect();
  }

  /** Removes the popup's place when it closes, after its opening animation. */
  revertAlign(): void {
    const anchor = this.refAnchor();
    if (!this.refTrigger() || !anchor) return;
    const run = () => {
      this.revertApply();
      this.emit('after-revert-align');
    };
    if (hasPopAnimation(anchor)) afterPopAnimation(anchor, run);
    else run();
  }

  updatePlacement(placement: Placement, placementOffset: PlacementOffset): void {
    this.placement = placement;
    this.placementOffset = [...placementOffset];
    this.reAlign();
  }

  /** Keeps the popup inside a rectangle of the caller's choice. */
  registerConstraint(constraint: () => Rectangle | null | undefined): void {
    this.constraint = constraint;
  }

  destruct(): void {
    this.offAll();
    this.constraint = null;
  }

  /** Points the arrow at the trigger's middle, from the given side of the popup. */
  placeArrow(popup: Rectangle, side: Side): void {
    const trigger = this.refTrigger();
    const arrow = this.refAnchor()?.querySelector<HTMLElement>(`:scope > .${arrowClass}`);
    if (!trigger || !arrow) return;
    const { left, top, width, height } = eleRect(trigger);
    const isAbove = side === 'top' || side === 'bottom';
    const middle = isAbove ? left + width / 2 - popup.left : top + height / 2 - popup.top;
    const last = (isAbove ? popup.width : popup.height) - arrowMargin;
    arrow.dataset.side = side;
    arrow.style.setProperty('--along', `${Math.max(arrowMargin, Math.min(middle, last))}px`);
  }
}

function withMargin({ left, top, width, height }: Rectangle): Rectangle {
  return rect(
    left + boundsMargin,
    top + boundsMargin,
    width - 2 * boundsMargin,
    height - 2 * boundsMargin,
  );
}
