/*
 * Builds a live editor from marked text and can write its state back in the same notation, so a
 * test can give and compare text and selection as one string. The marks are taken out of the DOM
 * before the selection is set, and the undo history is then restarted from the unmarked text.
 */
import { onTestFinished } from 'vitest';
import { RavelinEditor, type RavelinEditorConfig } from '../core/RavelinEditor.ts';
import { allPlugins } from '../plugins.ts';

/**
 * An editor with this text and the focus. `^` and `|` in the text are the start and the end of the
 * selection, and `|` alone is the caret.
 */
export function createTestEditor(html: string, config: Partial<RavelinEditorConfig> = {}) {
  const element = document.createElement('div');
  document.body.append(element);
  const editor = new RavelinEditor({
    cfg_dom_node: element,
    cfg_plugins: allPlugins,
    cfg_remove_on_dispose: 1,
    ...config,
  });
  onTestFinished(() => {
    if (!editor.objectDisposed) editor.dispose();
  });
  editor.setContent(html);
  // The start mark has to go first. In "a^b|c" its removal moves the end mark from offset 3 to 2,
  // which is the offset that holds afterwards.
  const start = takeMark(editor.getBody(), '^');
  const end = takeMark(editor.getBody(), '|') ?? start;
  editor.getBody().focus();
  if (end) {
    const range = editor.selection.createRange().setEnd(...end);
    range.setStart(...(start ?? end)).select(true);
  }
  if (editor.hasCommand('clearundo')) {
    // Otherwise the marks would come back.
    editor.execCommand('clearundo');
    editor.execCommand('addundo', {});
  }

  return {
    editor,
    /** The text with `^` and `|`, as above. */
    getMarked(): string {
      const { startContainer, startOffset, endContainer, endOffset, collapsed } =
        editor.selection.getRange();
      // Inserting at the end first keeps the start's offset valid when both lie in the same text
      // node. The marks are in the document only while the content is read.
      const marks = [insertMark(endContainer, endOffset, '|')];
      if (!collapsed) marks.push(insertMark(startContainer, startOffset, '^'));
      const marked = editor.getContent();
      for (const mark of marks) mark.remove();
      return marked;
    },
  };
}

function takeMark(body: HTMLElement, mark: string): [Text, number] | undefined {
  const walker = body.ownerDocument.createTreeWalker(body, NodeFilter.SHOW_TEXT);
  for (let node = walker.nextNode() as Text | null; node; node = walker.nextNode() as Text | null) {
    const offset = node.data.indexOf(mark);
    if (offset < 0) continue;
    node.deleteData(offset, 1);
    return [node, offset];
  }
  return undefined;
}

function insertMark(container: Node, offset: number, mark: string): Text {
  const text = document.createTextNode(mark);
  const range = (container.ownerDocument ?? document).createRange();
  range.setStart(container, offset);
  range.insertNode(text);
  return text;
}
