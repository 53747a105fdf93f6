import { useFeatureSet, useUserAgent } from '#web/hooks/index.ts';
import type { HyperLinkThreatPolicy } from '../bodyProps.ts';
import { useExternalHyperLinkWarning } from './useExternalHyperLinkWarning.tsx';
import { isMailtoUri, useMailToUriHandler } from './useMailToUriHandler.ts';

/** Returns the function that decides what a click on a link in a mail body does. */
export function useBodyLinkClickHandler({
  hyperLinkThreatPolicy: policy,
}: {
  hyperLinkThreatPolicy?: HyperLinkThreatPolicy;
}) {
  const { interceptMailBodyHyperLinkClick } = useFeatureSet();
  const { openLinkExternal } = useUserAgent();
  const handleMailto = useMailToUriHandler();
  const warning = useExternalHyperLinkWarning();

  return async (url: string): Promise<void> => {
    if (url.startsWith('#')) return;
    if (handleMailto && isMailtoUri(url)) return handleMailto(url);
    if (interceptMailBodyHyperLinkClick) {
      const unSafe = await (policy ?? warning).shouldIntercept(url);
      if (interceptMailBodyHyperLinkClick({ url, unSafe })) return;
    }
    if (policy) void policy.openUrlWithValidation(url);
    else if (warning.shouldIntercept(url)) warning.showWarning(url);
    else openLinkExternal({ url });
  };
}
