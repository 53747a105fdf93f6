import { BaseObject } from '../../class/BaseObject.ts';
import { isBody } from '../dom/domHelper.ts';
import type { Editor, EditorPlugin } from '../types.ts';

declare module '../types.ts' {
  interface EditorConfig {
    /** What scrolls an editor that grows with its text. */
    cfg_scroll_parent?: HTMLElement | null;
  }
  interface EditorExtensions {
    /** The editor grows with its text. Set before the plug-ins are initialised. */
    autoHeightEnable?: boolean;
    saveScrollTop?(): void;
    /** Goes back to the saved position, once. */
    restoreScrollTop?(): void;
  }
}

/** Keeps the scroll position over a change that would move it. */
export class KeepScrollTop extends BaseObject implements EditorPlugin {
  static override className = 'KeepScrollTop';

  initPlugin(editor: Editor): void {
    const getScroller = editor.autoHeightEnable
      ? () => findScroller(editor.cfg_scroll_parent)
      : () => editor.getDoc().scrollingElement;
    let savedTop: number | undefined;

    editor.saveScrollTop = () => {
      savedTop = getScroller()?.scrollTop;
    };
    editor.restoreScrollTop = () => {
      const scroller = getScroller();
      if (!scroller || savedTop === undefined) return;
      scroller.scrollTop = savedTop;
      savedTop = undefined;
    };
  }
}

/** The page itself scrolls by its root element, even when its body is named. */
function findScroller(parent: HTMLElement | null | undefined): Element | null | undefined {
  return parent && isBody(parent) ? parent.ownerDocument.scrollingElement : parent;
}
