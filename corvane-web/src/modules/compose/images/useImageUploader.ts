import { createUploadFileToTemporaryStorageFn } from 'corvane-core-sdk/dom';
import type { EitherResult } from 'corvane-err-utils';
import { useCoreSDK, useShowError, useUserSetting } from '#web/hooks/index.ts';
import type { ImageUpload, UploadImage } from '#web/modules/editor/index.ts';
import { buildDownloadTempUrl } from '#web/service/attachmentAccess/buildDownloadTempUrl.ts';

/** What the upload of a picture takes. The classic editor does it by itself. */
export function useImageUpload(): ImageUpload {
  const { accountEndpoint, accessTokenManager, globalConfigSDK } = useCoreSDK();
  const { apiOrigin, internalLinkPathPrefix } = accountEndpoint;
  const email = useUserSetting('email') ?? '';
  const showError = useShowError();
  return {
    apiOrigin,
    accessTokenManager,
    globalConfigSDK,
    email,
    internalLinkPathPrefix,
    onError: (error) =>
      showError({ ...error, message: '', traceId: undefined }, 'misctext.upload.failed'),
  };
}

export function useImageUploader(): UploadImage {
  const settings = useImageUpload();
  const { email, internalLinkPathPrefix, onError } = settings;
  return async (file) => {
    const upload = createUploadFileToTemporaryStorageFn(settings);
    const location = await new Promise<EitherResult<string>>((onFinish) =>
      upload(file, { onFinish }),
    );
    if (location.isOk()) {
      return buildDownloadTempUrl(email, file.name, location.value, internalLinkPathPrefix);
    }
    onError(location.value);
    return undefined;
  };
}
