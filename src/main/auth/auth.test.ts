/*
 * Checks how a failed login is explained to the user, how accounts are listed with their states,
 * and what follows when an access token cannot be renewed. The first tests feed describeLoginError
 * with errors made by hand and with one from a real TLS handshake. The last group runs the token
 * recovery against a local test server, with mocks in place of the window, the notifications and
 * the account instances. Its tests share these mocks, which are cleared before each, while every
 * call of recover starts with marks of its own.
 */
import { once } from 'node:events';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { setDefaultCACertificates } from 'node:tls';
import { type BasicError, type EitherResult, GlobalErrCode, ok } from 'corvane-err-utils';
import { startTestServer, type TestReply, type TestServer } from 'corvane-httpclient/testing';
import { refreshDesktopAccessToken } from 'corvane-login-sdk';
import { generate } from 'selfsigned';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { HostNotificationOptions } from '../host/index.ts';
import { LoginExpiredError } from '../service/accountInstance/index.ts';
import { createTranslation } from '../utils/translation.ts';
import { createAccountMarks } from './accountMarks.ts';
import type { AuthContext } from './authContext.ts';
import { describeLoginError } from './describeLoginError.ts';
import { listAccountInfos } from './listAccountInfos.ts';
import { createTokenRecovery } from './tokenRecovery.ts';

const clara = 'clara@northmere.example';
const { t } = createTranslation('en');

/**
 * The extra fields are spread last, so a row can add an httpStatus, a cause or allErrors to an
 * otherwise minimal error.
 */
const failure = (code: string, more: object = {}): BasicError => ({ code, reason: 'x', ...more });
const noHost = failure(GlobalErrCode.REQUEST_CANNOT_FIND_HOST);
/**
 * Has a text of its own and counts as unreachable only with a status such as 503, whereas noHost
 * counts as unreachable by its code alone.
 */
const unknown = failure(GlobalErrCode.AUTH_AUTODISCOVER_FAILED);

// Each row holds the error, the code expected back and a piece of the English sentence. The code
// may differ from the error's own: noHost with the attempts unknown and noHost comes back as
// unknown, the first attempt that is not merely unreachable. The full disk is recognised through
// the cause, before any text is looked up for the outer code.
it.each([
  ['an error with a text', unknown, unknown.code, 'No mail service'],
  ['a network without the service', noHost, noHost.code, "can't be reached"],
  ['a service that is down', { ...unknown, httpStatus: 503 }, unknown.code, "can't be reached"],
  [
    'the one that has answered',
    { ...noHost, allErrors: [unknown, noHost] },
    unknown.code,
    'No mail',
  ],
  ['the cause of another', failure('X', { cause: noHost }), noHost.code, "can't be reached"],
  [
    'mail that can not be encrypted',
    failure(GlobalErrCode.LOGIN_OLYM_SERVER_URL_IS_EMPTY),
    GlobalErrCode.LOGIN_OLYM_SERVER_URL_IS_EMPTY,
    'key server',
  ],
  [
    'a full disk',
    failure(GlobalErrCode.LOGIN_INIT_USER_DB_FAILED, { cause: { code: 'SQLITE_IOERR_SHMSIZE' } }),
    GlobalErrCode.IO_INSUFFICIENT_DISK_SPACE,
    "disk isn't full",
  ],
  ['anything else', failure('X'), 'X', "didn't work"],
])('tells a user of %s', (_name, error, code, sentence) => {
  expect(describeLoginError(error, t)).toEqual({
    code,
    message: expect.stringContaining(sentence),
  });
});

// One certificate ended a second ago, the other begins in an hour (3,600,000 ms), so both fail on
// their dates alone.
it.each([
  ['has expired', { notAfterDate: new Date(Date.now() - 1000) }],
  ['is not valid yet', { notBeforeDate: new Date(Date.now() + 3_600_000) }],
])('suspects the clock when the certificate of the service %s', async (_name, validity) => {
  // The key is renamed because "private" is a reserved word in modules.
  const { cert, private: key } = await generate(undefined, { keyType: 'ec', ...validity });
  // Makes the self-signed certificate its own authority. Otherwise the handshake would fail over
  // the unknown issuer, and the error would say nothing about dates. The call replaces the default
  // list instead of adding to it.
  setDefaultCACertificates([cert]);
  // Port 0 lets the system pick a free one, and "await using" closes the server even if an
  // expectation fails.
  await using service = createServer({ cert, key }).listen(0, '127.0.0.1');
  // Until the server listens, address() returns null and there is no port to read.
  await once(service, 'listening');
  const { port } = service.address() as AddressInfo;
  const endpoint = { authTokenUrl: `https://127.0.0.1:${port}`, clientId: 'test', userAgent: 'x' };
  const renewed = await refreshDesktopAccessToken({ ...endpoint, refreshToken: 'x' });
  // Had the renewal succeeded, the left side would be false and the comparison would fail.
  expect(renewed.isErr() && describeLoginError(renewed.value, t)).toEqual({
    code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR,
    message: expect.stringContaining("this computer's date and time"),
  });
});

