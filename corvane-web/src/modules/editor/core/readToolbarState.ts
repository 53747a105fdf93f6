import { getFormatState } from 'roosterjs-content-model-api';
import type { IEditor } from 'roosterjs-content-model-types';
import type { ToolbarState } from './editorContext.ts';

export function readToolbarState(editor: IEditor): ToolbarState {
  const selection = editor.getDOMSelection();
  const start = selection?.type === 'range' ? selection.range.startContainer : undefined;
  const element = start instanceof Element ? start : start?.parentElement;
  const indented = element?.closest<HTMLElement>('[style*="text-indent"]');
  return {
    ...getFormatState(editor, 'returnMultiple'),
    coversContent: selection !== null && (selection.type !== 'range' || !selection.range.collapsed),
    hasTextIndent: Number.parseFloat(indented?.style.textIndent ?? '') > 0,
  };
}
