import type { EitherResult } from 'corvane-err-utils';
import { useMemo } from 'react';
import { useCoreSDK, useFeatureSet, useShowError, useUserSetting } from '#web/hooks/index.ts';
import { createEditorClipboardClient, type ImageUpload } from '#web/modules/editor/index.ts';

type ReadImage = (src: string) => Promise<EitherResult<string>>;

/** How the classic editor uploads the pictures that are chosen in its toolbar, and reads others. */
export function useClassicImageUpload(): ImageUpload & { readImage?: ReadImage } {
  const { editorClipboard } = useFeatureSet();
  const { accountEndpoint, accessTokenManager, globalConfigSDK } = useCoreSDK();
  const { apiOrigin, internalLinkPathPrefix } = accountEndpoint;
  const email = useUserSetting('email') ?? '';
  const showError = useShowError();
  return useMemo(
    () => ({
      apiOrigin,
      accessTokenManager,
      globalConfigSDK,
      email,
      internalLinkPathPrefix,
      readImage: editorClipboard && createEditorClipboardClient(editorClipboard).readImage,
      onError: (error) =>
        void showError({ ...error, message: '', traceId: undefined }, 'misctext.upload.failed'),
    }),
    [
      apiOrigin,
      accessTokenManager,
      globalConfigSDK,
      email,
      internalLinkPathPrefix,
      showError,
      editorClipboard,
    ],
  );
}
