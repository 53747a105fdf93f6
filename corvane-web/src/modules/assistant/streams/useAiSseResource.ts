import { sseRequest, useResource } from 'corvane-component';
import type { EitherResult } from 'corvane-err-utils';
import { useCallback, useEffect, useRef } from 'react';
import { useConfirmAi, useCoreSDK } from '#web/hooks/index.ts';
import { createStreamHeaders } from '#web/service/eventStream/index.ts';
import { aiMessageHandler } from './aiMessageHandler.ts';
import { toAssistantHttpError } from './assistantErrors.ts';
import { requireConsent } from './requireConsent.ts';
import { useGetAcceptLanguage } from './useGetAcceptLanguage.ts';

interface StreamValue<T> {
  urlPath: string;
  /** The latest result of the reader, or why the stream has failed. */
  result?: EitherResult<T>;
  /** The latest value, also after a failure. */
  value?: T;
  isLoading: boolean;
}

/**
 * Streams an answer of the assistant from `urlPath`, relative to the account's API origin. Each
 * stream gets a new reader, which turns all that the model has written so far into a value. Another
 * path ends the stream and drops its value.
 */
export function useAiSseResource<T>({
  urlPath,
  method,
  createMessageHandler,
}: {
  urlPath: string;
  method: 'GET' | 'POST';
  createMessageHandler: () => (message: string) => EitherResult<T>;
}) {
  const { accountEndpoint, accessTokenManager } = useCoreSDK();
  const getAcceptLanguage = useGetAcceptLanguage();
  const confirmAi = useConfirmAi();
  const { resource, connect, disconnect } = useResource<StreamValue<T> | undefined>();
  const stopCurrent = useRef<() => void>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another path ends the stream.
  useEffect(() => disconnect, [urlPath, disconnect]);

  const load = useCallback(
    (payload: object) => {
      connect(({ update }) => {
        const read = createMessageHandler();
        const source = sseRequest({
          url: accountEndpoint.apiOrigin + urlPath,
          method,
          payload: method === 'POST' ? payload : undefined,
          getHeaders: requireConsent(
            confirmAi,
            createStreamHeaders({ accessTokenManager, getAcceptLanguage }),
          ),
          logger: {},
          onHttpError: toAssistantHttpError,
          messageHandler: aiMessageHandler,
        });
        stopCurrent.current = source.dispose;
        let frame = 0;
        let latest: EitherResult<T> | undefined;
        let latestText: string | undefined;

        function publish() {
          cancelAnimationFrame(frame);
          frame = 0;
          const { result, isLoading } = source.getValue();
          const text = result?.isOk() ? result.value.data?.content : undefined;
          if (text !== undefined && text !== latestText) {
            latestText = text;
            latest = read(text);
          }
          update({
            urlPath,
            isLoading,
            result: result?.isErr() ? result : latest,
            value: latest?.isOk() ? latest.value : undefined,
          });
        }
        // The model's text is read from its start each time, so once for each frame is enough.
        const unsubscribe = source.subscribe(() => {
          if (!source.getValue().isLoading) publish();
          else frame ||= requestAnimationFrame(publish);
        });
        return {
          initialValue: { urlPath, isLoading: true },
          cleanup() {
            cancelAnimationFrame(frame);
            unsubscribe();
            source.dispose();
          },
        };
      });
    },
    [
      connect,
      createMessageHandler,
      accountEndpoint,
      accessTokenManager,
      getAcceptLanguage,
      confirmAi,
      urlPath,
      method,
    ],
  );
  const clear = useCallback(
    () => void connect(() => ({ initialValue: undefined, cleanup: () => undefined })),
    [connect],
  );

  const current = resource?.urlPath === urlPath ? resource : undefined;
  return {
    result: current?.result,
    value: current?.value,
    isLoading: current?.isLoading ?? false,
    load,
    clear,
    /** Cancels the request, and keeps what has arrived. */
    stop: useCallback(() => stopCurrent.current?.(), []),
  };
}
