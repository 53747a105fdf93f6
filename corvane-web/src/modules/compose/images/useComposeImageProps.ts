import { blobToDataUrl } from 'corvane-utils/dom';
import { createElement, useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { EditorPlugin } from 'roosterjs-content-model-types';
import { useCoreSDK, useFeatureSet, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  createCopyEditorImages,
  createDesktopEditorImageTransformer,
  createEditorClipboardClient,
  type MailEditorProps,
  pastedPicturesSource,
} from '#web/modules/editor/index.ts';
import type { BodyInstance } from '#web/service/bodyEditor/index.ts';
import { useEditorInternalDragMarker } from '../attachments/drop/editorInternalDrag.ts';
import { ImageCopyErrorMessage } from './ImageCopyErrorMessage.tsx';
import {
  completePastedImages,
  type FinishedImage,
  replacePastedImageSrcs,
  uploadPastedDataImages,
} from './pastedImages.ts';
import { useImageUploader } from './useImageUploader.ts';

export type ComposeImageProps = Pick<
  MailEditorProps,
  | 'uploadImage'
  | 'imageSrcTransformer'
  | 'copyEditorImages'
  | 'onImageCopyError'
  | 'plugins'
  | 'showError'
> & { onEditorReady: (instance: BodyInstance) => void };

function createPasteWatcher() {
  /** Dispatches "Paste", and "SetContent" after an undo or redo. */
  const changes = new EventTarget();
  const plugin: EditorPlugin = {
    getName: () => 'PastedImages',
    initialize: () => undefined,
    dispose: () => undefined,
    onPluginEvent(event) {
      if (event.eventType !== 'contentChanged') return;
      const source = event.source === pastedPicturesSource ? 'Paste' : event.source;
      // The editor is still applying the change.
      if (source === 'Paste' || source === 'SetContent')
        queueMicrotask(() => changes.dispatchEvent(new Event(source)));
    },
  };
  const finished: FinishedImage[] = [];
  return { changes, finished, plugins: [plugin] };
}

/** How the compose editor uploads, shows, copies and drags images. */
export function useComposeImageProps({
  areEmbedded = () => false,
}: {
  /** Whether images become a part of the text itself instead of being uploaded. */
  areEmbedded?: () => boolean;
} = {}): ComposeImageProps {
  const { t } = useTranslation();
  const { accountId, accountEndpoint } = useCoreSDK();
  const { replaceEditorImageSrcAfterPaste, editorClipboard } = useFeatureSet();
  const { message } = useUserAgent();
  const showError = useShowError();
  const uploadToService = useImageUploader();
  async function uploadImage(file: File): Promise<string | undefined> {
    if (!areEmbedded()) return uploadToService(file);
    const embedded = await blobToDataUrl(file);
    return embedded.isOk() ? embedded.value : undefined;
  }
  const [instance, setInstance] = useState<BodyInstance>();
  const [{ changes, finished, plugins }] = useState(createPasteWatcher);
  useEditorInternalDragMarker(instance?.root);

  const imageSrcTransformer = useMemo(
    () => createDesktopEditorImageTransformer(accountEndpoint.apiOrigin, accountId),
    [accountEndpoint.apiOrigin, accountId],
  );
  const copyEditorImages = useMemo(
    () => editorClipboard && createCopyEditorImages(createEditorClipboardClient(editorClipboard)),
    [editorClipboard],
  );

  const treatPastedImages = useEffectEvent(async ({ root, updateImages }: BodyInstance) => {
    const body = { updateImages, finished, toDisplaySrc: imageSrcTransformer.toDisplaySrc };
    const getImages = () => [...root.querySelectorAll('img')];
    const [error] = await Promise.all([
      replacePastedImageSrcs(body, getImages(), replaceEditorImageSrcAfterPaste),
      uploadPastedDataImages(body, getImages(), uploadImage),
    ]);
    if (error) showError({ ...error, message: '', traceId: undefined }, 'editor.img.convert.fail');
  });
  useEffect(() => {
    if (!instance) return;
    const { updateImages, trackUpload } = instance;
    const listening = new AbortController();
    const { signal } = listening;
    changes.addEventListener('Paste', () => trackUpload(treatPastedImages(instance)), { signal });
    const complete = () => trackUpload(completePastedImages({ updateImages, finished }));
    changes.addEventListener('SetContent', complete, { signal });
    return () => listening.abort();
  }, [changes, finished, instance]);

  return {
    // The editor shows the result at once, and the stored form of the URL doesn't load here.
    async uploadImage(file) {
      const url = await uploadImage(file);
      return url && imageSrcTransformer.toDisplaySrc(url);
    },
    imageSrcTransformer,
    copyEditorImages,
    plugins,
    onEditorReady: setInstance,
    onImageCopyError: (error, action) =>
      void message.error({
        key: 'image-copy',
        content: createElement(ImageCopyErrorMessage, { error, action, t }),
      }),
    showError: (text) => void message.error(text),
  };
}
