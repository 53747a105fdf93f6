import type { Editor } from '../types.ts';

/** A change of the text that no command makes. It is one undo step. */
export function recordChange(editor: Editor, change: () => void): void {
  const addUndo = () => {
    if (editor.hasCommand('addundo')) editor.execCommand('addundo', {});
  };
  addUndo();
  change();
  addUndo();
  editor.fire('ChangeContent', {});
  editor.nodeChanged();
}
