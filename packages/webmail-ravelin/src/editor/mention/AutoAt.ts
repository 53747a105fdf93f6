/*
 * Follows a typed "@" through to a finished mention. The "@" is wrapped in a span, and as long as
 * the caret stays in that span, its text is read as a keyword and handed to the menu's search. A
 * choice by key or in the menu comes back as `SubmitRecipient`, runs the `insertrecipient` command
 * and replaces the span with a link. The span in `wrap` is the shared state: results may show only
 * while it is in the document, and losing it closes the menu.
 */
import { createClass } from '../../class/createClass.ts';
import { Children } from '../../component/Children.ts';
import type { PlacementArgs } from '../../component/showArgs.ts';
import { eventTarget } from '../../events/eventTarget.ts';
import type { RecipientMenuRendering } from '../../menus/RecipientMenu.ts';
import type { ListItem } from '../../templates/menuItems.ts';
import { Timer } from '../../timer/Timer.ts';
import { EDITING_MARK, keepSelection, unwrapMark } from '../core/editingMarks.ts';
import { isText } from '../dom/domHelper.ts';
import type { Editor, EditorPlugin } from '../types.ts';
import { readKeyword } from './keyword.ts';
import { RecipientMenuNav, recipientLayerId, type SearchRecipient } from './RecipientMenuNav.ts';

declare module '../types.ts' {
  interface EditorConfig extends RecipientMenuRendering {
    /** Finds recipients for a typed "@". Without it, the editor suggests none. */
    cfg_search_recipient_func?: SearchRecipient;
  }
}

const watcher = 'mention';
const watcherPeriodMs = 200;
const besideWrap = 2;

