import { createContext, type RefObject, useContext, useEffect } from 'react';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** Whether the page that the tab shows has edits that aren't saved. */
export const UnsavedEditsContext = createContext<RefObject<boolean> | undefined>(undefined);

export function useTrackUnsavedEdits(hasEdits: boolean): void {
  const unsavedEdits = useContext(UnsavedEditsContext);
  useEffect(() => {
    if (!unsavedEdits || !hasEdits) return;
    unsavedEdits.current = true;
    return () => {
      unsavedEdits.current = false;
    };
  }, [unsavedEdits, hasEdits]);
}

/** Asks whether to discard edits; resolves to whether the user agrees. */
export function useConfirmDiscard() {
  const { t } = useTranslation();
  const { confirm } = useUserAgent();
  return async (content: string = t('setting.discard')) => {
    const { isConfirmed } = await confirm({
      content,
      title: t('calendar.compose.event.discard.title'),
      okText: t('calendar.compose.event.discard.ok'),
      cancelText: t('calendar.compose.event.discard.cancel'),
    });
    return isConfirmed;
  };
}

/**
 * Returns a function that calls `leave`, unless the user wants to keep editing. A dialog that
 * provides its own `UnsavedEditsContext` passes that context's value.
 */
export function useConfirmLeave(ownEdits?: RefObject<boolean>) {
  const confirmDiscard = useConfirmDiscard();
  const pageEdits = useContext(UnsavedEditsContext);
  const unsavedEdits = ownEdits ?? pageEdits;
  return async (leave: () => void) => {
    if (!unsavedEdits?.current || (await confirmDiscard())) leave();
  };
}
