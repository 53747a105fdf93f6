import { createHash } from 'node:crypto';
import { type EitherResult, GlobalErrCode, ok } from 'corvane-err-utils';
import { startTestServer, type TestReply, type TestServer } from 'corvane-httpclient/testing';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import {
  buildAuthTokenUrl,
  classifyRefreshFailure,
  completeLogin,
  generateCodeVerifierAndChallenge,
  getLoginInfo,
  isLoginReturnUrl,
  refreshDesktopAccessToken,
} from './index.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());
beforeEach(() => {
  server.requests.length = 0;
});

const client = { clientId: 'desktop', userAgent: 'Corvane/1' };
const issued = { access_token: 'acc3ss', refresh_token: 'r3fresh', expires_in: 7200 };
const secrets = /acc3ss|r3fresh|c0de|verifier=/;

/** Serves autodiscover, naming this server for everything, and the given token endpoint. */
function serve(extension: Record<string, string>, tokenReply: TestReply = { body: issued }) {
  const names = ['webmail-server', 'tamrix-coreapi', 'corvane-gateway', 'tamrix-sso'];
  const services = [...names, 'tamrix-httppush', 'tamrix-streamapi'].map((service) => ({
    service,
    url: server.url,
  }));
  server.respondWith(({ path }) =>
    path === '/autoDiscover' ? { body: { services, extension, site: 's' } } : tokenReply,
  );
}

async function begin(method: string) {
  const info = await getLoginInfo({
    ...client,
    autoDiscoverUrls: [`${server.url}/autoDiscover`],
    lang: 'en',
    method,
    email: 'clara@northmere.example',
    domain: 'northmere.example',
    idpProtocol: 'saml',
    deviceId: 'd1',
  });
  if (info.isErr()) throw new Error(info.value.reason);
  const { state, code_challenge, ...query } = Object.fromEntries(
    new URL(info.value.loginPage.url).searchParams,
  );
  return { info: info.value, state, code_challenge, query };
}

describe('an attempt to sign in', () => {
  const common = {
    response_type: 'code',
    code_challenge_method: 'S256',
    client_id: 'desktop',
    lang: 'en',
    device_id: 'd1',
    device_id_type: 'UUID',
  };

  it.each([
    [
      'email',
      'external',
      { email: 'clara@northmere.example' },
      { ui_login_method: 'email', email: 'clara@northmere.example' },
    ],
    [
      'pallwickQrCode',
      'inApp',
      { domain: 'northmere.example' },
      { ui_login_method: 'pallwick_qr_code' },
    ],
    [
      'domain',
      'inApp',
      { domain: 'northmere.example' },
      { domain: 'northmere.example', idp_protocol: 'saml' },
    ],
  ])('by %s opens %s', async (method, openType, requested, ownQuery) => {
    serve({ browserLoginEnable: 'true' });
    const { info, query } = await begin(method);
    expect(info.loginPage.openType).toBe(openType);
    expect(query).toEqual({ ...common, ...ownQuery });
    const { email, domain } = Object.fromEntries(new URLSearchParams(server.requests[0]?.body));
    expect({ email, domain }).toEqual({ email: undefined, domain: undefined, ...requested });
  });

  it('ends with tokens for the code, sent with the verifier of this attempt only', async () => {
    serve({});
    const first = await begin('email');
    const second = await begin('email');
    expect(first.state).not.toBe(second.state);
    expect(first.code_challenge).not.toBe(second.code_challenge);

    const returnUrl = `${server.url}/signedIn.html?code=c0de&state=${first.state}`;
    expect(isLoginReturnUrl(returnUrl)).toBe(true);
    expect(isLoginReturnUrl(first.info.loginPage.url)).toBe(false);
    expect(await completeLogin(first.info, returnUrl)).toEqual(
      ok({
        serverEntryPointAndConfig: first.info.serverEntryPointAndConfig,
        tokenInfo: { accessToken: 'acc3ss', refreshToken: 'r3fresh', expiresInSecond: 7200 },
      }),
    );
    const sent = server.requests.at(-1);
    const { code_verifier = '', ...fields } = Object.fromEntries(new URLSearchParams(sent?.body));
    expect(sent?.path).toBe('/oauth2/v2.0/token.json');
    expect(fields).toEqual({
      grant_type: 'authorization_code',
      client_id: 'desktop',
      code: 'c0de',
    });
    expect(code_verifier).toMatch(/^[\w-]{128}$/);
    const digest = createHash('sha256').update(code_verifier).digest('base64url');
    expect(digest).toBe(first.code_challenge);

    expect((await completeLogin(second.info, returnUrl)).value).toMatchObject({
      code: GlobalErrCode.AUTH_STATE_MISMATCH,
    });
  });

  it('fails with the reason that a user is told', async () => {
    serve({}, { status: 400, body: { error: 'invalid_grant', error_description: 'c0de is used' } });
    const { info, state } = await begin('email');
    const refused = await completeLogin(info, `corvane://login?code=c0de&state=${state}`);
    expect(refused.value).toMatchObject({
      code: GlobalErrCode.AUTH_AUTHCODE_GET_ACCESSTOKEN_FAILED,
      reason: expect.stringContaining('invalid_grant'),
    });
    expect(JSON.stringify(refused.value)).not.toMatch(secrets);

    serve({}, { fault: 'cut' });
    const cut = await completeLogin(info, `corvane://login?code=c0de&state=${state}`);
    expect(cut.value).toMatchObject({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR });

    const denied = await completeLogin(info, `corvane://login?error=denied&state=${state}`);
    expect(denied.value).toMatchObject({ code: GlobalErrCode.AUTH_STATUS_ERROR });

    serve({ OAuthEnable: 'false' });
    await expect(begin('email')).rejects.toThrow('unsupported auth type');
  });

  it('can send the verifier itself as the challenge', () => {
    const { codeVerifier, codeChallenge } = generateCodeVerifierAndChallenge('plain');
    expect(codeChallenge).toBe(codeVerifier);
  });
});

