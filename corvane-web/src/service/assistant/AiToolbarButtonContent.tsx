import { PallwickAILOutlinedIcon } from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ToolLabel } from './ToolLabel.tsx';

/** As large as the button, whose padding it covers. */
const Area = styled.span`
  display: inline-flex;
  margin: -6px;
  padding: 6px;
`;

/** What the assistant's button in the editor's toolbar shows. */
export function AiToolbarButtonContent({ onReach }: { onReach?: () => void }) {
  const { t } = useTranslation();
  return (
    <Area onPointerEnter={onReach}>
      <ToolLabel
        name={t('editor.toolbar.ai.button')}
        icon={<PallwickAILOutlinedIcon size={16} />}
      />
    </Area>
  );
}
