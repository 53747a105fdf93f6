/*
 * Runs sseRequest against a real HTTP server on the loopback address, so that a test decides when
 * bytes, endings and failures reach the client. openStream starts the server, opens a stream and
 * hands back the source along with a promise of the first request and response. A test then
 * answers through that response and polls the published value until it matches. Where the headers
 * already fail, no request is awaited.
 */
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import { err, ok } from 'corvane-err-utils';
import { expect, it, onTestFinished, vi } from 'vitest';
import { type SseRequest, sseRequest } from './sseRequest.ts';

async function openStream(options: Partial<SseRequest<string>> = {}) {
  // A promise settles once, so this keeps the first exchange and ignores later ones.
  const incoming = Promise.withResolvers<[IncomingMessage, ServerResponse]>();
  // Port 0 has the system pick a free port, which is known only after the listening event.
  const server = createServer((...exchange) => incoming.resolve(exchange)).listen(0, '127.0.0.1');
  // close() alone would wait for streams that a test leaves open.
  onTestFinished(() => void server.close().closeAllConnections());
  await once(server, 'listening');
  const address = server.address();

  let translation = '';
  const source = sseRequest<string>({
    url: `http://127.0.0.1:${typeof address === 'object' && address?.port}`,
    getHeaders: async () => ok({ Authorization: 'Bearer token' }),
    payload: { text: 'Guten Morgen' },
    logger: {},
    onHttpError: ({ status, responseText }) => ({ code: `http:${status}`, reason: responseText }),
    messageHandler(data) {
      // Covers the three outcomes of a handler: an error for 'bad', the end for text with a final
      // period, and otherwise an interim result that holds all the text so far.
      if (data === 'bad') return err({ code: 'ai:bad', reason: data });
      translation += data;
      return ok({ result: translation, isFinished: data.endsWith('.') });
    },
    ...options,
  });
  const expectValue = (value: object) =>
    vi.waitFor(() => expect(source.getValue()).toMatchObject(value));
  return { source, expectValue, incoming: incoming.promise };
}

const begin = (response: ServerResponse) =>
  response.writeHead(200, { 'content-type': 'text/event-stream' });

it('publishes a translation piece by piece and closes the request at its end', async () => {
  const { incoming, expectValue } = await openStream();
  const [request, response] = await incoming;
  expect(request.headers.authorization).toBe('Bearer token');
  expect(await text(request)).toBe('{"text":"Guten Morgen"}');
  // Listens before the last piece is written, because the close could otherwise happen before
  // anyone waits for it.
  const closed = once(response, 'close');

  // The second event is cut off before its blank line, so only 'Good' is published until the rest
  // arrives. The parser strips one of the two spaces after the colon, and the other separates the
  // words.
  begin(response).write('data: Good\n\ndata:  mor');
  await expectValue({ result: ok('Good'), isLoading: true });
  response.write('ning.\n\n');
  await expectValue({ result: ok('Good morning.'), isLoading: false });
  await closed;
});

it('ends the request when disposed, keeping the last result', async () => {
  const { source, incoming, expectValue } = await openStream();
  const [, response] = await incoming;
  begin(response).write('data: Good\n\n');
  await expectValue({ result: ok('Good') });

  const listener = vi.fn();
  source.subscribe(listener);
  source.dispose();
  // Checked before anything is awaited: dispose publishes synchronously, and exactly once.
  expect(listener).toHaveBeenCalledOnce();
  await once(response, 'close');
  expect(source.getValue()).toEqual({ result: ok('Good'), isLoading: false });
});

// Each row pairs the expected code with a response that causes it. The '<html>' row sends status
// 200 without a content type, and in the row that closes early the error replaces the interim
// 'Good'.
it.each<[string, (response: ServerResponse) => unknown]>([
  ['http:429', (response) => response.writeHead(429).end('Too many')],
  ['sse:connection-error', (response) => response.destroy()],
  ['sse:closed-before-finished', (response) => begin(response).end('data: Good\n\n')],
  ['sse:unexpected-content-type', (response) => response.end('<html>')],
  ['ai:bad', (response) => begin(response).write('data: bad\n\n')],
])('fails with %s', async (code, respond) => {
  const { incoming, expectValue } = await openStream();
  respond((await incoming)[1]);
  await expectValue({ result: { value: { code } }, isLoading: false });
});

it('fails with the error of its headers', async () => {
  const failure = err({ code: 'REQUEST_NOT_AUTH', reason: 'No token' });
  const { expectValue } = await openStream({ getHeaders: async () => failure });
  await expectValue({ result: failure, isLoading: false });
});
