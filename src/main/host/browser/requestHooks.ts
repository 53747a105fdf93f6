/*
 * Translates between a request hook and the debugger's Fetch commands. The patterns decide which
 * requests pause; each paused one is put to the hook, and its decision becomes a single command
 * that continues or fails the request. Headers change form on the way in and out, between lists of
 * entries and objects.
 */
import type { Protocol } from 'devtools-protocol';
import type { HookedResponseHeaders, RequestHook, ResourceType } from '../hostTypes.ts';
import type { DebuggingSession } from './debuggingPipe.ts';

export function toResourceType(type: Protocol.Network.ResourceType): ResourceType {
  if (type === 'Document') return 'document';
  return type === 'Image' ? 'image' : 'other';
}

const mediaTypes = ['Image', 'Font', 'Media'] as const;

export function listHookPatterns({
  urlPatterns,
  includesMedia,
}: RequestHook): Protocol.Fetch.RequestPattern[] {
  // A pattern without a stage pauses before the request is sent, so each URL pattern is listed
  // twice to see the response as well. Media are paused before sending only.
  const patterns: Protocol.Fetch.RequestPattern[] = urlPatterns.flatMap((urlPattern) => [
    { urlPattern },
    { urlPattern, requestStage: 'Response' },
  ]);
  if (!includesMedia) return patterns;
  return [
    ...patterns,
    ...mediaTypes.map((resourceType) => ({ urlPattern: 'http*', resourceType })),
  ];
}

/** Lets a paused web request go on as the hook decides. Changed headers don't follow redirects. */
export async function applyRequestHook(
  session: DebuggingSession,
  paused: Protocol.Fetch.RequestPausedEvent,
  hook: RequestHook,
): Promise<void> {
  const { requestId, responseStatusCode: statusCode } = paused;
  const { url, method, headers: requestHeaders } = paused.request;
  const request = { url, method, resourceType: toResourceType(paused.resourceType) };
  // A status code exists only once a response has arrived, so it tells which of the two questions
  // to ask.
  const deciding =
    statusCode === undefined
      ? hook.onRequest({ ...request, requestHeaders })
      : hook.onResponse({ ...request, statusCode }, groupHeaders(paused.responseHeaders));
  // A hook that rejects blocks the request instead of letting it through.
  const decision = await deciding.catch(() => ({ cancel: true }) as const);

  if (!decision) {
    // Pictures in style sheets ignore the page's policy, and would tell a mail which program shows it.
    const hasReferrer = statusCode === undefined && 'Referer' in requestHeaders;
    // Headers left undefined keep the request as it is; a list replaces them, so the others are
    // passed along too.
    const headers = hasReferrer ? listHeaders({ ...requestHeaders, Referer: '' }) : undefined;
    await session.send('Fetch.continueRequest', { requestId, headers });
  } else if ('cancel' in decision) {
    await session.send('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
  } else if ('requestHeaders' in decision) {
    const headers = listHeaders(decision.requestHeaders);
    await session.send('Fetch.continueRequest', { requestId, headers });
  } else {
    await session.send('Fetch.continueResponse', {
      requestId,
      responseCode: statusCode,
      responseHeaders: listHeaders(decision.responseHeaders),
    });
  }
}

/**
 * Names become lower case and repeated headers are kept: two `Set-Cookie` entries become one
 * `set-cookie` with two values.
 */
function groupHeaders(entries: Protocol.Fetch.HeaderEntry[] = []): HookedResponseHeaders {
  const groups = Map.groupBy(entries, ({ name }) => name.toLowerCase());
  return Object.fromEntries(
    [...groups].map(([name, group]) => [name, group.map(({ value }) => value)]),
  );
}

/**
 * Takes single values as well as lists: `{ a: '1', b: ['2', '3'] }` gives three entries, and an
 * undefined value gives none.
 */
function listHeaders(headers: HookedResponseHeaders): Protocol.Fetch.HeaderEntry[] {
  return Object.entries(headers).flatMap(([name, values = []]) =>
    [values].flat().map((value) => ({ name, value })),
  );
}
