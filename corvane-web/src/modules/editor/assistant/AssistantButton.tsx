import { notification } from 'antd';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { EditorAssistant } from '#web/service/bodyEditor/index.ts';
import { useEditorUi } from '../core/useEditorUi.ts';
import { ToolbarButton } from '../toolbar/ToolbarButton.tsx';

export function AssistantButton({ assistant }: { assistant: EditorAssistant }) {
  const { t } = useTranslation();
  const { editor, root } = useEditorUi().session;
  const [notifications, notificationHolder] = notification.useNotification();

  function openAssistant() {
    const { aiPower, setAiPanelPromptTemplate } = assistant;
    if (!aiPower) return notifications.warning({ title: t('compose.mail.ai.off') });
    if (assistant.aiPanelVisible) return assistant.highlightAiPanel();
    assistant.showAiPanel({
      editor,
      editorDiv: root,
      needUserPrompt: { type: 'text', text: '' },
      aiFeedGenerator: aiPower.compose,
      getScrollContainer: () => assistant.getScrollContainer?.(),
      placeholder: assistant.composeAiPanelPlaceholderGenerator({
        examples: aiPower.composePromptExamples,
        setAiPanelPromptTemplate,
      }),
      sceneIdentifier: 'new',
      enableCommands: true,
    });
  }

  return (
    <>
      <ToolbarButton onClick={openAssistant}>{assistant.content}</ToolbarButton>
      {notificationHolder}
    </>
  );
}
