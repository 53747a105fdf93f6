import { contentModelToText, createParagraph, createText } from 'roosterjs-content-model-dom';
import type {
  ContentModelBlockGroup,
  ContentModelDocument,
  EditorPlugin,
} from 'roosterjs-content-model-types';
import { htmlToContentModel } from '../pipeline/editorContent.ts';
import { MAIL_MENTION_CLASS_NAME, resolveMailMention } from './mailMention.ts';

function toPlainText(model: ContentModelDocument): string {
  writeRowsAsLines(model);
  return contentModelToText(model, undefined, {
    onEntitySegment: ({ wrapper }) => resolveMailMention(wrapper)?.value ?? wrapper.textContent,
  });
}

/** The core would write each cell into a line of its own. Spreadsheets expect tabs between them. */
function writeRowsAsLines(group: ContentModelBlockGroup): void {
  group.blocks = group.blocks.flatMap((block) => {
    if (block.blockType === 'BlockGroup') writeRowsAsLines(block);
    if (block.blockType !== 'Table') return [block];
    return block.rows.map(({ cells }) => {
      const texts = cells.map(({ blocks }) => toPlainText({ blockGroupType: 'Document', blocks }));
      const line = createParagraph();
      line.segments.push(createText(texts.join('\t')));
      return line;
    });
  });
}

/** The plain text of copied HTML, or undefined where the core's is right: without mentions and tables. */
export const getPlainTextOfCopy = (html: string): string | undefined =>
  html.includes(MAIL_MENTION_CLASS_NAME) || html.includes('<table')
    ? toPlainText(htmlToContentModel(html))
    : undefined;

function correctPlainText(event: Event) {
  // The core's own handler runs first and prevents the default once it has written both forms.
  if (!(event instanceof ClipboardEvent) || !event.defaultPrevented) return;
  const text = getPlainTextOfCopy(event.clipboardData?.getData('text/html') ?? '');
  if (text !== undefined) event.clipboardData?.setData('text/plain', text);
}

/** Keeps mentions and tables readable in copied plain text: a button has no text content of its own. */
export function createMailMentionClipboardPlugin(): EditorPlugin {
  let detach: (() => void) | undefined;
  return {
    getName: () => 'MailMentionClipboard',
    initialize(editor) {
      const handler = { beforeDispatch: correctPlainText };
      detach = editor.attachDomEvent({ copy: handler, cut: handler });
    },
    dispose() {
      detach?.();
      detach = undefined;
    },
  };
}