it('lists each account with how it is doing', async () => {
  const marks = createAccountMarks();
  const mark = { code: 'X', message: 'x' };
  // The two accounts are marked in opposite orders, so the expected states show that the later
  // mark replaces the earlier one. The capitals in the second call show that the case of an
  // address does not matter.
  marks.markReauthRequired('both@x.example', mark);
  marks.markOffline('BOTH@x.example', mark);
  marks.markOffline('refused@x.example', mark);
  marks.markReauthRequired('refused@x.example', mark);
  const stored = (name: string, retainedOnly = false) => ({
    email: `${name}@x.example`,
    name,
    retainedOnly,
  });
  // The account "left" is stored ahead of these but is retained only. That "runs" still gets
  // displayOrder 0 shows that such accounts are dropped before the numbering.
  const all = ['runs', 'both', 'refused', 'idle', 'starts'].map((name) => stored(name));
  const listed = await listAccountInfos({
    marks,
    t,
    stores: {
      accountRepository: { findByType: async () => ok([stored('left', true), ...all]) },
    } as unknown as AuthContext['stores'],
    accounts: {
      listAccountInfos: () => [
        { accountId: 'runs@x.example', displayName: 'Ann', avatarAddr: 'a.png' },
      ],
      // A promise that never settles stands for an instance that is still starting. Awaiting it in
      // the listing would hang this test.
      getInstance: (email: string) =>
        email === 'starts@x.example' ? new Promise(() => undefined) : undefined,
    } as unknown as AuthContext['accounts'],
  });
  // The array must match in length and order as well, which also proves that "left" is absent.
  expect(listed.value).toMatchObject([
    { displayOrder: 0, displayName: 'Ann', avatarAddr: 'a.png', status: 'ready' },
    { displayOrder: 1, displayName: 'both', status: 'offline', reauthReasonCode: 'X' },
    { displayName: 'refused', status: 'reauth_required' },
    { displayName: 'idle', reauthReasonCode: 'ACCOUNT_REAUTH_REQUIRED' },
    { displayName: 'starts', status: 'offline' },
  ]);
});

