import { asElement, toPagePosition } from './eventTargets.ts';

function copyModifiers({ ctrlKey, altKey, shiftKey, metaKey }: MouseEvent | KeyboardEvent) {
  return { ctrlKey, altKey, shiftKey, metaKey, bubbles: true, cancelable: true };
}

/** Repeats a mouse event of the body on the frame element, so that the page sees it. */
export function forwardMouseEvent(event: MouseEvent, frame: HTMLIFrameElement): void {
  const { type, detail, screenX, screenY, button, buttons } = event;
  const init = { detail, screenX, screenY, button, buttons, ...copyModifiers(event) };
  frame.dispatchEvent(new MouseEvent(type, { ...init, ...toPagePosition(event, frame) }));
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
