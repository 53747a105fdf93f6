import { findPastedLine, findWordsBeside, takeJoiningLines } from 'corvane-utils/dom';
import { addBlock, createParagraph, parseFormat } from 'roosterjs-content-model-dom';
import type {
  BeforePasteEvent,
  ContentModelBlockGroup,
  ElementProcessor,
  IEditor,
} from 'roosterjs-content-model-types';

/** Reads a block as words of the line around it. */
const processAsWords: ElementProcessor<HTMLElement> = (group, element, context) => {
  const { blockFormat, segmentFormat } = context;
  const addLine = () => addBlock(group, createParagraph(true, blockFormat));
  context.segmentFormat = { ...segmentFormat };
  parseFormat(element, context.formatParsers.segmentOnBlock, context.segmentFormat, context);
  addLine();
  context.elementProcessors.child(group, element, context);
  addLine();
  context.segmentFormat = segmentFormat;
};

/**
 * Makes what is pasted continue the line with the caret. The first and the last line would bring their
 * elements along, and the core would break the line behind them. A line without other words becomes such a
 * heading. With `endsLine`, whole lines are pasted in front of that line.
 */
export function pasteIntoLine(editor: IEditor, event: BeforePasteEvent, endsLine = false): void {
  const { fragment, domToModelOption } = event;
  const selection = editor.getDOMSelection();
  const beside =
    selection?.type === 'range' ? findWordsBeside(selection.range) : { before: true, behind: true };
  const joining = takeJoiningLines(fragment, beside);
  // The core reads it again behind this event, but declares it as its own.
  if (endsLine || findPastedLine(fragment, 'last')) {
    Object.assign(event, { containsBlockElements: endsLine });
  }
  if (endsLine) return;
  const lines = new Set<Node | undefined>([joining.first, joining.last]);
  const { processorOverride } = domToModelOption;
  const { customized } = editor.getEnvironment().domToModelSettings;
  for (const tag of ['p', 'div', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6'] as const) {
    const process = (processorOverride[tag] ?? customized.processorOverride?.[tag]) as
      | ElementProcessor<HTMLElement>
      | undefined;
    processorOverride[tag] = (group: ContentModelBlockGroup, element: HTMLElement, context) => {
      const usual = process ?? context.defaultElementProcessors[tag];
      const read = lines.has(element) ? processAsWords : usual;
      (read as ElementProcessor<HTMLElement> | undefined)?.(group, element, context);
    };
  }
}
