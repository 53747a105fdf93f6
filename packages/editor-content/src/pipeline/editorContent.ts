import {
  editorProfile,
  type SanitizerProfile,
  sanitizeHtmlToDocument,
} from 'corvane-html-sanitizer';
import { createModelFromHtml } from 'roosterjs-content-model-core';
import {
  contentModelToDom,
  createEmptyModel,
  createModelToDomContext,
  mergeModel,
  setParagraphNotImplicit,
} from 'roosterjs-content-model-dom';
import type {
  ContentModelDocument,
  ContentModelSegmentFormat,
  IEditor,
} from 'roosterjs-content-model-types';
import { MAIL_MENTION_CLASS_NAME } from '../mentions/mailMention.ts';
import { preprocessHtmlDocumentForRooster } from '../sanitize/index.ts';
import { createDomToModelOptions, createModelToDomOptions } from './conversionOptions.ts';
import { processReceivedText } from './receivedText.ts';

/** The editors whose conversions keep flex rows, floats and block links. */
export const mailLayoutEditors = new WeakSet<IEditor>();

const importProfile: SanitizerProfile = {
  ...editorProfile,
  styleElements: true,
};

export function htmlToContentModel(
  html: string | undefined,
  defaultSegmentFormat?: ContentModelSegmentFormat,
  preservedBlockClassNames?: readonly string[],
  preserveMailLayout = false,
): ContentModelDocument {
  const doc = sanitizeHtmlToDocument(html ?? '', importProfile);
  preprocessHtmlDocumentForRooster(doc);
  // The core takes any non-editable element before our processors see it.
  for (const mention of doc.querySelectorAll(`[class*="${MAIL_MENTION_CLASS_NAME}"]`)) {
    mention.removeAttribute('contenteditable');
  }
  const options = createDomToModelOptions(preservedBlockClassNames, preserveMailLayout);
  const model = createModelFromHtml(
    doc.documentElement.outerHTML,
    {
      ...options,
      processorOverride: { ...options.processorOverride, '#text': processReceivedText },
      // Hidden preview texts and the like belong to the mail, too.
      processNonVisibleElements: true,
    },
    undefined,
    defaultSegmentFormat,
  );
  return model.blocks.length > 0 ? model : createEmptyModel(defaultSegmentFormat);
}

/** Replaces the whole body in one undoable step. */
export function setEditorContent(
  editor: IEditor,
  html: string,
  defaultSegmentFormat?: ContentModelSegmentFormat,
  preservedBlockClassNames?: readonly string[],
): void {
  const layout = mailLayoutEditors.has(editor);
  const next = htmlToContentModel(html, defaultSegmentFormat, preservedBlockClassNames, layout);
  editor.formatContentModel((model) => {
    model.blocks = next.blocks;
    return true;
  });
}

/** Puts the caret at the start of the body unless the editor has a selection. */
export function ensureEditorSelection(editor: IEditor, root: HTMLElement): void {
  if (editor.getDOMSelection()) return;
  const range = root.ownerDocument.createRange();
  range.selectNodeContents(root);
  range.collapse(true);
  editor.setDOMSelection({ type: 'range', range, isReverted: false });
}

export function insertHtmlAtCursor(
  editor: IEditor,
  root: HTMLElement,
  html: string,
  defaultSegmentFormat?: ContentModelSegmentFormat,
  preservedBlockClassNames?: readonly string[],
): void {
  ensureEditorSelection(editor, root);
  // The core learns later of a selection that has just changed, and would replace what was selected before.
  editor.triggerEvent('selectionChanged', { newSelection: editor.getDOMSelection() });
  const layout = mailLayoutEditors.has(editor);
  const inserted = htmlToContentModel(html, defaultSegmentFormat, preservedBlockClassNames, layout);
  editor.formatContentModel(
    (model, context) => {
      const place = mergeModel(model, inserted, context);
      // Behind pictures that haven't loaded, the browser finds the caret only within an element of the line.
      if (place) setParagraphNotImplicit(place.paragraph);
      return true;
    },
    { apiName: 'insertHtml' },
  );
}

/** The body as HTML, without anything that only the live editor needs. */
export function exportEditorHtml(editor: IEditor, preservedBlockClassNames?: readonly string[]) {
  // In an inert document the images of the copy are not requested again.
  const doc = editor.getDocument().implementation.createHTMLDocument();
  const context = createModelToDomContext(
    undefined,
    editor.getEnvironment().modelToDomSettings.builtIn,
    createModelToDomOptions(preservedBlockClassNames, mailLayoutEditors.has(editor)),
  );
  contentModelToDom(doc, doc.body, editor.getContentModelCopy('clean'), context);
  editor.triggerEvent('extractContentWithDom', { clonedRoot: doc.body }, true);
  return doc.body.innerHTML;
}
