/*
 * Keeps a hint element in the body holder and shows it while the editor reports an empty text. The
 * editor gets functions to set and clear the hint, and its events decide when visibility is worked
 * out again.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import { append, hide, remove, setText, show } from '../../dom/domUtils.ts';
import { placeHolderTpl } from '../../templates/editorChrome.ts';
import type { Editor } from '../types.ts';

declare module '../types.ts' {
  interface EditorConfig {
    /** Markup that is shown over an empty text. */
    cfg_placeholder?: string;
  }

  interface EditorExtensions {
    placeHolderEnable?: boolean;
    setPlaceHolder?(text: string): void;
    clearPlaceHolder?(): void;
  }
}

/** A hint over an empty text. */
export class PlaceHolder extends BaseObject {
  static override className = 'PlaceHolder';

  private node: HTMLElement | null = null;

  initPlugin(editor: Editor): void {
    this.setPlaceHolder(editor, editor.cfg_placeholder);
    editor.setPlaceHolder = (text) => this.setPlaceHolder(editor, text);
    editor.clearPlaceHolder = () => this.clear();
    editor.placeHolderEnable = true;

    const update = () => {
      // A timeout from the last key can still run after the plugin is disposed.
      if (this.objectDisposed) return;
      const isEmpty = editor.isTextEmpty() && !editor.hasNoContentNode();
      if (isEmpty) show(this.node);
      else hide(this.node);
    };
    // Deferred, so that the text is looked at after the other handlers of the key have run.
    editor.on('keyup', () => void setTimeout(update));
    editor.on('ChangeContent focus', update);
  }

  override dispose(): void {
    this.clear();
    super.dispose();
  }

  private setPlaceHolder(editor: Editor, hint: string | undefined): void {
    // An empty hint leaves the current one as it is; only `clear` takes it away.
    if (!hint) return;
    if (this.node) {
      setText(this.node, hint);
      return;
    }
    this.node = append(editor.getBodyHolder(), placeHolderTpl({ placeholder: hint }));
    this.node.addEventListener('click', () => editor.focus());
  }

  private clear(): void {
    remove(this.node);
    // Lets a later `setPlaceHolder` build a new element instead of writing to the removed one.
    this.node = null;
  }
}
