/*
 * Shows the body's HTML source as editable text, under a bar with a button that leaves this mode.
 * The text comes in as a prop and each change goes to the session, so the view keeps no copy of
 * its own. While the source is being prepared, a spinner stands in for the text area.
 */
import { Button } from 'antd';
import { styled } from 'styled-components';
import { SpinLoading } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { EditorView } from './editorContext.ts';
import { useEditorUi } from './useEditorUi.ts';

const Bar = styled.div`
  display: flex;
  align-items: center;
  justify-content: space-between;
  padding: 8px 16px;
  color: ${({ theme }) => theme.colorTextSecondary};
  background: ${({ theme }) => theme.colorBackgroundSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

/**
 * Grows to fill the space but doesn't shrink below 120px. The spinner has the same flex value, so
 * the layout holds when one replaces the other.
 */
const SourceText = styled.textarea`
  flex: 1 0 120px;
  padding: 12px 16px;
  border: 0;
  outline: 0;
  color: ${({ theme }) => theme.colorTextPrimary};
  background: none;
  font: 13px / 1.6 ui-monospace, Menlo, Consolas, monospace;
  resize: none;
`;

export function SourceView({ text, isPreparing }: NonNullable<EditorView['source']>) {
  const { t } = useTranslation();
  const { session } = useEditorUi();
  const title = t('editor.rooster.toolbar.sourceButton');
  return (
    <>
      <Bar>
        {title}
        <Button size="small" onClick={session.leaveSourceMode}>
          {t('editor.rooster.source.leave')}
        </Button>
      </Bar>
      {isPreparing ? (
        <SpinLoading style={{ flex: '1 0 120px', height: 'auto' }} />
      ) : (
        <SourceText
          autoFocus
          aria-label={title}
          spellCheck={false}
          value={text}
          onChange={(event) => session.editSource(event.target.value)}
        />
      )}
    </>
  );
}
