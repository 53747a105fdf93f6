import { asElement, toPagePosition } from './eventTargets.ts';

function copyModifiers({ ctrlKey, altKey, shiftKey, metaKey }: MouseEvent | KeyboardEvent) {
  return { ctrlKey, altKey, shiftKey, metaKey, bubbles: true, cancelable: true };
}

/** Repeats a mouse event of the body on the frame element, so that the page sees it and can prevent it. */
export function forwardMouseEvent(event: MouseEvent, frame: HTMLIFrameElement): void {
  const { type, detail, screenX, screenY, button, buttons } = event;
  const init = { detail, screenX, screenY, button, buttons, ...copyModifiers(event) };
  const forwarded = new MouseEvent(type, { ...init, ...toPagePosition(event, frame) });
  if (!frame.dispatchEvent(forwarded)) event.preventDefault();
}

const readingKey = /^(?:Arrow\w+|Page\w+|Home|End|Tab|Enter| )$/;

/** Keeps the page's shortcuts working while the focus is in the body. */
export function forwardKeyEvent(event: KeyboardEvent, frame: HTMLIFrameElement): void {
  const { type, key, code, repeat } = event;
  const hasCommandKey = event.ctrlKey || event.metaKey;
  const isInField = asElement(event.target)?.closest('input, textarea, select');
  const belongsToBody = hasCommandKey
    ? (isInField ? /^(?:[acvxyz]|Backspace|Delete|Arrow\w+)$/i : /^[ac]$/i).test(key)
    : !event.altKey && (readingKey.test(key) || (isInField && !/^F\d/.test(key)));
  if (belongsToBody || event.defaultPrevented) return;
  const forwarded = new KeyboardEvent(type, { key, code, repeat, ...copyModifiers(event) });
  if (!frame.dispatchEvent(forwarded)) event.preventDefault();
}

const ownsSpaceBar = 'button, input, textarea, select, summary';

/**
 * Scrolls the page around the frame by the space bar. The browser does that for every other key, but
 * the space bar only scrolls the frame itself, which is as high as its content.
 */
export function scrollBySpaceBar(event: KeyboardEvent, frame: HTMLIFrameElement): void {
  const { key, shiftKey, ctrlKey, altKey, metaKey } = event;
  if (key !== ' ' || ctrlKey || altKey || metaKey || event.defaultPrevented) return;
  if (asElement(event.target)?.closest(ownsSpaceBar)) return;
  let scroller = frame.parentElement;
  while (scroller && !isScrollable(scroller)) scroller = scroller.parentElement;
  if (!scroller) return;
  event.preventDefault();
  const page = scroller.clientHeight * 0.875;
  scroller.scrollBy({ top: shiftKey ? -page : page, behavior: 'smooth' });
}

const isScrollable = (element: Element) =>
  element.scrollHeight > element.clientHeight &&
  /^(?:auto|scroll)$/.test(getComputedStyle(element).overflowY);
