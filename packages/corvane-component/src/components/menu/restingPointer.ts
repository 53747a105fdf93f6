import { css } from 'styled-components';

// To someone who works by keyboard it must not matter where the pointer was left. But when a menu opens
// or scrolls under it, the browser reports that it enters an entry, which would become the current one.

/** On the page's root while an entry ignores the pointer. */
const mark = 'data-pointer-rests';

/** Whether a key was pressed since the pointer last moved. */
let isResting = false;

/** While an entry ignores the pointer: the element that has it instead, as far as React knows. */
let standIn: Element | undefined;

export const restingPointerCss = css`
  [${mark}] [data-menu-id]:hover:not(:focus) {
    background: none !important;

    &[class*='-danger'] {
      color: ${({ theme }) => theme.colorTextError} !important;
    }
  }
`;

/** Has the entries of all menus ignore the pointer until it moves. Returns an unsubscribe function. */
export function ignoreRestingPointer(): () => void {
  const listeners = new AbortController();
  const options = { capture: true, signal: listeners.signal };
  document.addEventListener('keydown', rest, options);
  document.addEventListener('pointerdown', wake, options);
  document.addEventListener('pointermove', wake, options);
  // React derives its enter and leave events from these.
  for (const type of ['pointerout', 'pointerover', 'mouseout', 'mouseover'] as const) {
    document.addEventListener(type, keepOffEntries, options);
  }
  return () => listeners.abort();
}

function rest() {
  isResting = true;
}

function keepOffEntries(event: MouseEvent) {
  if (!isResting) return;
  const isLeaving = event.type.endsWith('out');
  const [left, entered] = isLeaving
    ? [event.target, event.relatedTarget]
    : [event.relatedTarget, event.target];
  const list = findList(entered);
  if (!list) standIn = undefined;
  if (!list || entered === list) return;

  event.stopImmediatePropagation();
  document.documentElement.setAttribute(mark, '');
  if (left instanceof Element && findList(left)) {
    standIn ??= left;
    return;
  }
  standIn = list;
  if (isLeaving) report(event, event.type, left, list);
  else report(event, event.type, list, left);
}

function wake(event: PointerEvent) {
  if (!isResting) return;
  isResting = false;
  document.documentElement.removeAttribute(mark);
  if (standIn && findList(event.target)) {
    report(event, 'pointerout', standIn, event.target);
    report(event, 'mouseout', standIn, event.target);
  }
  standIn = undefined;
}

const findList = (target: EventTarget | null) =>
  target instanceof Element ? target.closest('[data-menu-list]') : null;

function report(
  { clientX, clientY }: MouseEvent,
  type: string,
  target: EventTarget | null,
  relatedTarget: EventTarget | null,
) {
  const init = { bubbles: true, clientX, clientY, relatedTarget };
  target?.dispatchEvent(
    type.startsWith('pointer')
      ? new PointerEvent(type, { ...init, pointerType: 'mouse' })
      : new MouseEvent(type, init),
  );
}
