/*
 * Opens a bubble at a link that is clicked in the editable text and turns what the user does there
 * into `link` and `unlink` commands. At most one bubble is kept: each click closes the old one
 * first, and so do key presses and changes of the content.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import { append, findSelfOrParents } from '../../dom/domUtils.ts';
import { truncateMiddle } from '../../utils/textUtils.ts';
import { InlineQuickLink } from '../toolbar/forms/InlineQuickLink.ts';
import type { Editor } from '../types.ts';
import { completeUrl } from './Link.ts';

/** Shows where a clicked link leads, and offers to change or remove it. */
export class QuickLink extends BaseObject {
  static override className = 'QuickLink';

  private bubble: InlineQuickLink | undefined;

  initPlugin(editor: Editor): void {
    editor.on('click', (evt) => {
      this.close();
      const link = findSelfOrParents(evt.target as Node, 'a[href]', editor.getBody());
      // A link inside a locked part, or in an editor that can't be edited, gets no bubble.
      if (link?.isContentEditable && editor.isContentEditable()) this.open(editor, link);
    });
    editor.on('keydown ChangeContent ChangeContentEditable', () => this.close());
  }

  override dispose(): void {
    this.bubble?.dispose();
    super.dispose();
  }

  private open(editor: Editor, link: HTMLElement): void {
    const container = editor.getEditorContainer();
    const markup = '<div class="e_l_wrap e_l_box_shadow e_qlink_wrap" style="display: none"></div>';
    const bubble = new InlineQuickLink({
      cfg_dom_node: append(container, markup),
      cfg_inline_container: container,
      cfg_component_render_args: {
        href: link.getAttribute('href') ?? '',
        // That of the mail could lead the client's own page away.
        linkTarget: '_blank',
        ellipsisCenter: truncateMiddle,
      },
    });
    const runOnLink = (command: string, ...args: unknown[]) => {
      // The order matters: the bubble goes first, then the saved range comes back, and only then
      // is the whole content of the link selected, so that the command covers all of it and not
      // just the caret.
      this.close();
      editor.restoreBakRange();
      editor.selection.getRange().cloneRange().selectNodeContents(link).select(true);
      editor.execCommand(command, ...args);
    };
    bubble.on('UpdateLink', (typed) => {
      const href = completeUrl(typed);
      if (href) runOnLink('link', { href });
      else runOnLink('unlink');
    });
    bubble.on('Unlink', () => runOnLink('unlink'));
    bubble.on('CloseQuickLink', () => {
      this.close();
      editor.restoreBakRange();
    });
    bubble.show({ alignTarget: link, verticalSpacing: 4 });
    this.bubble = bubble;
  }

  private close(): void {
    const { bubble } = this;
    // Forgotten before it is hidden, so a nested `close` during `hide` finds no bubble and does
    // nothing.
    this.bubble = undefined;
    if (bubble && !bubble.objectDisposed) bubble.hide();
  }
}
