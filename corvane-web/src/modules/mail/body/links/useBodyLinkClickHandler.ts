import {
  isMailtoUri,
  useExternalHyperLinkWarning,
  useFeatureSet,
  useOpenForeignLink,
} from '#web/hooks/index.ts';
import { watchUserAndWindow } from '#web/utils/index.ts';
import type { HyperLinkThreatPolicy } from '../bodyProps.ts';

/** Returns the function that decides what a click on a link in a mail body does. */
export function useBodyLinkClickHandler({
  hyperLinkThreatPolicy: policy,
}: {
  hyperLinkThreatPolicy?: HyperLinkThreatPolicy;
}) {
  const { interceptMailBodyHyperLinkClick } = useFeatureSet();
  const openForeignLink = useOpenForeignLink();
  const warning = useExternalHyperLinkWarning();

  return async (url: string): Promise<void> => {
    if (url.startsWith('#')) return;
    if (isMailtoUri(url)) return openForeignLink({ url });
    const isAwaited = watchUserAndWindow();
    if (interceptMailBodyHyperLinkClick) {
      const unSafe = await (policy ?? warning).shouldIntercept(url);
      if (interceptMailBodyHyperLinkClick({ url, unSafe })) return;
    }
    if (policy) void policy.openUrlWithValidation(url, isAwaited);
    else openForeignLink({ url });
  };
}
