/*
 * Turns the browser's copy, cut and paste events into the editor's own events, which plug-ins can
 * change before they take effect. For a copy or cut, the hooks at the end of the chain put the
 * selection on a new event; the plug-in at the front lets the others work on it through next() and
 * then hands it to copyFragment. A cut deletes only after the data have been written. A paste ends
 * in one inserted fragment or in lines of text. Errors are announced through onAction.
 */
import type { ClipboardEvent } from 'react';
import type { EngineController, Hooks, Plugin } from '../../engine/index.ts';
import {
  Block,
  Document,
  insertFragment,
  insertText,
  moveToEnd,
  normalizeText,
  select,
  splitBlock,
  Text,
} from '../../model/index.ts';
import { isValidCopyOrCut } from '../content/helpers.ts';
import { createActionHandlers } from '../core/actions.ts';
import { isUsedByTouch } from '../mobile/mobileState.ts';
import { copyFragment } from './copyFragment.ts';
import { getEventTransfer } from './eventTransfer.ts';
import { createClipboardDataFromSelection } from './fragments.ts';
import { CustomDataTransfer, createOstrandPasteEvent, OstrandClipboardEvent } from './transfer.ts';

export const ACTION_COPY_FAIL = 'clipboard:copyFail';
export const ACTION_CUT_FAIL = 'clipboard:cutFail';
export const ACTION_PASTE_FAIL = 'clipboard:pasteFail';

const failures = {
  copy: createActionHandlers<{ error: unknown }>(ACTION_COPY_FAIL),
  cut: createActionHandlers<{ error: unknown }>(ACTION_CUT_FAIL),
  paste: createActionHandlers<{ error: unknown; isShortcut: boolean }>(ACTION_PASTE_FAIL),
};

const warnings = {
  copy: 'Copy command is prohibited.',
  cut: 'Cut command is prohibited.',
} as const;

const startCopy =
  (kind: 'copy' | 'cut') =>
  (event: ClipboardEvent, controller: EngineController): null => {
    // What is on the clipboard stays there when there is nothing to copy.
    if (!isValidCopyOrCut(controller)) return null;
    // Without this, the browser would carry out its own copy and ignore the data set on the event.
    event.preventDefault();
    // Stops readers only. In an editor that can be edited, a forbidden copy gets as far as
    // onOstrandCopy or onOstrandCut and is refused there.
    if (controller.readOnly && !controller.canCopy) {
      console.warn(warnings[kind]);
      return null;
    }
    try {
      const type = kind === 'copy' ? 'ostrandCopy' : 'ostrandCut';
      const { nativeEvent } = event;
      const copied = new OstrandClipboardEvent(type, { nativeEvent });
      // The selection is on the event before the plug-ins see it, so they can read, replace or add
      // to it.
      copied.setClipboardData(createClipboardDataFromSelection(controller));
      controller.run(kind === 'copy' ? 'onOstrandCopy' : 'onOstrandCut', copied);
    } catch (error) {
      controller.run('onAction', failures[kind].createAction({ error }));
      throw error;
    }
    return null;
  };

/** From here on, the lines go in all at once. */
const MANY_LINES = 100;

function insertLines(controller: EngineController, lines: readonly string[]): void {
  const { document, selection } = controller.value;
  const block = document.getClosestBlockFromPoint(selection.getStart(document).key);
  // 100 lines still go in one by one; 101 become one fragment, whose blocks take type and data
  // from the block where the selection starts. Without such a block, any number goes in one by
  // one.
  if (block && lines.length > MANY_LINES) {
    // Marks set on the selection itself win over those found in the text around it.
    const marks = selection.marks ?? document.getInsertMarksAtRange(selection);
    const nodes = lines.map((line) =>
      Block.create({
        type: block.type,
        data: block.data,
        nodes: [Text.create({ leaves: [{ text: line, marks }] })],
      }),
    );
    controller.command(insertFragment, Document.create({ nodes }), true);
    return;
  }
  controller.withoutNormalizing(() => {
    for (const [index, line] of lines.entries()) {
      // A split comes before each line but the first: "a", "" and "b" need two splits, and "a"
      // joins the text at the caret.
      if (index > 0) controller.command(splitBlock);
      controller.command(insertText, line);
    }
  });
}

/** The last ones in the chain. What they start, the plug-ins may change or take over. */
export const clipboardHooks = {
  onCopy: startCopy('copy'),
  onCut: startCopy('cut'),

  onPaste(event, controller) {
    // Comes before the check for readers, so that the browser inserts nothing there either.
    event.preventDefault();
    if (controller.readOnly) return null;
    try {
      const pasted = createOstrandPasteEvent(event);
      const { insertMode } = controller;
      if (insertMode && pasted.clipboardData instanceof CustomDataTransfer) {
        pasted.clipboardData.setInsertMode(insertMode);
      }
      controller.run('onOstrandPaste', pasted);
    } catch (error) {
      const action = failures.paste.createAction({ isShortcut: true, error });
      controller.run('onAction', action);
      throw error;
    }
    return null;
  },

  onOstrandPaste(event, controller) {
    // Checked again, because this hook can be run without onPaste.
    if (controller.readOnly) return null;
    const { clipboardData } = event;
    if (!clipboardData) {
      throw new Error('`event` is invalid, please pass clipbaord data with event.');
    }
    const { fragment, text } = getEventTransfer({ clipboardData }, controller);
    // A fragment wins over plain text, as it also carries structure.
    if (fragment) return controller.command(insertFragment, fragment);
    // Splitting an empty text would still give one line, and insertText would run for nothing.
    if (text === '') return null;
    insertLines(controller, normalizeText(text).split('\n'));
    return null;
  },
} satisfies Pick<Hooks, 'onCopy' | 'onCut' | 'onPaste' | 'onOstrandPaste'>;

/** Has to be the first plug-in: it writes what all others have made of a copy. */
export function createHighPriorityCorePlugin(): Plugin {
  const report = (controller: EngineController, kind: 'copy' | 'cut', error: unknown) =>
    controller.run('onAction', failures[kind].createAction({ error }));
  return {
    onOstrandCopy(event, controller, next) {
      if (!controller.canCopy) {
        console.warn(warnings.copy);
        return null;
      }
      // The other plug-ins have to finish first, since copyFragment writes what the event holds at
      // that moment.
      next();
      copyFragment(event, (error) => {
        if (error) report(controller, 'copy', error);
        else if (isUsedByTouch(controller)) controller.command(moveToEnd);
      });
      return null;
    },

    onOstrandCut(event, controller, next) {
      // Kept from before the plug-ins run: the callback compares its document, restores its
      // selection and passes it on after the cut.
      const { value } = controller;
      if (!controller.canCopy) {
        console.warn(warnings.cut);
        return null;
      }
      next();
      copyFragment(event, (error) => {
        // With a picture, or without a native event, the callback comes later, when the editor may
        // be closed or read-only.
        if (controller.isDestroyed || controller.readOnly) return;
        // What was typed since then is not what was cut.
        const isChanged = controller.value.document !== value.document;
        // A caret that has merely moved is no obstacle, as the old selection is restored below. A
        // changed document is, because that selection may now cover other text.
        if (error || isChanged) {
          const reason = error ?? new Error('The text has changed while it was copied.');
          report(controller, 'cut', reason);
          return;
        }
        controller.withCommand(() => {
          controller.command(select, value.selection);
          controller.command('del');
        });
        controller.run('onOstrandAfterCut', value);
      });
      return null;
    },
  };
}
