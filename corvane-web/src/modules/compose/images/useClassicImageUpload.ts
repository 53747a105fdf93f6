import { useMemo } from 'react';
import { useCoreSDK, useShowError, useUserSetting } from '#web/hooks/index.ts';
import type { ImageUpload } from '#web/modules/editor/index.ts';

/** How the classic editor uploads the pictures that are chosen in its toolbar. */
export function useClassicImageUpload(): ImageUpload {
  const { accountEndpoint, accessTokenManager, globalConfigSDK } = useCoreSDK();
  const { apiOrigin, internalLinkPathPrefix } = accountEndpoint;
  const email = useUserSetting('email') ?? '';
  const showError = useShowError();
  return useMemo(
    () => ({
      ...{ apiOrigin, accessTokenManager, globalConfigSDK, email, internalLinkPathPrefix },
      onError: (error) =>
        void showError({ ...error, message: '', traceId: undefined }, 'misctext.upload.failed'),
    }),
    [apiOrigin, accessTokenManager, globalConfigSDK, email, internalLinkPathPrefix, showError],
  );
}
