/*
 * Handles copy, cut and paste of HTML in an editor that has a serializer. Copy and cut share one
 * handler, which fills the event's clipboardData and then passes on. Paste takes over only when
 * there is HTML but no fragment, and leaves all else to the next handler.
 */
import type { Plugin } from '../../engine/index.ts';
import { insertFragment } from '../../model/index.ts';
import { convertWordLists } from './convertWordLists.ts';
import { getEventTransfer } from './eventTransfer.ts';
import { generateDataFromFragment, getSelectedFragment } from './fragments.ts';

/**
 * Copies as HTML, too, and keeps the structure of HTML that is pasted, for editors with a
 * `serializer`.
 */
export function createHtmlClipboardPlugin(): Plugin {
  const write: NonNullable<Plugin['onOstrandCopy']> = (event, controller, next) => {
    const { clipboardData } = event;
    if (!controller.serializer || !clipboardData) return next();
    const fragment = getSelectedFragment(controller);
    const { items } = generateDataFromFragment(controller, fragment, { scene: 'copy' });
    for (const [type, data] of items) clipboardData.setData(type, data);
    return next();
  };
  return {
    key: 'htmlClipboard',
    onOstrandCopy: write,
    onOstrandCut: write,
    onOstrandPaste(event, controller, next) {
      const { clipboardData } = event;
      const { serializer, readOnly } = controller;
      if (!serializer || !clipboardData || readOnly) return next();
      const { fragment, html } = getEventTransfer({ clipboardData }, controller);
      // A fragment is the editor's own form of the content, so the HTML beside it isn't parsed.
      if (fragment || html === '') return next();
      const { document } = serializer.htmlToValue(convertWordLists(html));
      // HTML that yields no text, such as a lone empty paragraph, inserts nothing here and goes on
      // to next().
      const hasText = document.findDescendant((node) => node.isText && node.text !== '');
      return hasText ? controller.command(insertFragment, document, true) : next();
    },
  };
}
