import { useMemo } from 'react';
import {
  useAccessPolicyPermissions,
  useCoreSDK,
  useLateDownload,
  useShowError,
} from '#web/hooks/index.ts';
import type { BodyImageDownloadControl } from '../bodyProps.ts';

/** Undefined unless the access policy allows downloads. */
export function useBodyImageDownloadControl(): BodyImageDownloadControl | undefined {
  const { accountId, attachmentResourceAccessor: accessor } = useCoreSDK();
  const startDownload = useLateDownload();
  const showError = useShowError();
  const isAllowed = useAccessPolicyPermissions().mailAndAttachmentDownloadAndShare === 'allowed';

  return useMemo(() => {
    if (!isAllowed) return undefined;
    return {
      async onDownload({ src, fileName }) {
        const download = startDownload();
        if (!accessor.isEmbeddedAttachmentSrc(src)) return download(accountId, src, fileName);
        const url = await accessor.getAccessibleUrlFromEmbeddedAttachmentSrc({ src });
        if (url.isErr()) return showError(url.value, 'misctext.loadFailed');
        return download(accountId, url.value, fileName);
      },
    };
  }, [isAllowed, accountId, accessor, startDownload, showError]);
}
