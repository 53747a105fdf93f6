/*
 * Shows a floating second toolbar at the top of the scrolled area while the editor's own toolbar
 * is out of view above it. Scrolling, resizing and content changes lead to one method, which
 * compares positions and shows or hides the copy. The copy is built at its first showing and then
 * reused until `dispose`. When the editor stops being editable, a lock keeps that method from
 * bringing the copy back.
 */
import { createClass } from '../../class/createClass.ts';
import { Lockable } from '../../component/Lockable.ts';
import * as domUtils from '../../dom/domUtils.ts';
import { eventTarget } from '../../events/eventTarget.ts';
import { virtualToolbarTpl } from '../../templates/editorChrome.ts';
import type { Editor } from '../types.ts';
import { ToolbarManager } from './ToolbarManager.ts';

declare module '../types.ts' {
  interface EditorConfig {
    /** The element whose scrolling moves the editor. */
    cfg_scroll_parent?: HTMLElement | null;
    /** Gives the floating toolbar the place and width of the real one. */
    cfg_fix_virtual_width?: boolean | 0 | 1;
  }
}

/** A copy of the toolbar that stays in view while the real one is scrolled away. */
export class VirtualToolbar extends createClass({ Implements: [eventTarget, Lockable] }) {
  static override className = 'VirtualToolbar';

  private editor: Editor | null = null;
  private toolbarManager: ToolbarManager | null = null;
  private cleanUps: (() => void)[] = [];

  initPlugin(editor: Editor): void {
    this.editor = editor;
    const { cfg_scroll_parent: scrollParent } = editor;
    if (!scrollParent) return;
    const fixPosition = () => this.fixToolbarPosition();
    const listen = (target: EventTarget, name: string) => {
      target.addEventListener(name, fixPosition);
      this.cleanUps.push(() => target.removeEventListener(name, fixPosition));
    };
    // `scroll` doesn't bubble from an element, so the listener sits on the one that scrolls. When
    // the page itself scrolls, the event is fired at the document.
    listen(scrollParent.tagName === 'BODY' ? document : scrollParent, 'scroll');
    listen(window, 'resize');
    editor.on('ChangeContent', fixPosition);
    editor.on('ChangeContentEditable', (isEditable) => this.toggleVirtualToolbar(isEditable));
  }

  /** Shows or hides the copy, depending on how far the text is scrolled. */
  fixToolbarPosition(): void {
    const { editor } = this;
    const toolbar = editor?.getToolbar()?.getDomNode();
    const scrollParent = editor?.cfg_scroll_parent;
    if (this.isLock() || !editor || !toolbar || !scrollParent) return;

    // Positions are measured from the top of the visible area, which is 0 in the viewport for a
    // scrolling page.
    const areaTop = scrollParent.tagName === 'BODY' ? 0 : scrollParent.getBoundingClientRect().top;
    const toolbarTop = toolbar.getBoundingClientRect().top - areaTop;
    const editorBottom = editor.el.getBoundingClientRect().bottom - areaTop;
    // With an area top of 100, a toolbar at 40 gives -60 and an editor bottom at 500 gives 400, so
    // the copy of a toolbar 40 high is shown. A bottom at 130 gives 30 - 40 = -10, and the copy is
    // hidden, as it would reach past the editor's end.
    if (toolbarTop >= 0 || editorBottom - toolbar.offsetHeight <= 0) {
      this.toolbarManager?.hide();
      return;
    }
    this.toolbarManager ??= this.createToolbar(editor);
    this.toolbarManager.show();
    const node = this.toolbarManager.getDomNode();
    node.style.top = `${areaTop}px`;
    if (editor.cfg_fix_virtual_width) {
      node.style.left = `${domUtils.getPosition(toolbar).left}px`;
      node.style.width = `${domUtils.getWidth(toolbar)}px`;
    }
  }

  toggleVirtualToolbar(isOn: unknown): void {
    // Set before the update, which returns at once while locked. For the same reason, switching
    // off has to hide the copy itself.
    this.setLock(!isOn);
    if (isOn) this.fixToolbarPosition();
    else this.toolbarManager?.hide();
  }

  override dispose(): void {
    this.toolbarManager?.dispose();
    this.toolbarManager = null;
    for (const cleanUp of this.cleanUps) cleanUp();
    this.editor = null;
    super.dispose();
  }

  /** All buttons are registered by the time that someone scrolls. */
  private createToolbar(editor: Editor): ToolbarManager {
    return new ToolbarManager({
      cfg_dom_node: domUtils.append(document.body, virtualToolbarTpl()),
      cfg_remove_on_dispose: 1,
      cfg_get_editor: () => editor,
      cfg_buttons: editor.getButtons(),
      cfg_toolbar: editor.cfg_toolbar ?? '',
      cfg_is_secondary: 1,
    });
  }
}
