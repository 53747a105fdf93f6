import type { EditorAssistant } from '#web/service/bodyEditor/index.ts';
import { ToolbarButton } from './ToolbarButton.tsx';

/** The assistant's item in "ai-button" mode. */
export const AssistantButton = ({ isLoading, openAssistant, content }: EditorAssistant) => (
  <ToolbarButton style={{ visibility: isLoading ? 'hidden' : undefined }} onClick={openAssistant}>
    {content}
  </ToolbarButton>
);
