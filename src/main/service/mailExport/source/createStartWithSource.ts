/*
 * Hands a task a set of request functions that stay usable when its account is replaced after a
 * new sign-in. Each of them goes through read, which sends to the current account and, if that
 * one's sign-in has expired, waits for signIn and sends again. follow sets the current account and
 * listens for its end, which either starts the wait for a sign-in or aborts the task. The
 * completed controller stops the listening and the waiting once the task has settled.
 */
import { once } from 'node:events';
import {
  type BasicError,
  type EitherResult,
  err,
  GlobalErrCode,
  isSignedOut,
  isTokenRefused,
  ok,
} from 'corvane-err-utils';
import type { CoreApiHttpClient } from 'corvane-incremental-sync';
import { ExponentialBackOff } from 'corvane-utils';
import {
  type AccountInstance,
  type AccountInstancesController,
  LoginExpiredError,
} from '../../accountInstance/index.ts';

export interface MailExportSourceContext
  extends Pick<
    AccountInstance,
    | 'accountId'
    | 'serverInfo'
    | 'accessTokenManager'
    | 'requestClient'
    | 'getMailAttachmentContentStream'
  > {
  coreApiHttpClient: CoreApiHttpClient;
}

/**
 * start is called after the account has been found running, and not at all if an error is
 * returned. abort receives the reason the account ended with, or undefined if the user has signed
 * out.
 */
export type StartWithSource = (task: {
  email: string;
  signal: AbortSignal;
  abort(reason: unknown): void;
  start(context: MailExportSourceContext): { taskId: string; completion: Promise<void> };
}) => Promise<EitherResult<{ taskId: string }>>;

/**
 * Starts a task on a running account, and aborts it when that account ends. If its sign-in has expired,
 * the task waits for the next one instead.
 */
export function createStartWithSource(
  accounts: Pick<AccountInstancesController, 'getInstance'>,
  hasUserSignedOut: (email: string) => Promise<boolean>,
): StartWithSource {
  return async ({ email, signal, abort, start }) => {
    const entry = accounts.getInstance(email);
    if (!entry) return notRegistered(`Export account instance is not registered: ${email}`);
    const instance = await entry;
    if (instance.isErr()) return instance;
    // The account can be released or replaced while its entry is awaited, so the entry must still
    // be the registered one. From here to follow nothing is awaited, so the account cannot end
    // unnoticed in between: a listener added to an aborted signal is never called.
    if (accounts.getInstance(email) !== entry || instance.value.lifecycleSignal.aborted) {
      return notRegistered(`Export account instance has been released: ${email}`);
    }
    const completed = new AbortController();
    let account = instance.value;
    let signIn: Promise<void> | undefined;

    function follow(next: AccountInstance) {
      account = next;
      const { lifecycleSignal } = next;
      function onEnd() {
        if (hasExpired(next)) signIn = waitForSignIn();
        else abort(lifecycleSignal.reason);
      }
      lifecycleSignal.addEventListener('abort', onEnd, { signal: completed.signal });
    }

    async function waitForSignIn() {
      const backOff = new ExponentialBackOff({ baseTimeFactor: 250, maxIntervalTime: 4000 });
      const ended = AbortSignal.any([signal, completed.signal]);
      while (!ended.aborted) {
        const next = await accounts.getInstance(email);
        // The expired account may still be registered, so an aborted one is passed over and looked
        // up again after the back-off.
        if (next?.isOk() && !next.value.lifecycleSignal.aborted) return follow(next.value);
        if (await hasUserSignedOut(email)) return abort(undefined);
        await backOff.waitBackOff(ended);
      }
    }

    /** Sends a request again that has failed because of an expired sign-in. */
    async function read<T>(
      request: (account: AccountInstance) => Promise<EitherResult<T>>,
    ): Promise<EitherResult<T>> {
      for (;;) {
        // account can change while the request is under way. The checks below must concern the
        // account that sent it: if that one has expired and a new one is already followed, signIn
        // has settled and the request is repeated at once.
        const sender = account;
        const response = await request(sender);
        if (response.isOk() || signal.aborted) return response;
        // The account still runs, but its login is refused. The response is held back until the
        // account or the task ends, so the task does not fail while the user can still sign in
        // again.
        if (!hasExpired(sender) && (await isLoginRefused(sender, response.value))) {
          await whenAborted(AbortSignal.any([signal, sender.lifecycleSignal]));
        }
        // Errors other than an expired sign-in go back to the caller, as does the last response of
        // an aborted task.
        if (!hasExpired(sender) || signal.aborted) return response;
        await signIn;
      }
    }

    follow(account);
    const { taskId, completion } = start({
      accountId: account.accountId,
      serverInfo: account.serverInfo,
      accessTokenManager: {
        getAccessToken: () => read((one) => one.accessTokenManager.getAccessToken()),
        refreshAccessToken: (refused) =>
          read((one) => one.accessTokenManager.refreshAccessToken(refused)),
      },
      requestClient: {
        request: (key, parameters) => read((one) => one.requestClient.request(key, parameters)),
      },
      coreApiHttpClient: {
        get: (...request) => read((one) => one.coreApiHttpClient.get(...request)),
      },
      // What is repeated is the opening of the stream. If the stream breaks after it was handed
      // over, read no longer notices.
      getMailAttachmentContentStream: (...request) =>
        read((one) => one.getMailAttachmentContentStream(...request)),
    });
    void completion.finally(() => completed.abort());
    return ok({ taskId });
  };
}

const hasExpired = ({ lifecycleSignal }: AccountInstance) =>
  lifecycleSignal.reason instanceof LoginExpiredError;

/** The only account of a window runs on until its user agrees to sign in again. */
async function isLoginRefused(account: AccountInstance, error: BasicError): Promise<boolean> {
  if (!isTokenRefused(error) && !isSignedOut(error)) return false;
  // A refused access token alone proves little, so a refresh decides. If it succeeds, or fails for
  // another reason, the result is false and read returns the original error without sending again.
  const renewed = await account.accessTokenManager.refreshAccessToken();
  return renewed.isErr() && renewed.value.code === GlobalErrCode.AUTH_REFRESH_TOKEN_EXPIRED;
}

async function whenAborted(signal: AbortSignal): Promise<void> {
  // The abort event fires once, so waiting for it on a signal that is already aborted would never
  // end.
  if (!signal.aborted) await once(signal, 'abort');
}

function notRegistered(reason: string) {
  return err({ code: GlobalErrCode.DESKTOP_ACCOUNT_INSTANCE_NOT_REGISTERED, reason });
}
