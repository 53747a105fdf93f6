/*
 * Combines the query for the stored settings with a function that writes partial changes. The
 * stored text is parsed during render, while updates go to the store and hand their result back to
 * the caller.
 */
import { useCallback, useMemo } from 'react';
import { createSettingsV2Hook, useCoreSDK } from '#web/hooks/index.ts';
import {
  type EditorProofreadingSettingsChanges,
  readEditorProofreadingSettings,
  updateEditorProofreadingSettings,
} from './editorProofreadingSettings.ts';

const useEditorProofreadingSettings = createSettingsV2Hook(['editorProofreadingSettings']);

/**
 * The user's proofreading preferences, or their defaults while the stored ones can't be read. Sends
 * no request unless `enabled`.
 */
export function useComposeEditorProofreadingSettings({ enabled }: { enabled: boolean }) {
  const { settingsV2 } = useCoreSDK().settingsSDK;
  const { result, isInitialLoading, refetch } = useEditorProofreadingSettings({ skip: !enabled });
  const storedText = result?.isOk() ? result.value.editorProofreadingSettings : undefined;
  // Parsing builds new objects, so the memo keeps `grammarChecker` and `clarityChecker` identical
  // between renders until the text changes.
  const { en_US } = useMemo(() => readEditorProofreadingSettings(storedText), [storedText]);
  const update = useCallback(
    (changes: EditorProofreadingSettingsChanges) =>
      updateEditorProofreadingSettings(settingsV2, changes),
    [settingsV2],
  );
  // `error` and `isInitialLoading` tell defaults from settings that were really read.
  return {
    ...en_US,
    isInitialLoading,
    error: result?.isErr() ? result.value : undefined,
    refetch,
    updateEditorProofreadingSettings: update,
  };
}
