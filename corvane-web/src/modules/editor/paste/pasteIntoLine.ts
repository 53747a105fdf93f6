import { isBlockElement, parseFormat } from 'roosterjs-content-model-dom';
import type {
  BeforePasteEvent,
  DOMSelection,
  ElementProcessor,
} from 'roosterjs-content-model-types';
import { findLine } from '../core/nodeTypes.ts';

const lineSelector = 'p, div, h1, h2, h3, h4, h5, h6';

/** Whether all that is pasted is a part of one line, or one line. */
function isOneLine(fragment: DocumentFragment): boolean {
  if (fragment.querySelector('br, hr')) return false;
  const [line, ...others] = [...fragment.querySelectorAll<HTMLElement>('*')].filter(isBlockElement);
  if (!line) return true;
  return (
    others.length === 0 &&
    line.matches(lineSelector) &&
    line.textContent.trim() === fragment.textContent?.trim() &&
    line.querySelectorAll('img').length === fragment.querySelectorAll('img').length
  );
}

function isInEmptyLine(selection: DOMSelection | null): boolean {
  if (selection?.type !== 'range' || !selection.range.collapsed) return false;
  const line = findLine(selection.range.startContainer);
  return !line?.querySelector('img, input') && !/[^\u200b\s]/.test(line?.textContent ?? '');
}

/** Reads a block as words of the line around it. */
const processAsWords: ElementProcessor<HTMLElement> = (group, element, context) => {
  const { segmentFormat } = context;
  context.segmentFormat = { ...segmentFormat };
  parseFormat(element, context.formatParsers.segmentOnBlock, context.segmentFormat, context);
  context.elementProcessors.child(group, element, context);
  context.segmentFormat = segmentFormat;
};

/**
 * Makes a single line continue the one with the caret. Words copied from a paragraph or heading bring its
 * element along, and the core would break the line behind them. An empty line becomes such a heading.
 */
export function pasteIntoLine(event: BeforePasteEvent, selection: DOMSelection | null): void {
  if (!isOneLine(event.fragment)) return;
  // The core reads it again behind this event, but declares it as its own.
  Object.assign(event, { containsBlockElements: false });
  if (isInEmptyLine(selection)) return;
  const { processorOverride } = event.domToModelOption;
  for (const tag of ['p', 'div', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6'] as const) {
    processorOverride[tag] = processAsWords;
  }
}
