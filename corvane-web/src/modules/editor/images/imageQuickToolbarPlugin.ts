/*
 * Tracks the selected image through selection and content events and calls back only when the
 * element differs from the last one reported, with undefined once no image is selected.
 */
import type { DOMSelection, EditorPlugin, IEditor } from 'roosterjs-content-model-types';

/** Reports the selected image, and its new element whenever an edit rebuilds it. */
export function createImageQuickToolbarPlugin(
  onImageChange: (image: HTMLImageElement | undefined) => void,
): EditorPlugin {
  let editor: IEditor | undefined;
  let isRefreshQueued = false;
  let published: HTMLImageElement | undefined;

  function publish(selection: DOMSelection | null) {
    const image = selection?.type === 'image' ? selection.image : undefined;
    if (image === published) return;
    published = image;
    onImageChange(image);
  }

  return {
    getName: () => 'CorvaneImageQuickToolbar',
    initialize(instance) {
      editor = instance;
    },
    dispose() {
      editor = undefined;
      isRefreshQueued = false;
      published = undefined;
    },
    onPluginEvent(event) {
      if (event.eventType === 'selectionChanged') publish(event.newSelection);
      if (event.eventType !== 'contentChanged' || isRefreshQueued) return;
      isRefreshQueued = true;
      // Several content changes in a row share one check, which reads the selection after the
      // current code has finished. If the plugin is disposed before then, the missing editor makes
      // it do nothing.
      queueMicrotask(() => {
        isRefreshQueued = false;
        if (editor) publish(editor.getDOMSelection());
      });
    },
  };
}
