import { BaseObject } from '../../class/BaseObject.ts';
import { append, remove } from '../../dom/domUtils.ts';
import { getMessage } from '../../i18n/ravelinI18next.ts';
import { sourceCloseTrigger } from '../../templates/editorChrome.ts';
import { commandButton } from '../toolbar/commandButton.ts';
import type { Editor, EditorRange, RangeAddress } from '../types.ts';

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    /** Goes back to the text, if the source is shown. */
    CloseSource: undefined;
  }
}

/** Without white space, which is written anew with the text. */
function readTextBefore(range: EditorRange): string {
  const before = range.toNative();
  before.collapse(true);
  before.setStart(range.body, 0);
  return before.toString().replace(/[\s\u200b\ufeff]+/g, '');
}

/** Shows the text as HTML, which can be changed there. */
export class Source extends BaseObject {
  static override className = 'Source';

  private view: { input: HTMLTextAreaElement; closeTrigger: HTMLElement } | null = null;
  /** What the input showed when it was last in step with the text. */
  private syncedHtml = '';
  /** Where the caret was in the text, if that has been written anew since. */
  private caret: { address: RangeAddress; textBefore: string } | undefined;

  initPlugin(editor: Editor): void {
    editor.commands.source = {
      notNeedUndo: 1,
      ignoreContentChange: 1,
      execCommand: () => this.open(editor),
    };
    const titleKey = 'editor.source';
    editor.addButton(commandButton(editor, { name: 'source', iconCls: 'e_i_source', titleKey }));
    editor.on('CloseSource', () => this.view && this.close(editor));
    editor.on('BeforeGetContent', () => this.writeBack(editor));
    editor.on('AfterSetContent', () => {
      if (this.view) this.show(this.view.input, editor);
    });
  }

  override dispose(): void {
    this.removeView();
    super.dispose();
  }

  private open(editor: Editor): void {
    if (this.view) return;
    const holder = editor.getBodyHolder();
    const input = append(
      holder,
      '<textarea class="e_editor_source" spellcheck="false"></textarea>',
    ) as HTMLTextAreaElement;
    input.setAttribute('aria-label', getMessage('editor.source'));
    // For all who follow what the user types, such as the history of edits.
    input.addEventListener('input', (evt) => void editor.fire('input', evt));
    const closeTrigger = append(holder, sourceCloseTrigger());
    closeTrigger.setAttribute('role', 'button');
    closeTrigger.tabIndex = 0;
    closeTrigger.addEventListener('click', () => this.close(editor));
    closeTrigger.addEventListener('keydown', ({ key }) => {
      if (key === 'Enter' || key === ' ') this.close(editor);
    });
    this.show(input, editor);
    this.view = { input, closeTrigger };
    editor.getToolbar()?.setEditable(false);
    this.setFocusable(editor, false);
    input.focus();
  }

  private close(editor: Editor): void {
    this.writeBack(editor);
    this.removeView();
    this.setFocusable(editor, true);
    editor.getToolbar()?.setEditable(true);
    editor.focus();
    this.restoreCaret(editor);
  }

  private restoreCaret(editor: Editor): void {
    if (!this.caret) return;
    const { address, textBefore } = this.caret;
    this.caret = undefined;
    const range = editor.selection.createRange().moveToAddress(address);
    // Otherwise, the user would type on in the middle of another line or word.
    if (readTextBefore(range) === textBefore) range.select(true);
  }

  /** The menu would give the focus back to the text, where nobody could see what is typed. */
  private setFocusable(editor: Editor, isFocusable: boolean): void {
    editor.getIframe().inert = !isFocusable;
    editor.getBody().contentEditable = String(isFocusable && editor.isContentEditable());
  }

  private show(input: HTMLTextAreaElement, editor: Editor): void {
    input.value = editor.getContent();
    this.syncedHtml = input.value;
  }

  private writeBack(editor: Editor): void {
    const html = this.view?.input.value;
    if (html === undefined || html === this.syncedHtml) return;
    this.syncedHtml = html;
    if (!this.caret) {
      const range = editor.selection.getRange();
      this.caret = { address: range.createAddress(true, true), textBefore: readTextBefore(range) };
    }
    editor.setContent(html, true);
  }

  private removeView(): void {
    remove(this.view?.input);
    remove(this.view?.closeTrigger);
    this.view = null;
  }
}
