import { visitParagraphs } from 'editor-content';
import { formatInsertPointWithContentModel } from 'roosterjs-content-model-api';
import { getContentForCopy } from 'roosterjs-content-model-core';
import {
  ChangeSource,
  cloneModel,
  createContentModelDocument,
  createParagraph,
  deleteSelection,
  getSelectedSegmentsAndParagraphs,
  mergeModel,
  mutateBlock,
  mutateSegment,
  setSelection,
  trimModelForSelection,
} from 'roosterjs-content-model-dom';
import type {
  DOMInsertPoint,
  DOMSelection,
  EditorPlugin,
  IEditor,
  InsertPoint,
  RangeSelection,
  ShallowMutableContentModelSegment,
} from 'roosterjs-content-model-types';
import { removeSegment } from '../images/editImages.ts';
import { getDropInsertPoint } from '../images/imageOperations.ts';
import { findInsertRoot } from './innerLists.ts';
import { isLineEdge, isShown, spaceAtEnd, spaceAtStart } from './keepSpaces.ts';
import { findLine, lineSelector } from './nodeTypes.ts';
import { pasteDropped } from './pasteDropped.ts';

/**
 * Keeps the spaces around dropped text where ordinary ones don't show: at the start and end of a line, and
 * beside another one.
 */
function keepOuterSpaces(
  dropped: readonly ShallowMutableContentModelSegment[],
  { paragraph, marker }: InsertPoint,
): void {
  const { segments } = paragraph;
  const place = segments.indexOf(marker);
  const previous = segments.slice(0, place).findLast(isShown);
  const next = segments.slice(place + 1).find(isShown);
  const [first, last] = [dropped[0], dropped.at(-1)];
  const endsWithSpace = previous?.segmentType === 'Text' && spaceAtEnd.test(previous.text);
  if (first?.segmentType === 'Text' && (isLineEdge(previous) || endsWithSpace)) {
    first.text = first.text.replace(spaceAtStart, '\u00a0');
  }
  if (last?.segmentType !== 'Text') return;
  if (isLineEdge(next)) last.text = last.text.replace(spaceAtEnd, '\u00a0');
  else if (next?.segmentType === 'Text' && /\s$/.test(last.text)) {
    mutateSegment(paragraph, next, (text) => {
      text.text = text.text.replace(spaceAtStart, '\u00a0');
    });
  }
}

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
      keepOuterSpaces(copy.segments, insertPoint);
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
      const segments: ShallowMutableContentModelSegment[] = [];
      visitParagraphs(lines, (line) => segments.push(...mutateBlock(line).segments));
      keepOuterSpaces(segments, insertPoint);
      if (!keepOriginal) deleteSelection(model, [], context);
      marker.isSelected = true;
      setSelection(model, marker);
      mergeModel(findInsertRoot(model), lines, context);
      // A horizontal line alone has no text to select.
      setSelection(model, segments[0] ?? marker, segments.at(-1));
    },
    { apiName: 'dropText', changeSource: ChangeSource.Drop },
  );
}

/** Of selected cells, the core drags the one under the pointer, and has selected its text on the page only. */
function readDragged(editor: IEditor): RangeSelection | undefined {
  const selection = editor.getDOMSelection();
  const range = editor.getDOMHelper().getSelectionRange();
  if (selection?.type === 'table' && range) {
    editor.setDOMSelection({ type: 'range', range, isReverted: false });
    return readDragged(editor);
  }
  return selection?.type === 'range' && !selection.range.collapsed ? selection : undefined;
}

/** Other programs get what a copy has. The browser would add the colors of the theme. */
function writeDragged(editor: IEditor, { dataTransfer, target }: DragEvent): void {
  const selection = editor.getDocument().getSelection();
  if (!(target instanceof Node) || !selection?.containsNode(target, true)) return;
  if (selection.isCollapsed) return;
  const content = getContentForCopy(editor, false, new ClipboardEvent('copy'));
  if (!content) return;
  dataTransfer?.setData('text/html', content.htmlContent.innerHTML);
  dataTransfer?.setData('text/plain', content.textContent);
}

/** Drops text where the pointer is. The browser would break a line of a quote or list, or lose the text. */
export function createTextDropPlugin(): EditorPlugin {
  let detach: (() => void) | undefined;
  let editor: IEditor | undefined;
  let isDragging = false;
  let isPressed = false;
  return {
    getName: () => 'CorvaneTextDrop',
    initialize(instance) {
      editor = instance;
      const stop = () => {
        isDragging = false;
      };
      detach = instance.attachDomEvent({
        dragstart: {
          beforeDispatch(event) {
            const { target } = event;
            isDragging = true;
            if (event instanceof DragEvent) writeDragged(instance, event);
            // The drop replaces the dragged line, so that the editor doesn't see the end of the drag.
            target?.addEventListener('dragend', stop, { once: true });
          },
        },
        mousemove: {
          capture: true,
          beforeDispatch(event) {
            // A press anywhere else has left the selection by now.
            isPressed &&=
              event instanceof MouseEvent &&
              event.buttons === 1 &&
              instance.getDocument().getSelection()?.isCollapsed === false;
            // From a cell, the core would select others, and the browser not drag any more.
            if (isPressed) event.stopPropagation();
          },
        },
      });
    },
    dispose() {
      detach?.();
      editor = undefined;
    },
    onPluginEvent(event) {
      if (event.eventType === 'mouseDown') {
        const { button, detail, shiftKey } = event.rawEvent;
        const isSimple = button === 0 && detail === 1 && !shiftKey;
        isPressed = isSimple && editor?.getDOMSelection()?.type === 'range';
      }
      if (event.eventType !== 'beforeDrop' || !editor) return;
      if (!isDragging) {
        const place = getDropInsertPoint(editor, event.rawEvent);
        if (!place) return;
        const range = editor.getDocument().createRange();
        range.setStart(place.node, place.offset);
        pasteDropped(event.rawEvent, () => {
          // First the focus: an editor that loses it after the selection has no caret to return to.
          editor?.focus();
          editor?.setDOMSelection({ type: 'range', range, isReverted: false });
        });
        return;
      }
      const selection = readDragged(editor);
      if (!selection) return;
      const { startContainer, endContainer } = selection.range;
      const { rawEvent } = event;
      const point = getDropInsertPoint(editor, rawEvent);
      if (!point) return;
      rawEvent.preventDefault();
      if (selection.range.isPointInRange(point.node, point.offset)) return;
      // Between two lines, nothing may be selected but the break.
      const content = selection.range.cloneContents();
      if (!content.textContent && !content.querySelector('img, input, hr')) return;
      const keepOriginal = rawEvent.ctrlKey || rawEvent.altKey;
      const isInLine =
        findLine(endContainer)?.contains(startContainer) && !content.querySelector(lineSelector);
      if (isInLine) dropWords(editor, point, keepOriginal);
      else dropLines(editor, selection, point, keepOriginal);
    },
  };
}
