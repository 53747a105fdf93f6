import { type RefObject, useLayoutEffect, useRef } from 'react';
import { isFocusFree } from '#web/utils/isFocusFree.ts';
import { useFocusReturn } from '../useFocusReturn.ts';
import { useRefusesAccidents } from './useRefusesAccidents.ts';

const maxAttempts = 10;

/**
 * Gives the focus back to the field that takes it while a dialog's content mounts. A dialog below
 * holds the focus until the new one is complete.
 */
function useKeepFirstFocus() {
  useLayoutEffect(() => {
    let frame = 0;
    function keepFocus({ target }: FocusEvent) {
      if (!(target instanceof HTMLElement)) return;
      let attempts = 0;
      const focus = () => {
        if (document.activeElement !== target) target.focus({ preventScroll: true });
        attempts++;
        const isLost = document.activeElement !== target && target.isConnected;
        if (isLost && attempts < maxAttempts) frame = requestAnimationFrame(focus);
      };
      frame = requestAnimationFrame(focus);
    }
    const options = { capture: true, once: true };
    document.addEventListener('focusin', keepFocus, options);
    // The content mounts in the same task.
    queueMicrotask(() => document.removeEventListener('focusin', keepFocus, options));
    return () => cancelAnimationFrame(frame);
  }, []);
}

/**
 * Locks the dialog's content while it is being saved: what would be typed or removed then would miss
 * the request, and get lost when the dialog closes. After a failure, the focus returns to its field.
 */
function useLockWhile(isSaving: boolean, content: RefObject<HTMLElement | null>) {
  const field = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    const body = content.current?.closest<HTMLElement>('.ant-modal-body');
    const dialog = body?.closest<HTMLElement>('[role="dialog"]');
    if (!body || !dialog || body.inert === isSaving) return;
    const { activeElement } = document;
    if (isSaving) {
      const isInside = activeElement instanceof HTMLElement && body.contains(activeElement);
      field.current = isInside ? activeElement : null;
      // Escape still reaches the dialog, and Tab its buttons.
      if (isInside) dialog.focus({ preventScroll: true });
    }
    body.inert = isSaving;
    if (!isSaving && (activeElement === dialog || isFocusFree())) {
      field.current?.focus({ preventScroll: true });
    }
  }, [isSaving, content]);
}

/** Stands before the content of every dialog. */
export function DialogFocus({ isSaving = false }: { isSaving?: boolean }) {
  const ref = useRef<HTMLSpanElement>(null);
  useFocusReturn();
  useKeepFirstFocus();
  useRefusesAccidents(ref);
  useLockWhile(isSaving, ref);
  return <span ref={ref} hidden />;
}