describe('an account whose access token cannot be renewed', () => {
  let server: TestServer;
  beforeAll(async () => {
    server = await startTestServer();
  });
  afterAll(() => server.stop());
  let lifecycle: AbortController;
  beforeEach(() => {
    // An aborted controller stays aborted, so each test needs a new one.
    lifecycle = new AbortController();
    vi.clearAllMocks();
  });

  const disposeInstance = vi.fn(async () => undefined);
  const deleteRefreshToken = vi.fn(async (): Promise<EitherResult<undefined>> => ok());
  const requestClassicRelogin = vi.fn();
  // The unused parameter gives the mock its argument type, so that a test can read the body and
  // onClick of the last call.
  const showNotification = vi.fn(async (_options: HostNotificationOptions) => undefined);
  const showWindow = vi.fn(async () => undefined);

  // Runs one recovery for the account and returns its result with the status of the mark that
  // remains. The defaults describe the case that leads to a notification when the login is
  // refused: marked offline, home page open, window not visible.
  async function recover(
    reply: TestReply,
    {
      isOnClassicHomePage = false,
      release = (): void => undefined,
      markBefore = 'offline',
      isOnHomePage = true,
      isVisible = false,
      refreshToken = 'r3fresh',
    }: {
      isOnClassicHomePage?: boolean;
      release?: () => void;
      markBefore?: 'offline' | 'reauth_required' | 'none';
      isOnHomePage?: boolean;
      isVisible?: boolean;
      refreshToken?: string;
    } = {},
  ) {
    const names = ['webmail-server', 'tamrix-coreapi', 'corvane-gateway', 'tamrix-sso'];
    const services = [...names, 'tamrix-httppush', 'tamrix-streamapi'].map((service) => ({
      service,
      url: server.url,
    }));
    // Anything but the autodiscover path is taken for the renewal. The release callback runs once
    // that request has arrived and before it is answered, so a test can abort halfway.
    server.respondWith(({ path }) => {
      if (path === '/autoDiscover') return { body: { services } };
      release();
      return reply;
    });
    const marks = createAccountMarks();
    const mark = { code: 'X', message: 'x' };
    if (markBefore === 'offline') marks.markOffline(clara, mark);
    if (markBefore === 'reauth_required') marks.markReauthRequired(clara, mark);
    const recoverAccountToken = createTokenRecovery({
      accounts: { disposeInstance } as unknown as AuthContext['accounts'],
      host: { showNotification },
      mainWindow: {
        getHostWindow() {
          // While the application starts, asking for the window throws.
          if (!isOnHomePage) throw new Error('there is no window yet');
          return { isVisible: () => isVisible, isFocused: () => true };
        },
        show: showWindow,
      },
      client: {} as AuthContext['client'],
      stores: {} as AuthContext['stores'],
      marks,
      t,
      getLanguage: () => 'en',
      announceAccountList: vi.fn(),
      isOnHomePage: () => isOnHomePage,
      isOnClassicHomePage: () => isOnClassicHomePage,
      requestClassicRelogin,
    });
    const credentials = {
      accountId: clara,
      getAutoDiscoverUrls: async () => [`${server.url}/autoDiscover`],
      getRefreshToken: async () => ok(refreshToken),
      deleteRefreshToken,
    };
    const outcome = await recoverAccountToken(lifecycle.signal, credentials);
    return { outcome, status: marks.find(clara)?.status };
  }

  // With this code, OAuth says that the refresh token itself is no longer accepted. A 503 says
  // nothing about the token, so only this reply may end the login.
  const refusal = { status: 400, body: { error: 'invalid_grant' } };

  it('goes on when a second try succeeds', async () => {
    const body = { access_token: 'a', refresh_token: 'r', expires_in: 60 };
    const { outcome, status } = await recover({ body });
    expect(outcome.value).toMatchObject({ accessToken: 'a', refreshToken: 'r' });
    // The account was marked offline before, so success has to remove the mark.
    expect(status).toBeUndefined();
  });

  it('keeps its login while the service fails', async () => {
    const { outcome, status } = await recover({ status: 503, body: {} });
    expect(outcome.isErr()).toBe(true);
    expect(status).toBe('offline');
    expect(deleteRefreshToken).not.toHaveBeenCalled();
  });

  it('ends and requests a new login when the service refuses this one', async () => {
    const { outcome, status } = await recover(refusal);
    expect(outcome.value).toMatchObject({ code: GlobalErrCode.AUTH_REFRESH_TOKEN_EXPIRED });
    expect(status).toBe('reauth_required');
    expect(deleteRefreshToken).toHaveBeenCalled();
    expect(disposeInstance).toHaveBeenCalledWith(clara, new LoginExpiredError());
    expect(requestClassicRelogin).not.toHaveBeenCalled();

    // The mocks are not cleared between the two runs: the single disposal counted below is that of
    // the first, so the classic home page keeps its instance here.
    await recover(refusal, { isOnClassicHomePage: true });
    expect(requestClassicRelogin).toHaveBeenCalledWith(clara, lifecycle.signal);
    expect(disposeInstance).toHaveBeenCalledTimes(1);
  });

  // The number is how many notifications are expected. The mark and the disposal are checked in
  // every row, since they must not depend on whether the user is told.
  it.each([
    ['once it has run', { markBefore: 'none' }, 1],
    ['once its service is back', {}, 1],
    ['not again', { markBefore: 'reauth_required' }, 0],
    ['not while the user sees it in the window', { isVisible: true }, 0],
    ['not while the application starts', { markBefore: 'none', isOnHomePage: false }, 0],
    ['not if that was before this start', { markBefore: 'none', refreshToken: '' }, 0],
  ] as const)('says on the desktop that it was signed out: %s', async (_name, options, count) => {
    const { status } = await recover(refusal, options);
    expect(status).toBe('reauth_required');
    expect(disposeInstance).toHaveBeenCalled();
    expect(showNotification).toHaveBeenCalledTimes(count);
    if (count === 0) return;
    const notification = showNotification.mock.lastCall?.[0];
    expect(notification?.body).toBe(`Your sign-in has expired. Sign in again as ${clara}.`);
    notification?.onClick?.();
    expect(showWindow).toHaveBeenCalled();
  });

  it('changes nothing once it is released, but hands over what it has renewed', async () => {
    // Aborts while the renewal is under way, after the server has received it.
    const release = () => lifecycle.abort();
    const refused = await recover(refusal, { release });
    expect(refused.outcome.value).toMatchObject({
      code: GlobalErrCode.AUTH_TOKEN_MANAGER_DESTROYED,
    });
    lifecycle = new AbortController();
    const body = { access_token: 'a', refresh_token: 'r', expires_in: 60 };
    const renewed = await recover({ body }, { release });
    expect(renewed.outcome.value).toMatchObject({ refreshToken: 'r' });
    // Even the successful renewal leaves the mark as it was, because the account has been released
    // by then.
    expect([refused.status, renewed.status]).toEqual(['offline', 'offline']);
    expect(deleteRefreshToken).not.toHaveBeenCalled();
  });
});