/** Suggests recipients for what is typed after an "@", and puts the chosen one into the text. */
export class AutoAt
  extends createClass({ Implements: [eventTarget, Children, Timer] })
  implements EditorPlugin
{
  static override className = 'AutoAt';

  declare private editor: Editor;
  declare private nav: RecipientMenuNav;
  /** The "@" and the keyword. */
  declare private wrap: HTMLElement | null;
  /**
   * The keyword searched last, or null when the next one must be searched in any case.
   */
  declare private lastKeyword: string | null;
  declare private detectionTimer: ReturnType<typeof setTimeout> | undefined;

  initPlugin(editor: Editor): void {
    // Without a search function nothing is registered, so the other fields stay unset and no
    // listener runs.
    const { cfg_search_recipient_func } = editor;
    if (!cfg_search_recipient_func) return;
    this.editor = editor;
    this.wrap = null;
    this.lastKeyword = null;
    this.nav = this.registerChild(
      new RecipientMenuNav({
        cfg_show_args_func: () => this.getMenuPosition(),
        // Asked when results arrive, not when the search starts, because the mention can be gone
        // by then.
        cfg_allow_show_func: () => !editor.objectDisposed && this.hasWrap(),
        cfg_search_recipient_func,
        cfg_recipient_menu_render_handler: editor.cfg_recipient_menu_render_handler,
        cfg_recipient_menu_render_args: editor.cfg_recipient_menu_render_args,
      }),
    );
    this.nav.on('SubmitRecipient', (item) => void editor.execCommand('insertrecipient', item));
    this.nav.on('CreateLocalLayer', ({ layerId, layer }) => {
      if (layerId !== recipientLayerId) return;
      layer.on('AfterShow', () => this.startDetectAtWrap());
      layer.on('BeforeHide', () => {
        // Once the menu has closed, the same keyword has to search again to bring it back.
        this.lastKeyword = null;
      });
    });
    this.on('RunTimer', () => this.watchWrap());

    editor.commands.insertrecipient = {
      execCommand: (_name, item: ListItem) => this.insertRecipient(item),
    };
    editor.on('input', (evt) => {
      // An "@" starts a new mention even inside a running one. Other input, including a deletion,
      // which brings no such data, only updates the current one.
      if ((evt as InputEvent).data?.endsWith('@')) this.listenInputAt();
      else this.recipientHandler();
    });
    editor.on('ChangeNode', () => this.recipientHandler());
    // Before the keys do something to the text.
    const options = { capture: true };
    editor.getDoc().addEventListener('keydown', (evt) => this.handleMenuKey(evt), options);
  }

  override dispose(): void {
    clearTimeout(this.detectionTimer);
    super.dispose();
  }

  private hasWrap(): boolean {
    return !!this.wrap?.isConnected;
  }

  private getMenuPosition(): PlacementArgs {
    // Without the span there is nothing to align to, so the menu goes far outside the visible
    // area.
    if (!this.hasWrap()) return { top: -10000, left: -10000 };
    return {
      alignTarget: this.wrap,
      // Puts the menu just behind the typed text: a span at 100 that is 30 wide gives 132.
      customLeftFunc: ({ targetLeft, targetWidth }) => targetLeft + targetWidth + besideWrap,
    };
  }

  /** Finds a typed "@" before the caret. */
  private listenInputAt(): void {
    // With several "@" in quick succession only the last one is examined, after the current event
    // has been handled.
    clearTimeout(this.detectionTimer);
    this.detectionTimer = setTimeout(() => {
      const { editor } = this;
      if (this.objectDisposed || editor.objectDisposed || editor.getKeyNav().isComposition())
        return;
      const { collapsed, startContainer, startOffset } = editor.selection.getRange();
      if (!collapsed) return;
      // The caret can also sit in an element, between its children. Then the node before it is
      // examined, and `end` becomes the end of that text.
      const text = isText(startContainer)
        ? startContainer
        : startContainer.childNodes[Math.max(0, startOffset - 1)];
      if (!isText(text)) return;
      const end = text === startContainer ? startOffset : text.length;
      if (text.data[end - 1] === '@') this.wrapAt(text, end - 1);
    });
  }

  private wrapAt(text: Text, start: number): void {
    this.removeWrap();
    if (start + 1 < text.length) text.splitText(start + 1);
    const at = text.splitText(start);
    const wrap = text.ownerDocument.createElement('span');
    wrap.setAttribute(EDITING_MARK, 'unwrap');
    keepSelection(at, () => {
      at.before(wrap);
      wrap.append(at);
    });
    // What is typed next goes into it.
    this.editor.selection.getNative()?.collapse(at, 1);
    // Has to be set before the search, since both the permission to show and the position of the
    // menu depend on it.
    this.wrap = wrap;
    this.resolveRecipient('');
  }

  private removeWrap(): void {
    const { wrap } = this;
    // Cleared before the DOM changes and the menu hides, so that handlers running meanwhile find
    // no mention to follow.
    this.wrap = null;
    if (wrap?.isConnected) unwrapMark(wrap);
    this.nav.getMenu()?.hide();
  }

  /** Follows the keyword while the user types. */
  private recipientHandler(): void {
    const { wrap, editor } = this;
    if (!wrap) return;
    const isComposing = editor.getKeyNav().isComposition();
    // A caret that has left the span ends the mention, even if its text would still be a keyword.
    const isInside = wrap.contains(editor.selection.getNative()?.anchorNode ?? null);
    const keyword = isInside ? readKeyword(wrap.textContent, isComposing) : undefined;
    if (keyword !== undefined) this.resolveRecipient(keyword);
    // An input method loses its text when something around it changes.
    else if (!isComposing) this.removeWrap();
  }

  private resolveRecipient(keyword: string): void {
    // `input` and `ChangeNode` can both report the same keyword, which should be searched once.
    if (keyword === this.lastKeyword) return;
    this.lastKeyword = keyword;
    this.nav.searchNavRecipient({ keyword });
  }

  private startDetectAtWrap(): void {
    this.createTimer(watcher, watcherPeriodMs);
  }

  private watchWrap(): void {
    // The span can vanish without a handler here noticing, for example when code replaces the
    // content. This check then closes the menu and stops itself; the next time the menu shows, it
    // starts again.
    const menu = this.nav.getMenu();
    if (menu && this.hasWrap()) return;
    this.clearTimer(watcher);
    menu?.hide();
  }

  /** The focus stays in the text, so the menu gets its keys from there. */
  private handleMenuKey(evt: KeyboardEvent): void {
    const menu = this.nav.getMenu();
    const list = menu?.getRecipientMenuList();
    // During composition Enter and the arrows belong to the input method, and without an open menu
    // they belong to the text.
    if (!menu?.isShown() || !list || !this.hasWrap() || evt.isComposing) return;
    const actions: Record<string, () => void> = {
      ArrowDown: () => list.selectNext(),
      ArrowUp: () => list.selectPrev(),
      Enter: () => this.submitSelected(),
      Tab: () => this.submitSelected(),
      Escape: () => this.removeWrap(),
    };
    const action = actions[evt.key];
    if (!action) return;
    evt.preventDefault();
    // The listener sits on the document in the capture phase, so this also keeps the key from
    // handlers further down.
    evt.stopPropagation();
    action();
  }

  private submitSelected(): void {
    const list = this.nav.getMenu()?.getRecipientMenuList();
    const selected = list?.getSelection();
    const item = typeof selected === 'string' ? list?.getItem(selected) : undefined;
    // Fired on the nav, so that a choice by key takes the same way as one made in the menu.
    if (item) this.nav.fire('SubmitRecipient', item);
  }

  private insertRecipient({ name, email }: ListItem): void {
    const { wrap, editor } = this;
    // The command can be run when no mention is open, and then has no place to insert anything.
    if (!wrap?.isConnected) return;
    const link = editor.getDoc().createElement('a');
    if (email) link.setAttribute('href', `mailto:${email}`);
    link.textContent = `@${name || email}`;
    // The blank gives the caret a text node outside the link, so that further typing does not
    // become part of it.
    const blank = editor.getDoc().createTextNode('\u00a0');
    wrap.replaceWith(link, blank);
    this.wrap = null;
    editor.selection.getNative()?.collapse(blank, 1);
    this.nav.getMenu()?.hide();
  }
}
