/*
 * Puts a toolbar above a clicked picture and turns its buttons into editor commands on that
 * picture. `initPlugin` registers the commands and ties the bar to clicks, keys, content changes
 * and scrolling. The state they share is `open`, which holds the one bar shown and its picture.
 * Each click builds a new bar, each key closes it, and changes or scrolling only move it while the
 * picture is still in the document. Turning takes a longer way, since the picture may have to be
 * read first.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import type { PlacementArgs } from '../../component/showArgs.ts';
import * as domUtils from '../../dom/domUtils.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { Editor, EditorPlugin } from '../types.ts';
import { InlineQuickImage } from './InlineQuickImage.ts';
import { addImageCommands } from './imageCommands.ts';
import { quickImageTpl } from './quickImageTpl.ts';

declare module '../types.ts' {
  interface EditorConfig {
    /** Offers to make a picture a link. */
    cfg_link_editable?: boolean;
    cfg_image_rotatable?: boolean;
    /** Resolves to a picture as a data URL, also if it is on a server that lets no page read it. */
    cfg_read_image_func?: (src: string) => Promise<string>;
    /** Returns the element for the bar, for hosts with a bar of their own. */
    cfg_render_ravelin_quick_image_bar?: (values: {
      img: HTMLImageElement;
      originNode: HTMLElement;
      editor: Editor;
    }) => HTMLElement;
  }
}

const toPlacement = (image: HTMLImageElement): PlacementArgs => ({
  alignTarget: image,
  direction: 'NORTH',
  verticalSpacing: 8,
});

/** The bar that appears above a picture when it is clicked. */
export class QuickImage extends BaseObject implements EditorPlugin {
  static override className = 'Image';

  declare private editor: Editor;
  /**
   * Null while no bar is shown. Bar and picture are set and cleared together.
   */
  declare private open: { bar: InlineQuickImage; image: HTMLImageElement } | null;

  initPlugin(editor: Editor): void {
    this.editor = editor;
    this.open = null;
    addImageCommands(editor);
    editor.on('click', ({ target }) => {
      if (domHelper.isTagNode(target as Node, 'img')) {
        const image = target as HTMLImageElement;
        // So the next key changes what is marked, not the text where the caret was.
        this.selectImage(image);
        this.showQuickImage(image);
      } else this.closeBar();
    });
    editor.on('keydown', (event) => {
      // Has to run before `closeBar`, which clears the `open` that it reads.
      this.keepFromTyping(event as KeyboardEvent);
      this.closeBar();
    });
    editor.on('ChangeContent', () => {
      if (!this.open?.image.isConnected) this.closeBar();
      // The picture may have been dragged, or resized at its handles.
      else this.refresh();
    });
    const follow = () => this.refresh();
    // Scroll events of inner elements don't bubble, so only a capturing listener on the document
    // hears them.
    editor.getDoc().addEventListener('scroll', follow, { capture: true, passive: true });
  }

  override dispose(): void {
    // A scroll that comes later finds nothing to do in `refresh`.
    this.open = null;
    super.dispose();
  }

  showQuickImage(image: HTMLImageElement): void {
    const { editor } = this;
    this.closeBar();
    const bar = this.buildBar(image);
    this.open = { bar, image };
    // The picture is bound here, so a command changes this one wherever the selection is by then.
    const run = (command: string, ...args: unknown[]) =>
      editor.execCommand(command, image, ...args);
    const refresh = () => this.refresh();
    bar.on('ResizeImageInput', (size) => void run('imageresize', size).then(refresh));
    bar.on('ZoominImage', () => void run('imagezoom', true).then(refresh));
    // Without the flag the picture shrinks: 100 pixels become 83, which is 100 / 1.2 cut to a
    // whole number.
    bar.on('ZoomoutImage', () => void run('imagezoom').then(refresh));
    bar.on('RestoreImage', () => void run('imagerestore').then(refresh));
    bar.on('RotateLeft', () => void this.rotate(image, -90));
    bar.on('RotateRight', () => void this.rotate(image, 90));
    bar.on('RemoveImage', () => void run('deleteimage').then(() => this.closeBar()));
    bar.on('SelectImage', () => this.selectImage(image));
    bar.on('LinkImage', () => {
      this.selectImage(image);
      editor.fire('ShowLinkMenu');
    });
    bar.show(toPlacement(image));
  }

  private async rotate(image: HTMLImageElement, degrees: number): Promise<void> {
    const { editor } = this;
    // Kept for the comparison after the waiting. If a second click comes before the first turn is
    // done, both start from the same source, and the later one gives up.
    const { src } = image;
    const source = new Image();
    try {
      const isData = src.startsWith('data:');
      // Data is used as it is. Without a reading function the address itself is loaded. A rejected
      // read or a failed `decode` ends in the `catch`.
      source.src = isData ? src : ((await editor.cfg_read_image_func?.(src)) ?? src);
      await source.decode();
      // Meanwhile the user may have removed or turned it.
      if (editor.objectDisposed || !image.isConnected || image.src !== src) return;
      await editor.execCommand('imagerotate', image, degrees, source);
      this.refresh();
    } catch {
      if (!editor.objectDisposed) editor.fire('ShowErrorTips', 'editor.image.rotate.failed');
    }
  }

  private refresh(): void {
    // Commands finish later, when the bar may already be closed.
    if (!this.open || this.open.bar.objectDisposed) return;
    this.open.bar.reposition(toPlacement(this.open.image));
    this.open.bar.refreshSizeValues();
  }

  private selectImage(image: HTMLImageElement): void {
    this.editor.selection.getRange().selectNode(image).select(true);
  }

  /** What is typed after a click on a picture goes in front of it. */
  private keepFromTyping({ key, ctrlKey, metaKey }: KeyboardEvent): void {
    const range = this.editor.selection.getRange();
    const { image } = this.open ?? {};
    // True for the keys that give up the selection, arrows included. Shortcuts and the deleting
    // keys need the picture to stay selected.
    const isEdit = !ctrlKey && !metaKey && !['Delete', 'Backspace', 'Shift', 'Alt'].includes(key);
    if (!image || !isEdit || range.startContainer.childNodes[range.startOffset] !== image) return;
    // Collapsed to its start, the range no longer holds the picture, so a typed letter doesn't
    // replace it.
    range.collapse(true).select();
  }

  private closeBar(): void {
    if (this.open) this.editor.removeChild(this.open.bar.componentId);
    this.open = null;
  }

  private buildBar(image: HTMLImageElement): InlineQuickImage {
    const { editor } = this;
    const container = editor.getEditorContainer();
    // Also appended if the host renders its own element, which then receives this one as
    // `originNode`.
    const originNode = domUtils.append(
      container,
      quickImageTpl({
        linkEditable: editor.cfg_link_editable,
        imageRotatable: editor.cfg_image_rotatable,
      }),
    );
    const render = editor.cfg_render_ravelin_quick_image_bar;
    return editor.registerChild(
      new InlineQuickImage({
        cfg_dom_node: render ? render({ img: image, originNode, editor }) : originNode,
        cfg_inline_container: container,
        cfg_get_image_func: () => image,
      }),
    );
  }
}
