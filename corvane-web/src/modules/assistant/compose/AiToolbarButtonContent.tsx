import { PallwickAILOutlinedIcon } from 'corvane-component';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ToolLabel } from './ToolLabel.tsx';

/** What the assistant's button in the editor's toolbar shows. */
export function AiToolbarButtonContent() {
  const { t } = useTranslation();
  return (
    <ToolLabel name={t('editor.toolbar.ai.button')} icon={<PallwickAILOutlinedIcon size={16} />} />
  );
}
