import { mainDir, type Placement, type Side } from './placement.ts';

const enterClass = 'vlx-pop-enter';
const animationName = 'vlx-pop';
const origins: Record<Side, string> = {
  top: 'bottom',
  bottom: 'top',
  left: 'right',
  right: 'left',
};

const callbacks = new WeakMap<Element, (() => void)[]>();

const getPopAnimations = (element: Element) =>
  element
    .getAnimations()
    .filter(
      (animation) => animation instanceof CSSAnimation && animation.animationName === animationName,
    );

/** The side of its trigger from which a popup grows. */
export const popAnimationDir = (placement: Placement): Side => mainDir(placement);

export const hasPopAnimation = (element: Element): boolean => getPopAnimations(element).length > 0;

/** Calls back once, when the element's running or next animation has ended. */
export function afterPopAnimation(element: Element, callback: () => void): void {
  callbacks.set(element, [...(callbacks.get(element) ?? []), callback]);
}

/** Plays the opening animation. Where the user prefers less motion, it ends at once. */
export function triggerPopAnimation(element: HTMLElement, direction: Side): void {
  element.style.transformOrigin = origins[direction];
  element.classList.add(enterClass);
  const ends = getPopAnimations(element).map(({ finished }) => finished);
  void Promise.allSettled(ends).then(() => {
    element.style.transformOrigin = '';
    element.classList.remove(enterClass);
    const waiting = callbacks.get(element) ?? [];
    callbacks.delete(element);
    for (const callback of waiting) callback();
  });
}
