import { useLayoutEffect } from 'react';
import { useSaveLock } from '#web/hooks/unsavedEdits/useSaveLock.ts';
import { useFocusReturn } from '../useFocusReturn.ts';
import { useKeysAhead } from './keysAhead.ts';
import { useProtectsCovered } from './useProtectsCovered.ts';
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

/** Stands before the content of every dialog, which it locks while that is being saved. */
export function DialogFocus({ isSaving = false }: { isSaving?: boolean }) {
  const ref = useSaveLock<HTMLSpanElement>(isSaving, '.ant-modal-body');
  useFocusReturn();
  useKeepFirstFocus();
  useRefusesAccidents(ref);
  useProtectsCovered(ref);
  useKeysAhead(ref);
  return <span ref={ref} hidden />;
}
