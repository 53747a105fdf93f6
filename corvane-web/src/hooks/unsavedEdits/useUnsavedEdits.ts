import { useObservable } from 'corvane-component';
import { observable, type ReadonlyObservable } from 'corvane-utils';
import { createContext, use, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useUserAgent } from '../host/index.ts';
import { useTranslation } from '../useTranslation.ts';
import { useSaveLock } from './useSaveLock.ts';

/** Whether the form in a tab or a dialog has edits that aren't saved. Each shows one form at a time. */
export interface UnsavedEdits {
  exist: ReadonlyObservable<boolean>;
  /** Call it with each edit. */
  mark: () => void;
  /** Calls the listener with each edit. Returns an unsubscribe function. */
  onEdit: (listener: () => void) => () => void;
  clear: () => void;
  /** Returns a function to call when the save has ended. */
  startSaving: () => () => void;
  /**
   * Calls `leave` at once, or after the user has agreed to lose the edits; otherwise `stay`. Waits
   * for a running save, which may be refused.
   */
  confirmLeave: (leave: () => void, stay?: () => void) => Promise<void>;
  /** Resolves to whether the running save has succeeded. Undefined if there is none. */
  whenSaved: () => Promise<boolean> | undefined;
}

/** Those of the tab or the dialog around a form. */
export const UnsavedEditsContext = createContext<UnsavedEdits>({
  exist: observable(false),
  mark: () => undefined,
  onEdit: () => () => undefined,
  clear: () => undefined,
  startSaving: () => () => undefined,
  confirmLeave: async (leave) => leave(),
  whenSaved: () => undefined,
});

/** Returns a function that asks whether to discard edits, and resolves to whether the user agrees. */
export function useConfirmDiscard(): () => Promise<boolean> {
  const { t } = useTranslation();
  const { confirm } = useUserAgent();
  return useCallback(async () => {
    const { isConfirmed } = await confirm({
      title: t('misctext.discard.title'),
      content: t('misctext.discard.content'),
      okText: t('misctext.discard'),
      cancelText: t('misctext.discard.keepEditing'),
      isDestructive: true,
    });
    return isConfirmed;
  }, [t, confirm]);
}

/** For a tab or a dialog, which passes them to its form through `UnsavedEditsContext`. */
export function useUnsavedEdits(): UnsavedEdits {
  const { t } = useTranslation();
  const { markUnsavedDraft, message } = useUserAgent();
  const confirmDiscard = useConfirmDiscard();
  const isAsking = useRef(false);
  const [exist] = useState(() => observable(false));
  const [isSaving] = useState(() => observable(false));
  const [editListeners] = useState(() => new Set<() => void>());
  const hasEdits = useObservable(exist);
  useEffect(() => (hasEdits ? markUnsavedDraft?.() : undefined), [hasEdits, markUnsavedDraft]);
  return useMemo(() => {
    const clear = () => exist.setValue(false);

    async function waitForSave() {
      if (!isSaving.getValue()) return;
      const key = 'savingEdits';
      void message.loading({ key, content: t('misctext.saving'), duration: 0 });
      await new Promise<void>((resolve) => {
        const unsubscribe = isSaving.subscribe(() => {
          unsubscribe();
          resolve();
        });
      });
      message.destroy(key);
    }

    return {
      exist,
      mark() {
        exist.setValue(true);
        for (const listener of editListeners) listener();
      },
      onEdit(listener) {
        editListeners.add(listener);
        return () => void editListeners.delete(listener);
      },
      clear,
      startSaving() {
        // The end of a save shows what was saved, also of a form that was saved as it had been filled in.
        const hadEdits = exist.getValue();
        exist.setValue(true);
        isSaving.setValue(true);
        return () => {
          if (!hadEdits) clear();
          isSaving.setValue(false);
        };
      },
      async confirmLeave(leave, stay) {
        if (isAsking.current) return stay?.();
        if (!exist.getValue()) return leave();
        isAsking.current = true;
        await waitForSave();
        const canLeave = !exist.getValue() || (await confirmDiscard());
        isAsking.current = false;
        if (!canLeave) return stay?.();
        clear();
        leave();
      },
      whenSaved: () =>
        isSaving.getValue() ? waitForSave().then(() => !exist.getValue()) : undefined,
    };
  }, [exist, isSaving, editListeners, confirmDiscard, message, t]);
}

/**
 * For a form. A dialog that is its own form passes its edits. The element that takes the returned ref
 * is locked during a save.
 */
export function useTrackUnsavedEdits(
  hasEdits: boolean,
  { isSaving = false, ownEdits }: { isSaving?: boolean; ownEdits?: UnsavedEdits } = {},
) {
  const outerEdits = use(UnsavedEditsContext);
  const { mark, clear, startSaving } = ownEdits ?? outerEdits;
  useEffect(() => {
    if (!hasEdits) return;
    mark();
    return clear;
  }, [hasEdits, mark, clear]);
  useEffect(() => (isSaving ? startSaving() : undefined), [isSaving, startSaving]);
  return useSaveLock(isSaving);
}
