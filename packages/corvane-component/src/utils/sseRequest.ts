/*
 * Sends one request, reads its response as server-sent events and keeps the latest outcome in an
 * observable. The work starts with the call, not with the first subscriber. readStream reports
 * interim results through a callback and resolves to the final one, while sseRequest owns the
 * state and the abort signal that both share. Completion, failure and disposal all go through end,
 * which takes effect once.
 */
import { type BasicError, type EitherResult, err, ok } from 'corvane-err-utils';
import { observable, type ReadonlyObservable } from 'corvane-utils';
import { EventSourceParserStream } from 'eventsource-parser/stream';

/**
 * Failures found here. HTTP errors, header errors and handler errors keep the codes that the
 * caller gave them.
 */
export const SseErrorCode = {
  Connection: 'sse:connection-error',
  ClosedEarly: 'sse:closed-before-finished',
  UnexpectedContentType: 'sse:unexpected-content-type',
} as const;

/**
 * The result is missing until the first message is handled. While isLoading is true, a result is
 * an interim one.
 */
export type SseValue<T> = { result?: EitherResult<T>; isLoading: boolean };
export type SseSource<T> = ReadonlyObservable<SseValue<T>> & { dispose: () => void };
/**
 * The result replaces the one before it, so a handler that receives pieces has to join them
 * itself.
 */
export type SseMessageHandler<T> = (
  data: string,
) => EitherResult<{ result: T; isFinished: boolean }>;

export interface SseRequest<T> {
  url: string;
  /** POST unless given. */
  method?: 'GET' | 'POST';
  getHeaders: () => Promise<EitherResult<Record<string, string>>>;
  /** Sent as a JSON body. */
  payload?: object;
  logger: { error?: (message: string, error: BasicError) => void };
  onHttpError: (response: { status: number; responseText: string }) => BasicError;
  /** An Err ends the stream with that error. */
  messageHandler: SseMessageHandler<T>;
}

const EventStreamContentType = 'text/event-stream';

/**
 * Opens a stream of server-sent events and publishes the handler's latest result. It never
 * reconnects, because the service would do the work again.
 */
export function sseRequest<T>(request: SseRequest<T>): SseSource<T> {
  const state = observable<SseValue<T>>({ isLoading: true });
  const connection = new AbortController();

  // Without an argument, as on disposal, the last published result stays.
  function end(result = state.getValue().result) {
    // The aborted signal doubles as the mark that the stream has ended. Aborting makes a pending
    // fetch or read reject, which leads here again and must not overwrite the result.
    if (connection.signal.aborted) return;
    // Also needed after success: a handler can finish while the server still holds the response
    // open.
    connection.abort();
    if (result?.isErr()) request.logger.error?.('The event stream failed', result.value);
    state.setValue({ result, isLoading: false });
  }

  const publish = (result: T) => state.setValue({ result: ok(result), isLoading: true });
  // A rejection of any step, including an exception from getHeaders or messageHandler, ends up as
  // a connection error with its cause.
  readStream(request, connection.signal, publish).then(end, (cause: unknown) =>
    end(err({ code: SseErrorCode.Connection, reason: 'The event stream broke off.', cause })),
  );

  return { getValue: state.getValue, subscribe: state.subscribe, dispose: () => end() };
}

/** Resolves to the final result. */
async function readStream<T>(
  { url, method = 'POST', getHeaders, payload, onHttpError, messageHandler }: SseRequest<T>,
  signal: AbortSignal,
  publish: (result: T) => void,
): Promise<EitherResult<T>> {
  const headers = await getHeaders();
  if (headers.isErr()) return headers;
  // Headers ignores the case of names, so the values set below replace the caller's instead of
  // standing beside them.
  const requestHeaders = new Headers(headers.value);
  requestHeaders.set('accept', EventStreamContentType);
  if (payload) requestHeaders.set('content-type', 'application/json');
  // Stays undefined without a payload, since fetch rejects a GET request that has a body.
  const body = payload && JSON.stringify(payload);
  const response = await fetch(url, { method, signal, headers: requestHeaders, body });
  if (!response.ok) {
    return err(onHttpError({ status: response.status, responseText: await response.text() }));
  }
  const contentType = response.headers.get('content-type');
  // Compares only the beginning, because parameters such as '; charset=utf-8' may follow.
  if (!response.body || !contentType?.startsWith(EventStreamContentType)) {
    return err({
      code: SseErrorCode.UnexpectedContentType,
      reason: `Expected an event stream, got ${contentType}.`,
    });
  }

  const events = response.body
    .pipeThrough(new TextDecoderStream())
    .pipeThrough(new EventSourceParserStream())
    .getReader();
  for (let event = await events.read(); !event.done; event = await events.read()) {
    // An event that was already buffered can arrive after disposal. Publishing it would set
    // isLoading back to true.
    signal.throwIfAborted();
    const handled = messageHandler(event.value.data);
    if (handled.isErr()) return handled;
    // Returned rather than published, so that the final result appears together with isLoading
    // false.
    if (handled.value.isFinished) return ok(handled.value.result);
    publish(handled.value.result);
  }
  return err({ code: SseErrorCode.ClosedEarly, reason: 'The stream closed before it finished.' });
}
