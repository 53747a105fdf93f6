import { parseInertHtml } from 'corvane-utils/dom';
import { contentModelToText } from 'roosterjs-content-model-dom';
import type { EditorPlugin } from 'roosterjs-content-model-types';
import { htmlToContentModel } from '../pipeline/editorContent.ts';
import { MAIL_MENTION_CLASS_NAME, resolveMailMention } from './mailMention.ts';

/** The plain text of copied HTML with the names of its mentions, or undefined without any. */
export function getPlainTextWithMentions(html: string): string | undefined {
  if (!html.includes(MAIL_MENTION_CLASS_NAME)) return undefined;
  if (![...parseInertHtml(html).querySelectorAll('input')].some(resolveMailMention))
    return undefined;
  return contentModelToText(htmlToContentModel(html), undefined, {
    onEntitySegment: ({ wrapper }) => resolveMailMention(wrapper)?.value ?? wrapper.textContent,
  });
}

function restoreMentionsInPlainText(event: Event) {
  // The core's own handler runs first and prevents the default once it has written both forms.
  if (!(event instanceof ClipboardEvent) || !event.defaultPrevented) return;
  const text = getPlainTextWithMentions(event.clipboardData?.getData('text/html') ?? '');
  if (text !== undefined) event.clipboardData?.setData('text/plain', text);
}

/** Keeps mentions readable in copied plain text: a button has no text content of its own. */
export function createMailMentionClipboardPlugin(): EditorPlugin {
  let detach: (() => void) | undefined;
  return {
    getName: () => 'MailMentionClipboard',
    initialize(editor) {
      const handler = { beforeDispatch: restoreMentionsInPlainText };
      detach = editor.attachDomEvent({ copy: handler, cut: handler });
    },
    dispose() {
      detach?.();
      detach = undefined;
    },
  };
}
