import { SignatureDefaultType } from 'corvane-interface';
import { type ReactNode, useEffect, useState } from 'react';
import { ErrorBoundary } from '#web/components/index.ts';
import { useAllCoreSdks, useCoreSDK } from '#web/hooks/index.ts';
import { preloadDialogs } from '#web/utils/lazyDialog.ts';
import { CompactComposePage, loadWarmUp } from './lazyPages.ts';

/** Leaves the window's start to the mail list. */
const prefetchDelayMs = 1000;

/** Gets the code, the styles and the data of a new mail ready once the page is idle. */
export function IdlePrefetch({ preloadView }: { preloadView: () => Promise<unknown> }) {
  const { mailSDK, settingsSDK } = useCoreSDK();
  const coreSdks = useAllCoreSdks();
  const [warmUp, setWarmUp] = useState<ReactNode>();

  useEffect(() => {
    // They are kept for mail that is written while the connection is slow or missing.
    const timer = setTimeout(() => {
      for (const sdk of coreSdks) {
        void sdk.settingsSDK.getDefaultSignatureContent(SignatureDefaultType.New);
        void sdk.settingsSDK.getDefaultSignatureContent(SignatureDefaultType.ReplyAndForward);
      }
    }, prefetchDelayMs);
    return () => clearTimeout(timer);
  }, [coreSdks]);

  useEffect(() => {
    const unmounted = new AbortController();
    let idleCallback = 0;

    async function prefetch() {
      void settingsSDK.settingsV2.get(['sendDelaySeconds'], { useCache: true });
      const composer = mailSDK.createComposeNewMailRM();
      const initialized = await composer.init();
      composer.dispose();
      await preloadView();
      const { WarmUpPage, warmUpEditor } = await loadWarmUp();
      void preloadDialogs();
      if (initialized.isErr() || unmounted.signal.aborted) return;
      // A mail first shows a skeleton in place of its body.
      const loading = mailSDK.createComposeNewMailRM();
      setWarmUp(
        <WarmUpPage composers={[loading, composer]}>
          <CompactComposePage composer={loading} onClose={() => undefined} />
        </WarmUpPage>,
      );
      idleCallback = requestIdleCallback(
        () => void warmUpEditor(composer.value.mailData.body.content),
      );
    }

    const timer = setTimeout(() => {
      // Opening a mail tries again, and reports a failure.
      idleCallback = requestIdleCallback(() => void prefetch().catch(() => undefined), {
        timeout: 3000,
      });
    }, prefetchDelayMs);
    return () => {
      unmounted.abort();
      clearTimeout(timer);
      cancelIdleCallback(idleCallback);
    };
  }, [mailSDK, settingsSDK, preloadView]);

  return <ErrorBoundary fallback={() => null}>{warmUp}</ErrorBoundary>;
}
