/*
 * Renders a toolbar button whose visible text is also its accessible name, while the tooltip has a
 * text of its own; a click goes straight to the caller's `onInsert`.
 */
import { CodeLOutlinedIcon } from 'corvane-component';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ToolbarButton } from '../toolbar/ToolbarButton.tsx';

export function InsertVariableButton({ onInsert }: { onInsert: () => void }) {
  const { t } = useTranslation();
  const label = t('mail.merge.insert.data.fields');
  return (
    <ToolbarButton
      title={t('mail.merge.toolbar.tooltip.content')}
      aria-label={label}
      onClick={onInsert}
    >
      <CodeLOutlinedIcon size={16} style={{ marginRight: 4 }} />
      {label}
    </ToolbarButton>
  );
}
