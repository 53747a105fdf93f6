/*
 * Opens the server-sent event request for a translation and exposes it as an observable of state,
 * loading flag and transport error. The factory binds the account and origin once; the function it
 * returns opens a separate stream for each payload. The message handler builds the state from
 * frames, and `createMailTranslateStream` mirrors it, adding the outcome for a lost connection,
 * which no frame can report.
 */
import { type SseRequest, type SseSource, sseRequest } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import { streamPaths } from 'corvane-interface';
import { observable, type ReadonlyObservable, type TranslationSegment } from 'corvane-utils';
import { createStreamHeaders, type StreamAccount } from '#web/service/eventStream/index.ts';
import { resolveMailTranslateHttpError } from './mailTranslateFrame.ts';
import {
  createMailTranslateMessageHandler,
  createMailTranslateState,
  type MailTranslateState,
  reduceMailTranslateState,
} from './mailTranslateState.ts';

export interface MailTranslateRequest {
  sourceLanguage: string;
  targetLanguage: string;
  isHtml: boolean;
  segments: readonly TranslationSegment[];
}

export interface MailTranslateStreamValue {
  state: MailTranslateState;
  isLoading: boolean;
  /** Why the transport failed. */
  error?: BasicError;
}

export type MailTranslateStream = ReadonlyObservable<MailTranslateStreamValue> & {
  dispose: () => void;
};

export function createMailTranslateStreamClient({
  apiOrigin,
  logger = {},
  ...account
}: StreamAccount & { apiOrigin: string; logger?: SseRequest<unknown>['logger'] }) {
  const getHeaders = createStreamHeaders(account);
  return (payload: MailTranslateRequest): MailTranslateStream => {
    // The handler and the initial state share this list, because completeness is judged by
    // comparing what was received with it.
    const ids = payload.segments.map(({ segmentId }) => segmentId);
    const source = sseRequest({
      url: apiOrigin + streamPaths.mailTranslation,
      payload,
      getHeaders,
      logger,
      onHttpError: resolveMailTranslateHttpError,
      messageHandler: createMailTranslateMessageHandler(ids),
    });
    return createMailTranslateStream(source, ids);
  };
}

function createMailTranslateStream(
  source: SseSource<MailTranslateState>,
  ids: readonly string[],
): MailTranslateStream {
  const value = observable<MailTranslateStreamValue>({
    state: createMailTranslateState(ids),
    isLoading: true,
  });

  function follow() {
    const { result, isLoading } = source.getValue();
    const { state } = value.getValue();
    // Before the first result there is only the loading flag to pass on, so the present state is
    // kept.
    if (!result) value.setValue({ state, isLoading });
    else if (result.isOk()) value.setValue({ state: result.value, isLoading });
    else {
      // Segments that have arrived survive a failure. If the state was already completed, the
      // reducer returns it unchanged, so its outcome stays and only `error` is added.
      const aborted = reduceMailTranslateState(state, { kind: 'connectionLost' });
      value.setValue({ state: aborted, isLoading, error: result.value });
    }
  }

  // Copies what the source holds already; the subscription then brings the later changes.
  follow();
  const unsubscribe = source.subscribe(follow);
  return {
    getValue: value.getValue,
    subscribe: value.subscribe,
    dispose() {
      // In this order, the final loading flag still arrives.
      source.dispose();
      unsubscribe();
    },
  };
}
