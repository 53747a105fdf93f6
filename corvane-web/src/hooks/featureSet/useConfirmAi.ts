import { useCallback } from 'react';
import { useFeatureSet } from './FeatureSetProvider.tsx';

/**
 * Returns a function to await before anything is sent to the assistant. It resolves to false when
 * the host asks for the user's consent and the user declines.
 */
export function useConfirmAi(): () => Promise<boolean> {
  const { confirmBeforeAi } = useFeatureSet();
  return useCallback(
    async () => !confirmBeforeAi || (await confirmBeforeAi()).isConfirmed,
    [confirmBeforeAi],
  );
}
