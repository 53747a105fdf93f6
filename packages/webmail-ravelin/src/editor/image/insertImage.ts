import { element } from '../../templates/runtime.ts';
import type { Editor } from '../types.ts';

const replaced = new WeakMap<Editor, HTMLImageElement>();

/** Adds the command `insertimage`, which takes a URL. */
export function addInsertImageCommand(editor: Editor): void {
  editor.commands.insertimage = {
    // The insertion makes the undo level. A replacement is no step of its own.
    notNeedUndo: 1,
    execCommand(_name, src: string) {
      const image = replaced.get(this);
      if (!image) return this.execCommand('inserthtml', element('img', { src }));
      image.src = src;
      return undefined;
    },
    queryCommandState() {
      return this.selection.hasSelectedRange() ? -1 : 0;
    },
  };
}

/** What `insert` passes to the command `insertimage` becomes the new source of this picture. */
export function insertInPlaceOf(editor: Editor, image: HTMLImageElement, insert: () => void): void {
  replaced.set(editor, image);
  try {
    insert();
  } finally {
    replaced.delete(editor);
  }
}
