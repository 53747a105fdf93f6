import { type Rectangle, rect } from './rectangle.ts';

/** An element with this attribute keeps the popups of what is in it inside its own box. */
const constraintAttribute = 'data-vlx-constraint';

export function eleRect(element: Element): Rectangle {
  const { left, top, width, height } = element.getBoundingClientRect();
  return rect(left + scrollX, top + scrollY, width, height);
}

/** The part of the page that the window shows. */
export function winRect(): Rectangle {
  const { clientWidth, clientHeight } = document.documentElement;
  return rect(scrollX, scrollY, clientWidth, clientHeight);
}

export function findNearestConstraintRect(element: Element): Rectangle | undefined {
  const constraint = element.closest(`[${constraintAttribute}]`);
  return constraint ? eleRect(constraint) : undefined;
}
