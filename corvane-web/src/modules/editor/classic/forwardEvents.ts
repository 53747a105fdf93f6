// Events in a frame don't reach the page around it. These functions repeat them on the frame's
// element, for whoever listens in the page, and return a function that stops it.

type Repeat<Name extends keyof WindowEventMap> = (event: WindowEventMap[Name]) => void;

function listen<Name extends keyof WindowEventMap>(
  iframe: HTMLIFrameElement | undefined,
  names: readonly Name[],
  repeat: Repeat<Name>,
): () => void {
  const view = iframe?.contentWindow;
  // The editor stops the keys that it knows on their way up.
  for (const name of names) view?.addEventListener(name, repeat, true);
  return () => {
    for (const name of names) view?.removeEventListener(name, repeat, true);
  };
}

/** Returns whether the event has reached the frame's element. The page stops what it takes. */
function repeatInPage(iframe: HTMLIFrameElement | undefined, event: Event): boolean {
  let hasArrived = false;
  const onArrival = () => {
    hasArrived = true;
  };
  iframe?.addEventListener(event.type, onArrival, { once: true });
  iframe?.dispatchEvent(event);
  iframe?.removeEventListener(event.type, onArrival);
  return hasArrived;
}

/** The fields that all repeated events share, with the place in terms of the page. */
function toMouseEventInit(iframe: HTMLIFrameElement, event: MouseEvent): MouseEventInit {
  const { left, top } = iframe.getBoundingClientRect();
  return {
    bubbles: true,
    cancelable: true,
    detail: event.detail,
    screenX: event.screenX,
    screenY: event.screenY,
    clientX: event.clientX + left,
    clientY: event.clientY + top,
    ctrlKey: event.ctrlKey,
    altKey: event.altKey,
    shiftKey: event.shiftKey,
    metaKey: event.metaKey,
    button: event.button,
    buttons: event.buttons,
    relatedTarget: event.relatedTarget,
  };
}

export function forwardMouseEvents(iframe: HTMLIFrameElement | undefined): () => void {
  return listen(iframe, ['click', 'mousedown', 'mousemove', 'mouseup'], (event) => {
    if (!iframe) return;
    if (repeatInPage(iframe, new MouseEvent(event.type, toMouseEventInit(iframe, event)))) return;
    // It was meant for the button that has opened the mail.
    event.preventDefault();
    event.stopImmediatePropagation();
  });
}

/** The frame's element tells whoever returns the focus that it was here. */
export function forwardFocus(iframe: HTMLIFrameElement | undefined): () => void {
  return listen(iframe, ['focusin'], () => {
    // When code moves the focus from one frame to another, the page would still have it in the first one.
    if (document.activeElement !== iframe) iframe?.focus({ preventScroll: true });
    iframe?.dispatchEvent(new FocusEvent('focusin', { bubbles: true }));
  });
}

export function forwardKeyboardEvents(iframe: HTMLIFrameElement | undefined): () => void {
  return listen(iframe, ['keydown'], (event) => {
    const { key, code, location, ctrlKey, altKey, shiftKey, metaKey } = event;
    const { repeat, isComposing, charCode, keyCode, which } = event;
    const repeated = new KeyboardEvent('keydown', {
      bubbles: true,
      cancelable: true,
      key,
      code,
      location,
      repeat,
      isComposing,
      ctrlKey,
      altKey,
      shiftKey,
      metaKey,
      charCode,
      keyCode,
      which,
    });
    // The editor has handled it: the Delete key, say, must not delete the mail beside a reply.
    const isPlainKey = !ctrlKey && !altKey && !metaKey && key !== 'Escape';
    if (isPlainKey) repeated.preventDefault();
    if (repeatInPage(iframe, repeated) || !isPlainKey) return;
    // It was typed for a dialog or mail that is still opening.
    event.preventDefault();
    event.stopImmediatePropagation();
  });
}

/** What the page takes of a paste or a drop stays out of the editor. */
export function forwardTransfers(iframe: HTMLIFrameElement | undefined): () => void {
  const stopPastes = listen(iframe, ['paste'], (event) => {
    const { clipboardData } = event;
    const repeated = new ClipboardEvent('paste', {
      bubbles: true,
      cancelable: true,
      clipboardData,
    });
    const hasArrived = repeatInPage(iframe, repeated);
    if (repeated.defaultPrevented) event.preventDefault();
    if (!hasArrived) event.stopImmediatePropagation();
  });
  const stopDrags = listen(iframe, ['dragenter', 'dragover', 'dragleave', 'drop'], (event) => {
    if (!iframe) return;
    const { dataTransfer } = event;
    const init = { ...toMouseEventInit(iframe, event), dataTransfer };
    if (iframe.dispatchEvent(new DragEvent(event.type, init))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  });
  return () => {
    stopPastes();
    stopDrags();
  };
}
