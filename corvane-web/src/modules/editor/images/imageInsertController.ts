import { imageUploadPlaceholder } from 'corvane-component';
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { blobToDataUrl } from 'corvane-utils/dom';
import { ensureEditorSelection } from 'editor-content';
import {
  addSegment,
  ChangeSource,
  createContentModelDocument,
  createImage,
  createSelectionMarker,
  mergeModel,
  setSelection,
} from 'roosterjs-content-model-dom';
import type {
  EditorPlugin,
  IEditor,
  ReadonlyContentModelImage,
} from 'roosterjs-content-model-types';
import { type CompositionTracker, trackComposition } from '../core/composition.ts';
import type { UploadImage } from '../types.ts';
import { editImages } from './editImages.ts';
import { pendingImageKey } from './imageMarks.ts';
import { preloadImage } from './preloadImage.ts';

interface ImageResult {
  /** Null removes the placeholder. */
  src: string | null;
  complete: boolean;
}
type ImageResults = Map<string, ImageResult>;

const placeholderSize = '32px';
const editorUnavailable = () =>
  err({ code: 'editor-unavailable', reason: 'Editor is unavailable' });

/** Moves the caret beside the selected content, so that an insertion does not replace it. */
function collapseSelection(editor: IEditor) {
  const selection = editor.getDOMSelection();
  if (!selection) return;
  const range = editor.getDocument().createRange();
  if (selection.type === 'range') {
    range.setStart(selection.range.startContainer, selection.range.startOffset);
  } else {
    range.setStartAfter(selection.type === 'image' ? selection.image : selection.table);
  }
  range.collapse(true);
  editor.setDOMSelection({ type: 'range', range, isReverted: false });
}

function reserveImages(editor: IEditor, root: HTMLElement, ids: string[], keepSelected: boolean) {
  editor.focus();
  ensureEditorSelection(editor, root);
  if (keepSelected) collapseSelection(editor);
  editor.formatContentModel(
    (model, context) => {
      const placeholders = createContentModelDocument();
      for (const id of ids) {
        const size = { width: placeholderSize, height: placeholderSize };
        const image = createImage(imageUploadPlaceholder, size);
        image.dataset[pendingImageKey] = id;
        addSegment(placeholders, image);
      }
      const marker = createSelectionMarker();
      addSegment(placeholders, marker);
      const insertPoint = mergeModel(model, placeholders, context, { mergeFormat: 'mergeAll' });
      setSelection(model, marker);
      // An image from a loader becomes an edit only once its source is there.
      if (keepSelected) context.skipUndoSnapshot = 'SkipAll';
      return insertPoint !== null;
    },
    { apiName: 'insertToolbarImages' },
  );
}

function fillPlaceholders(editor: IEditor, results: ImageResults, recordUndo: boolean) {
  const resultOf = (image: ReadonlyContentModelImage) =>
    results.get(image.dataset[pendingImageKey] ?? '');
  editImages(editor, {
    apiName: 'completeToolbarImages',
    recordUndo,
    matches(image) {
      const result = resultOf(image);
      return result !== undefined && (result.complete || result.src !== image.src);
    },
    update(image, remove) {
      const result = resultOf(image);
      if (!result?.src) return remove();
      image.src = result.src;
      // Any other size was set by the user in the meantime.
      if (image.format.width === placeholderSize && image.format.height === placeholderSize) {
        delete image.format.width;
        delete image.format.height;
        // The core has limited it to the width of this window, but it may be read in a narrower one.
        image.format.maxWidth = '100%';
      }
      if (result.complete) delete image.dataset[pendingImageKey];
    },
  });
}

/** The file as a data URL, or null when it cannot be read or is not a picture. */
async function readPreview(file: File, doc: Document): Promise<string | null> {
  const dataUrl = await blobToDataUrl(file);
  return dataUrl.isOk() && (await preloadImage(dataUrl.value, doc)).isOk() ? dataUrl.value : null;
}

/** Resolves to the uploaded image's URL once it can be displayed. The uploader reports failures. */
async function uploadAndPreload(file: File, uploadImage: UploadImage, doc: Document) {
  const uploaded = await Promise.try(uploadImage, file).then(
    (url) => ok(url),
    (cause: unknown) =>
      err({ code: 'toolbar-image-upload-rejected', reason: 'Image uploader rejected.', cause }),
  );
  const url = uploaded.isOk() ? uploaded.value : undefined;
  return url && (await preloadImage(url, doc)).isOk() ? url : undefined;
}

/**
 * Inserts images as placeholders that are filled while the user goes on typing.
 * `onFileDropped` is called for a file whose placeholder had to be removed.
 */
export function createImageInsertController(
  pluginName: string,
  onFileDropped?: (file: File) => void,
) {
  let current: { editor: IEditor; composition: CompositionTracker } | undefined;
  let counter = 0;
  // Kept until disposal: undo can bring back a placeholder at any time.
  const results: ImageResults = new Map();
  const nextId = () => `${pluginName}:${++counter}`;

  async function applyResults(applied = results, recordUndo = false) {
    const owner = current;
    await owner?.composition.whenIdle(() => fillPlaceholders(owner.editor, applied, recordUndo));
  }

  const plugin: EditorPlugin = {
    getName: () => pluginName,
    initialize(editor) {
      current = { editor, composition: trackComposition(editor) };
    },
    dispose() {
      current?.composition.dispose();
      current = undefined;
      results.clear();
    },
    onPluginEvent(event) {
      const isRestore =
        event.eventType === 'contentChanged' && event.source === ChangeSource.SetContent;
      if (isRestore && results.size > 0) void applyResults();
    },
  };

  async function insertFiles(files: readonly File[], root: HTMLElement, uploadImage?: UploadImage) {
    const owner = current;
    if (!owner || files.length === 0) return;
    const entries = files.map((file) => ({ file, id: nextId() }));
    reserveImages(
      owner.editor,
      root,
      entries.map(({ id }) => id),
      false,
    );

    async function record(id: string, file: File, result: ImageResult) {
      if (current !== owner) return;
      results.set(id, result);
      if (result.src === null) onFileDropped?.(file);
      await applyResults();
    }

    const previews = entries.map(async ({ file, id }) => {
      const src = await readPreview(file, root.ownerDocument);
      if (src || !uploadImage) await record(id, file, { src, complete: !uploadImage });
      return src;
    });
    for (const [index, { file, id }] of entries.entries()) {
      const preview = (await previews[index]) ?? null;
      if (current !== owner) return;
      if (!uploadImage) continue;
      const url = await uploadAndPreload(file, uploadImage, root.ownerDocument);
      await record(id, file, { src: url ?? preview, complete: true });
    }
  }

  async function insertImage(
    root: HTMLElement,
    loadImage: () => Promise<EitherResult<string>>,
  ): Promise<EitherResult<undefined>> {
    const owner = current;
    if (!owner) return editorUnavailable();
    const id = nextId();
    reserveImages(owner.editor, root, [id], true);

    const loaded = await Promise.try(loadImage).catch((thrown: unknown) => {
      const cause = thrown instanceof Error ? thrown : new Error(String(thrown));
      return err({ code: 'image-loader-rejected', reason: 'Image loader rejected', cause });
    });
    if (current !== owner) return editorUnavailable();
    // Only the edit below owns the image: a restored placeholder must disappear.
    results.set(id, { src: null, complete: true });
    if (loaded.isErr()) {
      await applyResults();
      return loaded;
    }
    await applyResults(new Map([[id, { src: loaded.value, complete: true }]]), true);
    return ok();
  }

  return { plugin, insertFiles, insertImage };
}
