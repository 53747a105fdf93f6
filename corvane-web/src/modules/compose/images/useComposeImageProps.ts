import { createElement, useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { EditorPlugin } from 'roosterjs-content-model-types';
import { useCoreSDK, useFeatureSet, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  createCopyEditorImages,
  createDesktopEditorImageTransformer,
  createEditorClipboardClient,
  type EditorInstance,
  type MailEditorProps,
} from '#web/modules/editor/index.ts';
import { useEditorInternalDragMarker } from '../attachments/drop/editorInternalDrag.ts';
import { ImageCopyErrorMessage } from './ImageCopyErrorMessage.tsx';
import { replacePastedImageSrcs, uploadPastedDataImages } from './pastedImages.ts';
import { useImageUploader } from './useImageUploader.ts';

export type ComposeImageProps = Pick<
  MailEditorProps,
  | 'uploadImage'
  | 'imageSrcTransformer'
  | 'copyEditorImages'
  | 'onImageCopyError'
  | 'plugins'
  | 'onEditorReady'
>;

function createPasteWatcher() {
  const pastes = new EventTarget();
  const plugin: EditorPlugin = {
    getName: () => 'PastedImages',
    initialize: () => undefined,
    dispose: () => undefined,
    onPluginEvent(event) {
      if (event.eventType !== 'contentChanged' || event.source !== 'Paste') return;
      // The editor is still applying the paste.
      queueMicrotask(() => pastes.dispatchEvent(new Event('paste')));
    },
  };
  return { pastes, plugins: [plugin] };
}

/** How the compose editor uploads, shows, copies and drags images. */
export function useComposeImageProps(): ComposeImageProps {
  const { t } = useTranslation();
  const { accountId, accountEndpoint } = useCoreSDK();
  const { replaceEditorImageSrcAfterPaste, editorClipboard } = useFeatureSet();
  const { message } = useUserAgent();
  const showError = useShowError();
  const uploadImage = useImageUploader();
  const [instance, setInstance] = useState<EditorInstance>();
  const [{ pastes, plugins }] = useState(createPasteWatcher);
  useEditorInternalDragMarker(instance?.root);

  const imageSrcTransformer = useMemo(
    () => createDesktopEditorImageTransformer(accountEndpoint.apiOrigin, accountId),
    [accountEndpoint.apiOrigin, accountId],
  );
  const copyEditorImages = useMemo(
    () => editorClipboard && createCopyEditorImages(createEditorClipboardClient(editorClipboard)),
    [editorClipboard],
  );

  const treatPastedImages = useEffectEvent(async ({ root, updateImages }: EditorInstance) => {
    const body = { updateImages, toDisplaySrc: imageSrcTransformer.toDisplaySrc };
    const getImages = () => [...root.querySelectorAll('img')];
    const [error] = await Promise.all([
      replacePastedImageSrcs(body, getImages(), replaceEditorImageSrcAfterPaste),
      uploadPastedDataImages(body, getImages(), uploadImage),
    ]);
    if (error) showError({ ...error, message: '', traceId: undefined }, 'editor.img.convert.fail');
  });
  useEffect(() => {
    const onPaste = () => instance?.trackUpload(treatPastedImages(instance));
    pastes.addEventListener('paste', onPaste);
    return () => pastes.removeEventListener('paste', onPaste);
  }, [pastes, instance]);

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
      void message.error(createElement(ImageCopyErrorMessage, { error, action, t })),
  };
}
