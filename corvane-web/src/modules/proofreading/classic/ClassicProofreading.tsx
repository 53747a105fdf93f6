/*
 * Connects the classic editor to the proofreading service while the component is mounted, and
 * renders nothing itself. Once the settings have loaded, an effect builds the checkers and gives
 * the editor a proofreader that uses them.
 */
import { useEffect } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import type { ClassicEditorInstance } from '#web/service/bodyEditor/index.ts';
import { createServiceCheckers } from '../engine/service/createServiceCheckers.ts';
import { useComposeEditorProofreadingSettings } from '../settings/useComposeEditorProofreadingSettings.ts';
import { createTextProofreader } from './createTextProofreader.ts';

/** Lets the classic editor, which shows mistakes itself, use the proofreading service. */
export function ClassicProofreading({ editor }: { editor: ClassicEditorInstance }) {
  const { requestClient } = useCoreSDK();
  const settings = useComposeEditorProofreadingSettings({ enabled: true });
  const { isInitialLoading } = settings;
  // The effect depends on these plain booleans, so a new settings object with the same values
  // doesn't rebuild the checkers.
  const checksGrammar = settings.grammarChecker.enabled;
  const checksClarity = settings.clarityChecker.enabled;

  useEffect(() => {
    if (isInitialLoading) return;
    const checkers = createServiceCheckers(requestClient);
    editor.setProofreader(createTextProofreader(checkers, { checksGrammar, checksClarity }));
    return () => {
      // The proofreader works with these checkers, so the editor loses it before they are
      // disposed.
      editor.setProofreader(undefined);
      checkers.dispose();
    };
  }, [editor, requestClient, isInitialLoading, checksGrammar, checksClarity]);
  return null;
}
