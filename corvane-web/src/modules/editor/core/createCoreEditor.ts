import {
  createDomToModelOptions,
  createListTabStylePlugin,
  createMailMentionClipboardPlugin,
  createModelToDomOptions,
  createTableScrollPlugin,
  htmlToContentModel,
  mailLayoutEditors,
} from 'editor-content';
import { Editor } from 'roosterjs-content-model-core';
import {
  EditPlugin,
  PastePlugin,
  ShortcutPlugin,
  TableEditPlugin,
} from 'roosterjs-content-model-plugins';
import type {
  ContentModelDocument,
  ContentModelSegmentFormat,
  EditorPlugin,
  IEditor,
} from 'roosterjs-content-model-types';
import { createImageDragPlugin } from '../images/imageDragPlugin.ts';
import { toDisplayHtml } from '../images/imageSources.ts';
import { AutoLinkPlugin } from '../links/AutoLinkPlugin.ts';
import { createLinkTextPlugin } from '../links/linkTextPlugin.ts';
import { createPasteCleaningPlugin } from '../paste/pasteCleaningPlugin.ts';
import { createHandleFilter } from '../tables/tableHandles.ts';
import type { RoosterEditorProps } from '../types.ts';
import { toDefaultSegmentFormat } from './defaultFormat.ts';
import { createEditingKeysPlugin } from './editingKeysPlugin.ts';
import type { EditorContext } from './editorContext.ts';
import { keepSelectionEnds } from './keepSelectionEnds.ts';
import { createClickedLinePlugin } from './lineEnds.ts';
import { losslessCommands } from './losslessCommands.ts';
import { createSelectionSyncPlugin } from './selectionSyncPlugin.ts';
import { createTextDropPlugin } from './textDropPlugin.ts';
import { createUndoSteps } from './undoSteps.ts';

/** Flips the lightness for display. The model, and so the mail, keeps the real color. */
const getDarkColor = (color: string) => `oklch(from ${color} calc(0.95 - l * l * 0.7) c h / alpha)`;

class BodyEditor extends Editor {
  /** The core learns of a first caret only from a later event; a command would find no selection. */
  override focus() {
    const hadSelection = this.getDOMSelection() !== null;
    super.focus();
    if (!hadSelection)
      this.triggerEvent('selectionChanged', { newSelection: this.getDOMSelection() });
  }
}

/** A line without the font of new text gets it from the first key, which then has to rebuild the line. */
function formatBlankFirstLine(
  { blocks: [first] }: ContentModelDocument,
  format: ContentModelSegmentFormat,
): void {
  if (first?.blockType !== 'Paragraph') return;
  if (!first.segments.every(({ segmentType }) => segmentType === 'Br')) return;
  for (const lineBreak of first.segments) lineBreak.format = { ...format, ...lineBreak.format };
}

export function createCoreEditor(options: {
  root: HTMLDivElement;
  area: HTMLElement;
  getProps: () => RoosterEditorProps;
  plugins: EditorPlugin[];
  isDarkMode: boolean;
  showError: EditorContext['showError'];
}): IEditor {
  const { root, getProps } = options;
  const props = getProps();
  const classNames = props.preservedBlockClassNames;
  const defaultSegmentFormat = toDefaultSegmentFormat(props.defaultFontStyle);
  const initialHtml = toDisplayHtml(props.initialContent ?? '', props);
  const initialModel = htmlToContentModel(initialHtml, defaultSegmentFormat, classNames, true);
  formatBlankFirstLine(initialModel, defaultSegmentFormat);

  const undoSteps = createUndoSteps();
  // Otherwise, Enter would join all the lines behind it in preformatted text.
  const editPlugin = new EditPlugin({ formatsToPreserveOnMerge: ['whiteSpace'] });
  const editor = new BodyEditor(root, {
    snapshots: undoSteps.snapshots,
    coreApiOverride: { ...undoSteps.coreApiOverride, ...losslessCommands, ...keepSelectionEnds },
    initialModel,
    defaultSegmentFormat,
    defaultDomToModelOptions: createDomToModelOptions(classNames, true),
    defaultModelToDomOptions: createModelToDomOptions(classNames, true),
    scrollContainer: options.area,
    inDarkMode: options.isDarkMode,
    getDarkColor,
    doNotAdjustEditorColor: true,
    imageSelectionBorderColor: 'transparent',
    plugins: [
      createSelectionSyncPlugin(),
      createClickedLinePlugin(),
      undoSteps.createPlugin(),
      createEditingKeysPlugin(root, editPlugin),
      createLinkTextPlugin(root),
      editPlugin,
      createListTabStylePlugin(),
      new ShortcutPlugin(),
      new AutoLinkPlugin(),
      new PastePlugin(),
      createPasteCleaningPlugin(getProps, () =>
        options.showError('editor.rooster.paste.imagesMissing'),
      ),
      new TableEditPlugin(undefined, createHandleFilter(root)),
      createTableScrollPlugin(root),
      createMailMentionClipboardPlugin(),
      createImageDragPlugin(),
      createTextDropPlugin(),
      ...options.plugins,
      ...(props.plugins ?? []),
    ],
  });
  mailLayoutEditors.add(editor);
  return editor;
}
