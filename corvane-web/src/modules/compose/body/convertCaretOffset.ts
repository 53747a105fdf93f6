import { htmlToPlain } from 'corvane-core-sdk';
import { htmlParser } from 'corvane-core-sdk/dom';
import { findCaret } from '#web/modules/editor/index.ts';
import type { ComposeEditorHandle } from '#web/service/bodyEditor/index.ts';

/** Returns where the caret belongs once the text in the editor has become plain, or HTML again. */
export function convertCaretOffset(editor: ComposeEditorHandle | null): number | undefined {
  const offset = editor?.getCaretOffset?.();
  if (offset === undefined) return undefined;
  const root = editor?.getRoot?.();
  if (!root) return offset;
  const textBefore = findCaret(root, offset);
  if (!textBefore) return undefined;
  textBefore.setStart(root, 0);
  const html = document.createElement('div');
  html.append(textBefore.cloneContents());
  // The end of an element would be the end of a line.
  const open = html.innerHTML.replace(/(?:<\/[^<>]+>)+$/, '').replaceAll('\u200b', '');
  return htmlToPlain(open, htmlParser).length;
}
