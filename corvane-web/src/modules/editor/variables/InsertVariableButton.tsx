import { CodeLOutlinedIcon, CorVaneTooltip } from 'corvane-component';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ToolbarButton } from '../toolbar/ToolbarButton.tsx';

export function InsertVariableButton({ onInsert }: { onInsert: () => void }) {
  const { t } = useTranslation();
  return (
    <CorVaneTooltip placement="bottom" title={t('mail.merge.toolbar.tooltip.content')}>
      <ToolbarButton onClick={onInsert}>
        <CodeLOutlinedIcon size={16} style={{ marginRight: 4 }} />
        {t('mail.merge.insert.data.fields')}
      </ToolbarButton>
    </CorVaneTooltip>
  );
}
