import { startEditorBrowser } from '../../bench/editor/editorPage.ts';

/** A browser whose pages have the mail editor, and can tell what is written in it. */
export const startWriting = () =>
  startEditorBrowser(`
    import { toEditableHtml } from 'corvane-core-sdk';
    import { createMailParser } from 'corvane-core-sdk/dom';
    import { exposeWriting } from '/tests/writing/writingPage.ts';
    exposeWriting();
    globalThis.makeEditable = (html) => toEditableHtml(html, createMailParser(location.origin));
  `);
