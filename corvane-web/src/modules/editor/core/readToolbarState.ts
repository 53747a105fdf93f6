/*
 * Reads the core's format state for the toolbar and adds what the DOM selection and inline styles
 * tell about merging cells, selected content and first-line indents.
 */
import { getFormatState } from 'roosterjs-content-model-api';
import type { IEditor } from 'roosterjs-content-model-types';
import type { ToolbarState } from './editorContext.ts';

export function readToolbarState(editor: IEditor): ToolbarState {
  const selection = editor.getDOMSelection();
  const start = selection?.type === 'range' ? selection.range.startContainer : undefined;
  const element = start instanceof Element ? start : start?.parentElement;
  // The nearest match decides, so an inner "text-indent: 0" hides an outer 20px.
  const indented = element?.closest<HTMLElement>('[style*="text-indent"]');
  const state = getFormatState(editor, 'returnMultiple');
  // The core does not look at the cells when all of them are selected.
  const coversWholeTable =
    selection?.type === 'table' &&
    selection.firstRow + selection.firstColumn === 0 &&
    selection.lastRow === selection.table.rows.length - 1 &&
    selection.lastRow + selection.lastColumn > 0;
  // The spread comes first so that the fields below override the core's. Without an indented
  // element, parseFloat('') gives NaN, which is not above 0.
  return {
    ...state,
    canMergeTableCell: state.canMergeTableCell || coversWholeTable,
    coversContent: selection !== null && (selection.type !== 'range' || !selection.range.collapsed),
    hasTextIndent: Number.parseFloat(indented?.style.textIndent ?? '') > 0,
  };
}
