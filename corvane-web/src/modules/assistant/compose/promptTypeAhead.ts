import type { RefObject } from 'react';
import { isTextField, typeKey } from '#web/utils/index.ts';

/** Nobody types blindly for longer, and an assistant that fails to load must not hold the keyboard. */
const longestWaitMs = 15_000;

export interface PromptTypeAhead {
  /** Writes what was typed into the prompt, which has the focus by now. */
  finish(): void;
  /** Keeps the text for the next prompt, and lets the keys go where the focus is. */
  cancel(): void;
}

/**
 * Keeps what is typed for the assistant's prompt, from the click that opens it until it is there. The
 * keys would otherwise go to the field that still has the focus.
 */
export function startPromptTypeAhead(
  body: HTMLElement,
  typedPrompt: RefObject<string>,
): PromptTypeAhead {
  const listeners = new AbortController();
  const { signal } = listeners;
  const timer = setTimeout(cancel, longestWaitMs);
  let text = '';

  function stop() {
    clearTimeout(timer);
    listeners.abort();
  }

  function cancel() {
    if (!signal.aborted) typedPrompt.current += text;
    stop();
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Escape') return cancel();
    const next = typeKey(text, event);
    if (next === undefined) return;
    text = next;
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  // The classic editor's body is in a frame, whose keys don't reach the page.
  for (const view of new Set([window, body.ownerDocument.defaultView])) {
    view?.addEventListener('keydown', onKeyDown, { capture: true, signal });
    view?.addEventListener('mousedown', cancel, { capture: true, signal });
  }

  return {
    cancel,
    finish() {
      if (signal.aborted) return;
      stop();
      if (text && isTextField(document.activeElement)) {
        document.execCommand('insertText', false, text.replaceAll(/[\n\t]/g, ' '));
      }
    },
  };
}
