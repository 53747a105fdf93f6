import { type RefObject, useLayoutEffect, useRef } from 'react';
import { afterDialog } from '#web/utils/afterDialog.ts';
import { focusFrame } from '#web/utils/focusFrame.ts';
import { isFocusFree } from '#web/utils/isFocusFree.ts';
import { isTextField } from '#web/utils/isTextField.ts';
import { insertTyped } from '#web/utils/typeAhead.ts';
import { typeKey } from '#web/utils/typeKey.ts';

/** Keeps what is typed for locked fields, whose frame has the focus. Returns how to end that, and take the text. */
function keepTyped(fields: HTMLElement, frame: HTMLElement): () => string {
  let typed = '';
  const stop = () => window.removeEventListener('keydown', keepKey, true);
  function keepKey(event: KeyboardEvent) {
    if (!fields.isConnected) return stop();
    const text = event.target === frame && event.key !== 'Tab' ? typeKey(typed, event) : undefined;
    if (text === undefined) return;
    typed = text;
    event.preventDefault();
    event.stopPropagation();
  }
  window.addEventListener('keydown', keepKey, true);
  return () => {
    stop();
    return typed;
  };
}

/** Returns how to unlock the fields, which gives the focus back. */
function lock(fields: HTMLElement): () => void {
  const { activeElement } = document;
  // Escape still reaches the dialog, and Tab its buttons.
  const frame = fields.contains(activeElement) ? focusFrame(fields) : undefined;
  const isInText = fields.contains(activeElement) && isTextField(activeElement);
  const endTyping = isInText ? keepTyped(fields, frame ?? document.body) : undefined;
  fields.inert = true;
  let typed = '';
  const returnFocus = () => {
    const isFree = isFocusFree() || document.activeElement === frame;
    if (isFree && activeElement instanceof HTMLElement) {
      activeElement.focus({ preventScroll: true });
      // Not while React renders the field.
      queueMicrotask(() => {
        if (typed && document.activeElement === activeElement) insertTyped(activeElement, typed);
      });
    }
    return isFree;
  };
  return () => {
    typed = endTyping?.() ?? '';
    fields.inert = false;
    // A question that has called off the save is still closing.
    if (!returnFocus()) afterDialog(returnFocus);
  };
}

/**
 * Locks the element that takes the ref, or the one around it that fits the selector, while its form is
 * being saved: what would be typed or removed then would miss the request, and get lost when the form
 * closes. After a failure, the focus returns to its field.
 */
export function useSaveLock<Marker extends HTMLElement = HTMLDivElement>(
  isSaving: boolean,
  selector = '*',
): RefObject<Marker | null> {
  const marker = useRef<Marker>(null);
  const unlock = useRef<() => void>(undefined);
  useLayoutEffect(() => {
    const fields = marker.current?.closest<HTMLElement>(selector);
    if (isSaving && fields) {
      unlock.current ??= lock(fields);
    } else {
      // Not as the effect's clean-up, after which React restores the focus that it found.
      unlock.current?.();
      unlock.current = undefined;
    }
  }, [isSaving, selector]);
  return marker;
}
