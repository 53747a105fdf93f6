import { createUploadFileToTemporaryStorageFn } from 'corvane-core-sdk/dom';
import type { EitherResult } from 'corvane-err-utils';
import { useCallback } from 'react';
import { useCoreSDK, useShowError, useUserSetting } from '#web/hooks/index.ts';
import type { UploadImage } from '#web/modules/editor/index.ts';
import { buildDownloadTempUrl } from '#web/service/attachmentAccess/buildDownloadTempUrl.ts';

export function useImageUploader(): UploadImage {
  const { accountEndpoint, accessTokenManager, globalConfigSDK } = useCoreSDK();
  const { apiOrigin, internalLinkPathPrefix } = accountEndpoint;
  const email = useUserSetting('email') ?? '';
  const showError = useShowError();
  return useCallback(
    async (file) => {
      const upload = createUploadFileToTemporaryStorageFn({
        apiOrigin,
        accessTokenManager,
        globalConfigSDK,
      });
      const location = await new Promise<EitherResult<string>>((onFinish) =>
        upload(file, { onFinish }),
      );
      if (location.isOk()) {
        return buildDownloadTempUrl(email, file.name, location.value, internalLinkPathPrefix);
      }
      showError({ ...location.value, message: '', traceId: undefined }, 'misctext.upload.failed');
      return undefined;
    },
    [apiOrigin, accessTokenManager, globalConfigSDK, email, internalLinkPathPrefix, showError],
  );
}
