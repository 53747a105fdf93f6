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

/** Returns a function that calls `leave`, after asking whether to discard the edits if there are any. */
export function useConfirmLeave() {
  const { t } = useTranslation();
  const { confirm } = useUserAgent();
  const unsavedEdits = useContext(UnsavedEditsContext);
  return async (leave: () => void) => {
    const question = {
      title: t('template.discard.title'),
      content: t('setting.discard'),
      okText: t('template.discard'),
    };
    if (!unsavedEdits?.current || (await confirm(question)).isConfirmed) leave();
  };
}
