import { useObservable } from 'corvane-component';
import { observable, type ReadonlyObservable } from 'corvane-utils';
import { createContext, use, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useUserAgent } from '../host/index.ts';
import { useTranslation } from '../useTranslation.ts';

/** Whether the form in a tab or a dialog has edits that aren't saved. Each shows one form at a time. */
export interface UnsavedEdits {
  exist: ReadonlyObservable<boolean>;
  mark: () => void;
  clear: () => void;
  /** Calls `leave` at once, or after the user has agreed to lose the edits; otherwise `stay`. */
  confirmLeave: (leave: () => void, stay?: () => void) => Promise<void>;
}

/** Those of the tab or the dialog around a form. */
export const UnsavedEditsContext = createContext<UnsavedEdits>({
  exist: observable(false),
  mark: () => undefined,
  clear: () => undefined,
  confirmLeave: async (leave) => leave(),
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
    });
    return isConfirmed;
  }, [t, confirm]);
}

/** For a tab or a dialog, which passes them to its form through `UnsavedEditsContext`. */
export function useUnsavedEdits(): UnsavedEdits {
  const { markUnsavedDraft } = useUserAgent();
  const confirmDiscard = useConfirmDiscard();
  const isAsking = useRef(false);
  const [exist] = useState(() => observable(false));
  const hasEdits = useObservable(exist);
  useEffect(() => (hasEdits ? markUnsavedDraft?.() : undefined), [hasEdits, markUnsavedDraft]);
  return useMemo(() => {
    const clear = () => exist.setValue(false);
    return {
      exist,
      mark: () => exist.setValue(true),
      clear,
      async confirmLeave(leave, stay) {
        if (isAsking.current) return;
        if (!exist.getValue()) return leave();
        isAsking.current = true;
        const canLeave = await confirmDiscard();
        isAsking.current = false;
        if (!canLeave) return stay?.();
        clear();
        leave();
      },
    };
  }, [exist, confirmDiscard]);
}

/** For a form. A dialog that is its own form passes its edits. */
export function useTrackUnsavedEdits(hasEdits: boolean, ownEdits?: UnsavedEdits): void {
  const outerEdits = use(UnsavedEditsContext);
  const { mark, clear } = ownEdits ?? outerEdits;
  useEffect(() => {
    if (!hasEdits) return;
    mark();
    return clear;
  }, [hasEdits, mark, clear]);
}
