import type { EditorPlugin, IEditor } from 'roosterjs-content-model-types';
import { findLine } from './nodeTypes.ts';

/** Whether nothing is before a place in its line. */
export function isLineStart(line: Node, node: Node, offset: number): boolean {
  const before = document.createRange();
  before.setStart(line, 0);
  before.setEnd(node, offset);
  return !before.toString() && !before.cloneContents().querySelector('br, img, input');
}

/** Whether a range ends with the break of a line, at the start of the next one. */
export function endsWithBreak({ startContainer, endContainer, endOffset }: Range): boolean {
  const line = findLine(endContainer);
  return (
    line !== null &&
    line !== undefined &&
    !line.contains(startContainer) &&
    isLineStart(line, endContainer, endOffset)
  );
}

/**
 * Three clicks select a line, and two behind its text only the break, up to the start of the next line. What is
 * typed then would join that line, which may be the signature. So the selection ends before the break.
 */
export function createClickedLinePlugin(): EditorPlugin {
  let editor: IEditor | undefined;
  return {
    getName: () => 'CorvaneClickedLine',
    initialize(instance) {
      editor = instance;
    },
    dispose() {
      editor = undefined;
    },
    onPluginEvent(event) {
      if (event.eventType !== 'mouseUp' || event.rawEvent.detail < 2) return;
      const selection = editor?.getDOMSelection();
      if (selection?.type !== 'range' || selection.range.collapsed || selection.isReverted) return;
      if (!endsWithBreak(selection.range)) return;
      editor?.getDocument().getSelection()?.modify('extend', 'backward', 'character');
    },
  };
}
