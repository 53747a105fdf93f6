import { useMemo } from 'react';
import {
  useConfirmOpenLink,
  useCoreSDK,
  useFeatures,
  useUserAgent,
  useUserSetting,
} from '#web/hooks/index.ts';
import type { HyperLinkThreatPolicy } from '../bodyProps.ts';

/** Undefined unless the organisation has the service check the links in mail. */
export function useHyperLinkThreatPolicy(mailId: string): HyperLinkThreatPolicy | undefined {
  const { requestClient } = useCoreSDK();
  const { openLinkExternal } = useUserAgent();
  const confirmOpenLink = useConfirmOpenLink();
  const email = useUserSetting('email');
  const isEnabled = useFeatures('enableUrlThreatPolicy') === 'true';

  return useMemo(() => {
    if (!isEnabled || !email) return undefined;
    const place = { email, itemType: 'mail', itemId: mailId };

    async function validate(url: string) {
      const result = await requestClient.request('ValidateUrl', { ...place, url });
      if (result.isErr()) return 'unchecked';
      return result.value.verdict === 'safe' ? 'safe' : 'unsafe';
    }

    return {
      shouldIntercept: async (url) => (await validate(url)) !== 'safe',
      async openUrlWithValidation(url, isAwaited) {
        const verdict = await validate(url);
        if (verdict === 'safe') {
          // The browser's window would take what the user is typing by now.
          if (isAwaited()) openLinkExternal({ url });
          else await confirmOpenLink(url);
          return;
        }
        const action = (await confirmOpenLink(url, verdict)) ? 'open' : 'cancel';
        await requestClient.request('OpenUrlBehavior', { ...place, url, action });
      },
    };
  }, [isEnabled, email, mailId, requestClient, openLinkExternal, confirmOpenLink]);
}
