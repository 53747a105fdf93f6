import type { ComposeMailValue } from 'corvane-core-sdk';
import type { ComposeEditorHandle } from '#web/service/bodyEditor/index.ts';
import { isTextField, type Written } from '#web/utils/index.ts';

interface PageMemory {
  /** What the mail started with. */
  initialValue?: ComposeMailValue;
  caretOffset?: number;
  /** Whether the user was in the text when it became plain or HTML, or moved to another window. */
  startsInText?: boolean;
  /** Whether the mail leaves once its attachments have uploaded, and takes no more words. */
  isWaitingToSend?: boolean;
  /** Whether the user was pointed to the replied mail's attachments. */
  wasOfferedOriginAttachments?: boolean;
}

const memories = new WeakMap<Written, PageMemory>();

/** What the page of a mail or event leaves to the next one when that moves to another window. */
export function getPageMemory(model: Written): PageMemory {
  const memory = memories.get(model) ?? {};
  memories.set(model, memory);
  return memory;
}

/** Leaves the place of the caret to the window that the mail or event moves to. */
export function leaveCaret(model: Written, editor: ComposeEditorHandle | null): void {
  const { activeElement: field } = document;
  const isInText = isTextField(field) && !(field instanceof HTMLInputElement);
  Object.assign(getPageMemory(model), {
    caretOffset: editor?.getCaretOffset?.(),
    startsInText: isInText || undefined,
  });
}
