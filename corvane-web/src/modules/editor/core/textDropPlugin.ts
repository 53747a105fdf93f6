import type { EditorPlugin, IEditor } from 'roosterjs-content-model-types';
import { getDropInsertPoint } from '../images/imageOperations.ts';
import { isElement } from './nodeTypes.ts';

const findLine = (node: Node) =>
  (isElement(node) ? node : node.parentElement)?.closest(
    'div, p, li, td, th, h1, h2, h3, h4, h5, h6',
  );

/**
 * Refuses a drop that would lose the dragged text: the browser joins the lines that a selection begins
 * and ends in before it looks for the place in the second one.
 */
export function createTextDropPlugin(): EditorPlugin {
  let detach: (() => void) | undefined;
  let editor: IEditor | undefined;
  let isDragging = false;
  return {
    getName: () => 'CorvaneTextDrop',
    initialize(instance) {
      editor = instance;
      const track = ({ type }: Event) => {
        isDragging = type === 'dragstart';
      };
      detach = instance.attachDomEvent({
        dragstart: { beforeDispatch: track },
        dragend: { beforeDispatch: track },
      });
    },
    dispose() {
      detach?.();
      editor = undefined;
    },
    onPluginEvent(event) {
      if (event.eventType !== 'beforeDrop' || !editor || !isDragging) return;
      const selection = editor.getDOMSelection();
      if (selection?.type !== 'range' || selection.range.collapsed) return;
      const { startContainer, endContainer } = selection.range;
      const point = getDropInsertPoint(editor, event.rawEvent);
      const line = findLine(endContainer);
      if (point && line?.contains(point.node) && !line.contains(startContainer)) {
        event.rawEvent.preventDefault();
      }
    },
  };
}