it.each([
  ['https://sso.example', 'https://sso.example/oauth2/v2.0/token.json'],
  ['https://sso.example/?a=1#b', 'https://sso.example/oauth2/v2.0/token.json'],
  ['https://sso.example/gate', 'https://sso.example/gate/oauth2/v2.0/token.json'],
  ['https://sso.example/gate/', 'https://sso.example/gate/oauth2/v2.0/token.json'],
])('finds the token endpoint of %s', (gateway, url) => {
  expect(buildAuthTokenUrl(gateway)).toBe(url);
});

describe('a failed renewal', () => {
  const classify = (stored: EitherResult<string>, ssoGateway: string | undefined = server.url) =>
    classifyRefreshFailure({
      accountId: 'clara@northmere.example',
      clientId: 'desktop',
      autoDiscoverUrls: [],
      lang: 'en',
      readRefreshToken: async () => stored,
      resolveSsoGateway: async () => ok({ ssoGateway }),
      refreshAccessToken: (request) => refreshDesktopAccessToken({ ...client, ...request }),
      now: () => 1000,
    });

  it.each<[string, TestReply, object]>([
    [
      'new tokens',
      { body: { ...issued, refresh_token: undefined } },
      {
        kind: 'recovered',
        tokenInfo: { accessToken: 'acc3ss', refreshToken: 'r3fresh', expireAtTimeStamp: 7201000 },
      },
    ],
    [
      'a refused credential',
      { status: 400, body: { error: 'invalid_grant' } },
      {
        kind: 'credential',
        error: { code: GlobalErrCode.AUTH_REFRESH_ACCESS_TOKEN_AUTH_FAILED },
      },
    ],
    [
      'refused parameters',
      { status: 400, body: { error: 'invalid_request' } },
      {
        kind: 'credential',
        error: { code: GlobalErrCode.AUTH_REFRESH_ACCESS_TOKEN_PARAMS_IS_INVALID },
      },
    ],
    ['a server error', { status: 500, body: issued }, { kind: 'network' }],
    ['a cut connection', { body: issued, fault: 'cut' }, { kind: 'network' }],
    ['half an answer', { body: '{"access_token":"acc3ss","refr' }, { kind: 'network' }],
    ['a page in between', { body: '<html>Please pay</html>' }, { kind: 'network' }],
  ])('that meets %s is told by its kind', async (_name, reply, expected) => {
    server.respondWith(() => reply);
    const outcome = await classify(ok('r3fresh'));
    expect(outcome).toMatchObject(expected);
    if (outcome.kind !== 'recovered') expect(JSON.stringify(outcome)).not.toMatch(secrets);
  });

  it('sends nothing without a stored token or a gateway', async () => {
    expect(await classify(ok(''))).toMatchObject({ kind: 'credential' });
    expect(await classify(ok('r3fresh'), '')).toMatchObject({
      kind: 'network',
      error: { code: GlobalErrCode.AUTH_REFRESH_TOKEN_EXPIRED },
    });
    expect(server.requests).toHaveLength(0);
  });
});
