import { useComponentToImperativeAPI } from 'corvane-component';
import { GlobalErrCode } from 'corvane-err-utils';
import type { SensitiveAction } from 'corvane-request-routes';
import { useEffect, useEffectEvent, useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneModal, SpinLoading } from '#web/components/index.ts';
import { failed, succeeded, useCoreSDK, useShowError } from '#web/hooks/index.ts';
import { entranceURLHandler, readAccessToken } from './verificationFrame.ts';
import { type Finishes, getCancelled } from './verificationResult.ts';

type Operation = { action: SensitiveAction; modalTitle: string };

const FrameHeight = 460;

const VerificationFrame = styled.iframe`
  position: absolute;
  inset: 0;
  width: 100%;
  height: 100%;
  border: 0;
  border-radius: 8px;
`;

function SensitiveOperationModal({ action, modalTitle, onFinish }: Operation & Finishes) {
  const { settingsSDK } = useCoreSDK();
  const showError = useShowError();
  const [frameUrl, setFrameUrl] = useState<string>();
  const [isFrameLoaded, setIsFrameLoaded] = useState(false);
  const [isCompleting, setIsCompleting] = useState(false);

  const finish = useEffectEvent((error?: Parameters<typeof showError>[0]) => {
    if (error) showError(error, 'setting.security.vaildate.failed');
    onFinish(error ? failed : succeeded);
  });

  useEffect(() => {
    const listening = new AbortController();
    void settingsSDK.sensitiveOperation({ action }).then((started) => {
      if (listening.signal.aborted) return;
      if (started.isErr()) return finish(started.value);
      const run = started.value;
      if (!/^https?:$/.test(URL.parse(run.entranceURL)?.protocol ?? '')) {
        return finish({
          code: GlobalErrCode.REQUEST_RESPONSE_MALFORMED,
          reason: 'The verification page is not a web page.',
        });
      }
      async function handleMessage(event: MessageEvent<unknown>) {
        const temporaryAccessToken = readAccessToken(event, run);
        if (!temporaryAccessToken) return;
        listening.abort();
        setIsCompleting(true);
        const saved = await settingsSDK.saveSecurityCheckResult({
          authKey: run.authKey,
          temporaryAccessToken,
        });
        finish(saved.isErr() ? saved.value : undefined);
      }
      window.addEventListener('message', handleMessage, { signal: listening.signal });
      setFrameUrl(entranceURLHandler(run));
    });
    return () => listening.abort();
  }, [settingsSDK, action]);

  return (
    <CorVaneModal
      open
      size="S"
      hideFooter
      titleOption={{ title: modalTitle, closable: true }}
      // The service may already have changed the password, so the outcome must not be lost.
      onCancel={() => isCompleting || onFinish(failed)}
    >
      <div style={{ position: 'relative', height: FrameHeight }}>
        {(!isFrameLoaded || isCompleting) && <SpinLoading size="large" />}
        {frameUrl && !isCompleting && (
          <VerificationFrame
            title={modalTitle}
            src={frameUrl}
            sandbox="allow-forms allow-same-origin allow-scripts"
            onLoad={({ currentTarget }) => {
              setIsFrameLoaded(true);
              currentTarget.focus();
            }}
          />
        )}
      </div>
    </CorVaneModal>
  );
}

/** Runs the service's multi-factor page in a dialog. */
export function useSensitiveOperation() {
  const { show, ctxHolder } = useComponentToImperativeAPI(SensitiveOperationModal, getCancelled);
  return { sensitiveOperate: show, modalPlaceholder: ctxHolder };
}
