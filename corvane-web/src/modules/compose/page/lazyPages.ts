import { SignatureDefaultType } from 'corvane-interface';
import { lazy, useEffect } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

/** Leaves the window's start to the mail list. */
const prefetchDelayMs = 1000;

const preloadEditor = async () => (await import('#web/modules/editor/index.ts')).preloadEditor();

export async function loadComposeTab() {
  const [{ ComposeTab }] = await Promise.all([import('./ComposeTab.tsx'), preloadEditor()]);
  return ComposeTab;
}

/** The parts of a compose tab, for the mail merge and the event editor. */
export async function loadComposeViews() {
  const [views] = await Promise.all([import('./sharedViews.ts'), preloadEditor()]);
  return views;
}

export const CompactComposePage = lazy(async () => {
  const [page] = await Promise.all([import('./CompactComposePage.tsx'), preloadEditor()]);
  return { default: page.CompactComposePage };
});

/** Loads the code and the data of a new mail once the page is idle. */
export function useIdlePrefetch(preloadView: () => Promise<unknown>): void {
  const { settingsSDK } = useCoreSDK();
  useEffect(() => {
    let idleCallback = 0;
    function prefetch() {
      // Opening the tab tries again, and reports a failure.
      preloadView().catch(() => undefined);
      void settingsSDK.getDefaultSignatureContent(SignatureDefaultType.New);
      void settingsSDK.settingsV2.get(['sendDelaySeconds'], { useCache: true });
      settingsSDK.getSendersInfoRM();
    }
    const timer = setTimeout(() => {
      idleCallback = requestIdleCallback(prefetch, { timeout: 3000 });
    }, prefetchDelayMs);
    return () => {
      clearTimeout(timer);
      cancelIdleCallback(idleCallback);
    };
  }, [settingsSDK, preloadView]);
}
