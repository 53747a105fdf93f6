import { useCallback } from 'react';
import { useAccountEndpoint } from '../host/coreSDK.tsx';
import { useUserAgent } from '../host/userAgent.ts';
import { useTranslation } from '../useTranslation.ts';
import { isUrlAllowed } from './linkAllowlist.ts';
import { getLinkQuestion, type LinkQuestionReason } from './linkQuestion.tsx';
import { useLinkAllowlist } from './useLinkAllowlist.ts';

/** Returns a function that shows where a link really leads and resolves to whether it was opened. */
export function useConfirmOpenLink() {
  const { t } = useTranslation();
  const { confirm, openLinkExternal } = useUserAgent();
  return useCallback(
    async (url: string, reason?: LinkQuestionReason) => {
      const { isConfirmed } = await confirm(getLinkQuestion(t, url, reason));
      if (isConfirmed) openLinkExternal({ url });
      return isConfirmed;
    },
    [t, confirm, openLinkExternal],
  );
}

/** `shouldIntercept` is true for a URL that the link allowlist doesn't cover. */
export function useExternalHyperLinkWarning() {
  const { domains } = useLinkAllowlist();
  const { apiOrigin } = useAccountEndpoint();
  const confirmOpenLink = useConfirmOpenLink();
  const shouldIntercept = useCallback(
    (url: string) => !isUrlAllowed(url, domains, apiOrigin),
    [domains, apiOrigin],
  );
  return {
    shouldIntercept,
    showWarning: (url: string) => void confirmOpenLink(url, 'external'),
  };
}
