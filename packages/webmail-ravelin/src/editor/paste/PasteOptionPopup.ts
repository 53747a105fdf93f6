import * as domUtils from '../../dom/domUtils.ts';
import { pasteOptionTpl } from '../../templates/editorChrome.ts';
import { EDITING_MARK } from '../core/editingMarks.ts';
import { fillChar, findLastDeepChild, isBlockElm } from '../dom/domHelper.ts';
import { InlinePasteOption } from '../toolbar/forms/InlinePasteOption.ts';
import type { Editor } from '../types.ts';

const verticalSpacing = 4;

export interface PasteOptionChoices {
  KeepFormat: () => void;
  KeepPlain: () => void;
  MatchStyle: () => void;
  /** The user goes on: a key, or a press outside the popup. */
  close: () => void;
}

/** Below the end of what was pasted: how to paste it instead. */
export class PasteOptionPopup {
  private option: InlinePasteOption;
  private editor: Editor;
  private choices: PasteOptionChoices;

  constructor(editor: Editor, end: HTMLElement, choices: PasteOptionChoices) {
    this.editor = editor;
    this.choices = choices;
    const container = editor.getEditorContainer();
    this.option = editor.registerChild(
      new InlinePasteOption({
        cfg_dom_node: domUtils.append(container, pasteOptionTpl()),
        cfg_inline_container: container,
        cfg_outside_click_handler: choices.close,
      }),
    );
    this.option.on('KeepFormat', choices.KeepFormat);
    this.option.on('KeepPlain', choices.KeepPlain);
    this.option.on('MatchStyle', choices.MatchStyle);
    // The text is in a document of its own, whose events the popup doesn't hear.
    editor.on('keydown mousedown', choices.close);
    const target = createAlignTarget(end);
    this.option
      .show({ alignTarget: target, direction: 'SOUTH', verticalSpacing })
      .always(() => target.remove());
  }

  reposition(end: HTMLElement): void {
    const target = createAlignTarget(end);
    this.option.reposition({ alignTarget: target, direction: 'SOUTH', verticalSpacing });
    target.remove();
  }

  dispose(): void {
    this.editor.off('keydown', this.choices.close);
    this.editor.off('mousedown', this.choices.close);
    this.editor.removeChild(this.option.componentId);
  }
}

/** As high as the last line, but without a place in it. The bookmark itself isn't displayed. */
function createAlignTarget(end: HTMLElement): HTMLElement {
  const target = end.ownerDocument.createElement('span');
  target.setAttribute(EDITING_MARK, 'remove');
  target.style.position = 'absolute';
  target.textContent = fillChar;
  const { previousSibling: last } = end;
  const place = (last && isBlockElm(last) && findLastDeepChild(last)) || end;
  place.parentNode?.insertBefore(target, place.nextSibling);
  return target;
}
