import { visitParagraphs } from 'editor-content';
import { formatInsertPointWithContentModel } from 'roosterjs-content-model-api';
import {
  ChangeSource,
  cloneModel,
  createContentModelDocument,
  createParagraph,
  deleteSelection,
  getSelectedSegmentsAndParagraphs,
  mergeModel,
  mutateBlock,
  setSelection,
  trimModelForSelection,
} from 'roosterjs-content-model-dom';
import type {
  DOMInsertPoint,
  DOMSelection,
  EditorPlugin,
  IEditor,
  ReadonlyContentModelSegment,
} from 'roosterjs-content-model-types';
import { removeSegment } from '../images/editImages.ts';
import { getDropInsertPoint } from '../images/imageOperations.ts';
import { findInsertRoot } from './innerLists.ts';
import { findLine } from './nodeTypes.ts';

/** Moves or copies words of one line into another line, as one edit. */
function dropWords(editor: IEditor, point: DOMInsertPoint, keepOriginal: boolean): void {
  formatInsertPointWithContentModel(
    editor,
    point,
    (model, _context, insertPoint) => {
      const selected = getSelectedSegmentsAndParagraphs(model, false, true).filter(
        ([{ segmentType }]) => segmentType !== 'SelectionMarker',
      );
      const source = selected[0]?.[1];
      if (!insertPoint || !source || selected.some(([, line]) => line !== source)) return;
      const line = createParagraph();
      line.segments = selected.map(([segment]) => segment) as typeof line.segments;
      const [copy] = cloneModel({ ...createContentModelDocument(), blocks: [line] }).blocks;
      if (copy?.blockType !== 'Paragraph') return;

      const { segments } = mutateBlock(insertPoint.paragraph);
      segments.splice(segments.indexOf(insertPoint.marker), 0, ...copy.segments);
      if (!keepOriginal) {
        const original = mutateBlock(source);
        for (const segment of line.segments) {
          removeSegment(original, original.segments.indexOf(segment));
        }
      }
      const [first] = copy.segments;
      if (first) setSelection(model, first, copy.segments.at(-1));
    },
    { apiName: 'dropText', changeSource: ChangeSource.Drop },
  );
}

/** Moves or copies several lines, as one edit that gives the same as cutting and pasting them. */
function dropLines(
  editor: IEditor,
  selection: DOMSelection,
  point: DOMInsertPoint,
  keepOriginal: boolean,
): void {
  const lines = editor.getContentModelCopy('disconnected');
  trimModelForSelection(lines, selection);
  formatInsertPointWithContentModel(
    editor,
    point,
    (model, context, insertPoint) => {
      if (!insertPoint) return;
      const { marker } = insertPoint;
      if (!keepOriginal) deleteSelection(model, [], context);
      marker.isSelected = true;
      setSelection(model, marker);
      const segments: ReadonlyContentModelSegment[] = [];
      visitParagraphs(lines, (line) => segments.push(...line.segments));
      mergeModel(findInsertRoot(model), lines, context);
      const [first] = segments;
      if (first) setSelection(model, first, segments.at(-1));
    },
    { apiName: 'dropText', changeSource: ChangeSource.Drop },
  );
}

/** Drops text where the pointer is. The browser would break a line of a quote or list, or lose the text. */
export function createTextDropPlugin(): EditorPlugin {
  let detach: (() => void) | undefined;
  let editor: IEditor | undefined;
  let isDragging = false;
  return {
    getName: () => 'CorvaneTextDrop',
    initialize(instance) {
      editor = instance;
      const stop = () => {
        isDragging = false;
      };
      detach = instance.attachDomEvent({
        dragstart: {
          beforeDispatch({ target }) {
            isDragging = true;
            // The drop replaces the dragged line, so that the editor doesn't see the end of the drag.
            target?.addEventListener('dragend', stop, { once: true });
          },
        },
      });
    },
    dispose() {
      detach?.();
      editor = undefined;
    },
    onPluginEvent(event) {
      if (event.eventType !== 'beforeDrop' || !editor) return;
      if (!isDragging) {
        // With the focus, the core would return to the selected text, which the drop would replace.
        const place = getDropInsertPoint(editor, event.rawEvent);
        if (!place) return;
        const range = editor.getDocument().createRange();
        range.setStart(place.node, place.offset);
        editor.setDOMSelection({ type: 'range', range, isReverted: false });
        return;
      }
      const selection = editor.getDOMSelection();
      if (selection?.type !== 'range' || selection.range.collapsed) return;
      const { startContainer, endContainer } = selection.range;
      const { rawEvent } = event;
      const point = getDropInsertPoint(editor, rawEvent);
      if (!point) return;
      rawEvent.preventDefault();
      if (selection.range.isPointInRange(point.node, point.offset)) return;
      // Between two lines, nothing may be selected but the break.
      const content = selection.range.cloneContents();
      if (!content.textContent && !content.querySelector('img, input, hr, td')) return;
      const keepOriginal = rawEvent.ctrlKey || rawEvent.altKey;
      if (findLine(endContainer)?.contains(startContainer)) dropWords(editor, point, keepOriginal);
      else dropLines(editor, selection, point, keepOriginal);
    },
  };
}
