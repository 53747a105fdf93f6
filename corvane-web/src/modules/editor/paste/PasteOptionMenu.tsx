/*
 * Shows a bar at the given position with ways to redo the last paste. The first button stands for
 * the result already in the text, so it is drawn pressed and only hides the bar. The other two
 * paste the stored data again, with merged formatting or as plain text.
 */
import { PasteLOutlinedIcon } from 'corvane-component';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useEditorUi } from '../core/useEditorUi.ts';
import { FloatingBar } from '../popovers/FloatingBar.ts';
import { ToolbarButton } from '../toolbar/ToolbarButton.tsx';

export function PasteOptionMenu({ top, left }: { top: number; left: number }) {
  const { t } = useTranslation();
  const { pasteOption } = useEditorUi().session;
  return (
    <FloatingBar aria-label={t('editor.rooster.paste.options')} style={{ top, left }}>
      <PasteLOutlinedIcon size={16} style={{ margin: '0 4px' }} />
      <ToolbarButton aria-pressed onClick={pasteOption.hide}>
        {t('editor.rooster.paste.keepFormat')}
      </ToolbarButton>
      <ToolbarButton onClick={() => pasteOption.pasteAgain('mergeFormat')}>
        {t('editor.rooster.paste.matchFormat')}
      </ToolbarButton>
      <ToolbarButton onClick={() => pasteOption.pasteAgain('asPlainText')}>
        {t('editor.rooster.paste.textOnly')}
      </ToolbarButton>
    </FloatingBar>
  );
}
