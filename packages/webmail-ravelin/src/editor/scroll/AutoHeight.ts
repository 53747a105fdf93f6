import { BaseObject } from '../../class/BaseObject.ts';
import type { Editor, EditorPlugin } from '../types.ts';

declare module '../types.ts' {
  interface EditorConfig {
    /** The editor grows with its text, and the page around it scrolls. */
    cfg_auto_height?: boolean;
  }
}

/** Makes the frame as high as its text. */
export class AutoHeight extends BaseObject implements EditorPlugin {
  static override className = 'AutoHeight';

  declare private observer: ResizeObserver | undefined;

  preparePlugin(editor: Editor): void {
    editor.autoHeightEnable = !!editor.cfg_auto_height;
  }

  initPlugin(editor: Editor): void {
    if (!editor.autoHeightEnable) return;
    const iframe = editor.getIframe();
    const body = editor.getBody();
    const root = body.ownerDocument.documentElement;
    // As high as the frame, they would never shrink again.
    root.style.height = 'auto';
    root.style.overflowY = 'hidden';
    body.style.minHeight = '0';
    const follow = () => {
      const scrollBarHeight = iframe.clientHeight - root.clientHeight;
      iframe.style.height = `${Math.ceil(body.getBoundingClientRect().height) + scrollBarHeight}px`;
    };
    follow();
    this.observer = new ResizeObserver(follow);
    this.observer.observe(body);
  }

  override dispose(): void {
    this.observer?.disconnect();
    super.dispose();
  }
}
