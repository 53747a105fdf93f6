import { useUserAgent } from '../host/userAgent.ts';
import { useStableCallback } from '../useStableCallback.ts';
import { useExternalHyperLinkWarning } from './useExternalHyperLinkWarning.tsx';
import { isMailtoUri, useMailToUriHandler } from './useMailToUriHandler.ts';

/**
 * Returns the function that opens every link which the application hasn't written itself: in mails and
 * events, in answers of the assistant, and in what a user quotes or forwards. Unless the organisation
 * trusts its host, the user first sees where the link really leads.
 */
export function useOpenForeignLink(): (link: { url: string }) => void {
  const { openLinkExternal } = useUserAgent();
  const writeTo = useMailToUriHandler();
  const { shouldIntercept, showWarning } = useExternalHyperLinkWarning();
  return useStableCallback(({ url }: { url: string }) => {
    if (writeTo && isMailtoUri(url)) writeTo(url);
    else if (shouldIntercept(url)) showWarning(url);
    else openLinkExternal({ url });
  });
}
