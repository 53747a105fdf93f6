import type { ComposeMailValue } from 'corvane-core-sdk';
import type { Composer } from '../tabs/composeWindows.ts';

interface PageMemory {
  /** What the mail started with. */
  initialValue?: ComposeMailValue;
  caretOffset?: number;
  /** Whether the user was in the text when it became plain, or HTML again. */
  startsInText?: boolean;
  /** Whether the user was pointed to the replied mail's attachments. */
  wasOfferedOriginAttachments?: boolean;
}

const memories = new WeakMap<Composer, PageMemory>();

/** What a compose page leaves to the next one when its composer moves to another window. */
export function getPageMemory(composer: Composer): PageMemory {
  const memory = memories.get(composer) ?? {};
  memories.set(composer, memory);
  return memory;
}
