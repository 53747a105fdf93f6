/*
 * Lays a frame over the picture that was clicked in the editor and turns a drag of its handles
 * into one size command. The clicked picture is the shared state: clicks set it, keys clear it,
 * and aligning the frame reads it, with null meaning that no frame shows. During a drag only the
 * frame changes. The picture gets its new size through the imageresize command when the drag ends,
 * and the frame is then aligned again.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import * as domUtils from '../../dom/domUtils.ts';
import { imageResizeTpl } from '../../templates/editorChrome.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { Editor, EditorPlugin } from '../types.ts';
import type { ImageSize } from './imageCommands.ts';

interface Direction {
  x: -1 | 0 | 1;
  y: -1 | 0 | 1;
}

/** Where the picture grows when the handle is dragged to the right and down. */
const handles: Record<string, Direction> = {
  e: { x: 1, y: 0 },
  w: { x: -1, y: 0 },
  s: { x: 0, y: 1 },
  n: { x: 0, y: -1 },
  es: { x: 1, y: 1 },
};

/** A frame around the picture that was clicked, whose handles change the size. */
export class ImageResize extends BaseObject implements EditorPlugin {
  static override className = 'ImageResize';

  declare private editor: Editor;
  declare private area: HTMLElement;
  declare private box: HTMLElement;
  declare private image: HTMLImageElement | null;

  initPlugin(editor: Editor): void {
    this.editor = editor;
    this.image = null;
    // Nothing of the frame shows beside the text when the picture is scrolled out of view.
    this.area = domUtils.append(
      editor.getEditorContainer(),
      '<div class="e_img_resize_area"></div>',
    );
    this.box = domUtils.append(this.area, imageResizeTpl());
    for (const [name, direction] of Object.entries(handles)) {
      const handle = domUtils.find(this.box, `.e_img_resize_${name}`);
      domUtils.bind(handle, 'pointerdown', (event) => this.startResize(event, direction));
    }
    editor.on('click', ({ target }) => {
      this.image = domHelper.isTagNode(target as Node, 'img') ? (target as HTMLImageElement) : null;
      this.align();
    });
    editor.on('keydown', () => {
      this.image = null;
      this.align();
    });
    editor.on('ChangeContent', () => this.align());
    const options = { capture: true, passive: true };
    // Scroll events of elements inside the document don't bubble, so only a capturing listener
    // here hears them too.
    editor.getDoc().addEventListener('scroll', () => this.align(), options);
  }

  override dispose(): void {
    this.area?.remove();
    super.dispose();
  }

  /**
   * Fits the frame to the picture as it is laid out now. A picture that has left the document is
   * forgotten, so the frame can't come back for it.
   */
  private align(): void {
    if (!this.image?.isConnected) {
      this.image = null;
      domUtils.hide(this.box);
      return;
    }
    domUtils.show(this.box);
    const { width, height } = this.image.getBoundingClientRect();
    const position = domUtils.getPosition(this.image, this.area);
    domUtils.setStyles(this.box, { ...position, width, height });
  }

  private startResize(start: PointerEvent, { x, y }: Direction): void {
    const { image } = this;
    const handle = start.currentTarget as HTMLElement;
    if (!image || start.button !== 0) return;
    start.preventDefault();
    // The pointer stays with the handle, also above the frame with the text.
    handle.setPointerCapture(start.pointerId);
    const before = image.getBoundingClientRect();
    let size: ImageSize | undefined;
    const resize = ({ clientX, clientY }: PointerEvent) => {
      // Measured from the start of the drag, so moves don't add up errors. For the left handle x
      // is -1: a pointer 30 to the left gives -1 * -30, and a width of 200 becomes 230. On the
      // corner the width decides: 200 by 100 dragged to a width of 300 gets a height of 300 * 100
      // / 200 = 150.
      const width = Math.max(1, before.width + x * (clientX - start.clientX));
      const height = Math.max(1, before.height + y * (clientY - start.clientY));
      // The corner keeps the proportions.
      size = { width, height: x && y ? (width * before.height) / before.width : height };
      domUtils.setStyles(this.box, { ...size });
    };
    const stop = () => {
      handle.removeEventListener('pointermove', resize);
      // A press without a move leaves the size undefined and runs no command.
      if (size && image.isConnected) this.editor.execCommand('imageresize', image, size);
      this.align();
    };
    handle.addEventListener('pointermove', resize);
    // The capture is lost on release and also when the browser cancels the pointer, so either way
    // the move listener goes.
    handle.addEventListener('lostpointercapture', stop, { once: true });
  }
}
