/*
 * Turns change notices into pushed data for two kinds of clients. `subscribe` keeps a response
 * open and writes binary frames, gathering notices that arrive together. The two polls differ only
 * in how they identify the account and wrap the reply; both wait in `waitForEvents` for a named
 * event or the timeout. Frames carry mail, folder and tag changes, polls carry only events.
 */
import { PassThrough } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import type { ServiceRequest } from '../http/ServiceRequest.ts';
import { json, type ServiceResponse, text } from '../http/ServiceResponse.ts';
import type { Notice } from '../push/ChangeNotices.ts';
import { PushMessage, PushReturnCode, pushFrame } from '../push/pushFrame.ts';
import { type ServiceContext, signedInAccount } from '../ServiceContext.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/**
 * In milliseconds, two minutes; a longer `timeout` is cut to this.
 */
const longestWait = 120_000;

/** Pushes changes at once: to the main process over an open response, to pages by long poll. */
export const push: ServiceInterface = (context) => [
  { method: 'POST', path: '/subscribe/v1', handle: (request) => subscribe(context, request) },
  { method: 'GET', path: '/push/wait', handle: (request) => pollWithSession(context, request) },
  { method: 'GET', path: '/push/v2/wait', handle: (request) => pollWithToken(context, request) },
];

async function subscribe(
  context: ServiceContext,
  request: ServiceRequest,
): Promise<ServiceResponse> {
  const { accessToken } = await request.parameters();
  const email = context.tokens.ownerOf(String(accessToken));
  const body = new PassThrough();
  // A bad token is reported in the acknowledgement frame, after which the stream ends, and not by
  // an HTTP status.
  if (email === undefined) {
    body.end(pushFrame(PushMessage.ConnectAck, PushReturnCode.InvalidToken));
    return { body };
  }
  // Written before subscribing, so the acknowledgement is the first frame.
  body.write(pushFrame(PushMessage.ConnectAck, PushReturnCode.Success));

  let gathered: Notice[] = [];
  const unsubscribe = context.notices.subscribe(email, (notice) => {
    if (notice.kind === 'disconnect') body.end();
    // `push` returns the new length, so only the first notice of a group schedules the write.
    // Three notices in one turn of the event loop make one flush, not three.
    if (gathered.push(notice) > 1) return;
    setImmediate(() => {
      // A disconnect notice or a departed client may have ended the stream since the flush was
      // scheduled.
      if (!body.writable) return;
      for (const message of toMessages(email, gathered)) {
        body.write(pushFrame(PushMessage.BusinessMessage, 0, message));
      }
      // Emptying the list lets the next notice be a first one again; otherwise no later flush
      // would be scheduled.
      gathered = [];
    });
  });
  body.once('close', unsubscribe);
  return { body };
}

/** One message for all folders whose mail changed, one for the folder list, one for the tags. */
function toMessages(email: string, notices: Notice[]) {
  // Mail notices for folders 5, 5 and 7 give one `MailChange` whose `folders` hold 5 and 7. Other
  // kinds add no folder, but their messages carry the same list.
  const changed = notices.flatMap((notice) => (notice.kind === 'mail' ? notice.folderId : []));
  const folders = [...new Set(changed)].map((folderId) => ({ folderId }));
  const has = (kind: Notice['kind']) => notices.some((notice) => notice.kind === kind);
  const types = [
    ...(has('mail') ? ['MailChange'] : []),
    ...(has('folder') ? ['FolderChange'] : []),
    ...(has('tag') ? ['TagChange'] : []),
  ];
  return types.map((type) => ({ type, email, loginEmail: email, fp: '', data: { folders } }));
}

/** The older long poll, authenticated by the session key and usually wrapped as JSONP. */
async function pollWithSession(
  context: ServiceContext,
  { url: { searchParams: query } }: ServiceRequest,
): Promise<ServiceResponse> {
  const { account: email, sessionId } = JSON.parse(query.get('data') ?? '{}');
  const account = context.accounts.find(String(email));
  if (!account || account.secret !== sessionId) return notSignedIn();
  const response = JSON.stringify(await waitForEvents(context, account.email, query));
  const callback = query.get('callback');
  // With `callback=cb` and no events the text is `cb({"events":[]});`.
  return callback === null
    ? text(response)
    : text(`${callback}(${response});`, 200, 'text/javascript');
}

async function pollWithToken(
  context: ServiceContext,
  request: ServiceRequest,
): Promise<ServiceResponse> {
  const account = signedInAccount(context, request);
  if (!account) return notSignedIn();
  return json(await waitForEvents(context, account.email, request.url.searchParams));
}

async function waitForEvents({ notices }: ServiceContext, email: string, query: URLSearchParams) {
  // Without a `timeout` the poll waits 0 ms and returns almost at once.
  const timeout = Math.min(Number(query.get('timeout') ?? 0), longestWait);
  const ended = new AbortController();
  const events: string[] = [];
  const unsubscribe = notices.subscribe(email, (notice) => {
    if (notice.kind === 'event') events.push(notice.name);
    // The first event ends the wait; notices of other kinds do not.
    if (events.length === 1) ended.abort();
  });
  // Aborting rejects the wait, and the catch makes that end like a timeout. With `ref: false` a
  // pending poll does not keep the process running.
  await wait(timeout, undefined, { signal: ended.signal, ref: false }).catch(() => undefined);
  unsubscribe();
  return { events };
}

function notSignedIn(): ServiceResponse {
  return json({ message: 'Please sign in again.' }, 401);
}
