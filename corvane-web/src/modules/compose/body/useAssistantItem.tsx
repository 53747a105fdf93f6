import { useState } from 'react';
import { useFeatureSet } from '#web/hooks/index.ts';
import { type EditorAssistant, ToolbarButton } from '#web/modules/editor/index.ts';
import { AiToolbarButtonContent } from '#web/service/assistant/index.ts';
import { useHasContributions } from '#web/service/contributions/index.ts';

/** The assistant's code loads after the editor's. Until then, its item has its place in the toolbar. */
export function useAssistantItem(isEncrypted: boolean) {
  const isExpected = useHasContributions('compose.assistant') && !isEncrypted;
  const { enableAiWritingToolbar } = useFeatureSet();
  return useState<EditorAssistant | undefined>(() => {
    if (!isExpected) return undefined;
    const content = <AiToolbarButtonContent />;
    const shared = {
      isLoading: true,
      openAssistant: () => undefined,
      hasInsertedAiGeneratedContent: () => false,
    };
    if (!enableAiWritingToolbar) return { ...shared, mode: 'ai-button', content };
    const item = <ToolbarButton style={{ visibility: 'hidden' }}>{content}</ToolbarButton>;
    return { ...shared, mode: 'ai-toolbar', content: item };
  });
}
