/*
 * Turns the editor's body into the HTML to export and keeps the last result. A change in the DOM
 * under the root, a call of `invalidate` or different options make the next read export again.
 */
import { exportEditorHtml } from 'editor-content';
import type { IEditor } from 'roosterjs-content-model-types';
import { transformImageSrcInHtml } from '../images/imageSources.ts';
import type { RoosterEditorProps } from '../types.ts';

type ExportOptions = Pick<RoosterEditorProps, 'preservedBlockClassNames' | 'imageSrcTransformer'>;

export function exportBody(editor: IEditor, options: ExportOptions): string {
  const html = exportEditorHtml(editor, options.preservedBlockClassNames);
  const toExportSrc = options.imageSrcTransformer?.toExportSrc;
  return toExportSrc ? transformImageSrcInHtml(html, toExportSrc) : html;
}

/** Exporting is expensive, so its result is kept until the body changes. */
export function createExportCache(editor: IEditor, root: HTMLElement) {
  let cache: (ExportOptions & { html: string }) | undefined;
  let version = 0;

  function invalidate() {
    cache = undefined;
    version++;
  }

  const observer = new MutationObserver(invalidate);
  observer.observe(root, { subtree: true, childList: true, characterData: true, attributes: true });

  return {
    invalidate,
    read({ preservedBlockClassNames, imageSrcTransformer }: ExportOptions): string {
      // The observer's callback has not run yet for a write in this same task.
      if (observer.takeRecords().length > 0) invalidate();
      // Options are compared by identity: a caller that passes a new but equal array each time
      // gets a full export each time.
      if (
        cache &&
        cache.preservedBlockClassNames === preservedBlockClassNames &&
        cache.imageSrcTransformer === imageSrcTransformer
      ) {
        return cache.html;
      }
      // If `invalidate` runs during the export, the version differs afterwards, and the HTML is
      // returned but not kept, as it may already be outdated.
      const startVersion = version;
      const options = { preservedBlockClassNames, imageSrcTransformer };
      const html = exportBody(editor, options);
      if (version === startVersion) cache = { ...options, html };
      return html;
    },
    dispose() {
      observer.disconnect();
      invalidate();
    },
  };
}
