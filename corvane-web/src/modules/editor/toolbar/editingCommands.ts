import { clearPartialLayoutText } from 'editor-content';
import {
  clearFormat,
  formatParagraphWithContentModel,
  setListType,
  setModelListStyle,
} from 'roosterjs-content-model-api';
import { getFirstSelectedListItem } from 'roosterjs-content-model-dom';
import type { IEditor } from 'roosterjs-content-model-types';

export function clearSelectedFormat(editor: IEditor): void {
  let isCleared = false;
  editor.formatContentModel(
    (model) => {
      isCleared = clearPartialLayoutText(model);
      return isCleared;
    },
    { apiName: 'clearFormat' },
  );
  if (!isCleared) clearFormat(editor);
}

export function setFirstLineIndent(editor: IEditor, isIndented: boolean): void {
  formatParagraphWithContentModel(editor, 'setFirstLineIndent', (paragraph) => {
    paragraph.isImplicit = false;
    if (isIndented) paragraph.format.textIndent = '2em';
    else delete paragraph.format.textIndent;
  });
}

/** Makes the selection a list of that type and gives it the style, as one undo step. */
export function applyListStyle(editor: IEditor, listType: 'OL' | 'UL', style: number): void {
  editor.formatContentModel(
    (model, context) => {
      context.newPendingFormat = 'preserve';
      const current = getFirstSelectedListItem(model)?.levels.at(-1)?.listType;
      if (current !== listType) setListType(model, listType);
      return setModelListStyle(model, {
        [listType === 'OL' ? 'orderedStyleType' : 'unorderedStyleType']: style,
        applyListStyleFromLevel: false,
      });
    },
    { apiName: 'applyListStyle' },
  );
}
