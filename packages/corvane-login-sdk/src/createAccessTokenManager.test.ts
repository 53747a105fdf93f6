import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  requestWithTokenRefresh,
  WebMailServerHttpClientWithAccessToken,
} from 'corvane-httpclient';
import { startTestServer } from 'corvane-httpclient/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type AccessTokenInfo, createAccessTokenManager } from './index.ts';

const minutes = 60 * 1000;

/** Returns the tokens "t1", "t2" … with one lifetime. */
function tokenSource(lifetime: number) {
  let count = 0;
  return vi.fn(async () => {
    count += 1;
    return ok<AccessTokenInfo>({
      accessToken: `t${count}`,
      expireAtTimeStamp: Date.now() + lifetime,
    });
  });
}

describe('over time', () => {
  beforeEach(() => {
    vi.useFakeTimers();
  });
  afterEach(() => {
    vi.useRealTimers();
  });

  it.each([
    ['2 hours', 120 * minutes, 110 * minutes],
    ['25 minutes', 25 * minutes, 20 * minutes],
    ['5 minutes', 5 * minutes, 20 * minutes],
    ['no time at all', -60 * minutes, 20 * minutes],
    ['longer than a timer can wait', 60 * 24 * 60 * minutes, 2 ** 31 - 1],
  ])('renews a token that lives %s ahead of its end', async (_name, lifetime, renewedAfter) => {
    const getNewAccessToken = tokenSource(lifetime);
    const initialAccessTokenInfo = {
      accessToken: 't0',
      expireAtTimeStamp: Date.now() + lifetime,
    };
    const { accessTokenManager, dispose } = createAccessTokenManager({
      initialAccessTokenInfo,
      getNewAccessToken,
    });
    await vi.advanceTimersByTimeAsync(renewedAfter - 1);
    expect(await accessTokenManager.getAccessToken()).toEqual(ok('t0'));
    expect(getNewAccessToken).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(await accessTokenManager.getAccessToken()).toEqual(ok('t1'));
    expect(getNewAccessToken).toHaveBeenCalledOnce();
    dispose();
    expect(vi.getTimerCount()).toBe(0);
  });

  it('serves the old token while renewals fail, and queries again once it has ended', async () => {
    const failure = err({ code: GlobalErrCode.REQUEST_TIMEOUT, reason: 'slow' });
    const getNewAccessToken = vi.fn(async () => failure);
    const initialAccessTokenInfo = {
      accessToken: 't0',
      expireAtTimeStamp: Date.now() + 40 * minutes,
    };
    const { accessTokenManager } = createAccessTokenManager({
      initialAccessTokenInfo,
      getNewAccessToken,
    });
    await vi.advanceTimersByTimeAsync(39 * minutes);
    expect(await accessTokenManager.getAccessToken()).toEqual(ok('t0'));
    expect(getNewAccessToken).toHaveBeenCalledTimes(1);
    await vi.advanceTimersByTimeAsync(2 * minutes);
    expect(await accessTokenManager.getAccessToken()).toBe(failure);
    expect(await accessTokenManager.getAccessToken()).toBe(failure);
    expect(getNewAccessToken).toHaveBeenCalledTimes(3);
  });

  it('starts nothing for a released account, even when a renewal ends after it', async () => {
    const getNewAccessToken = tokenSource(120 * minutes);
    const { accessTokenManager, dispose } = createAccessTokenManager({ getNewAccessToken });
    const late = accessTokenManager.getAccessToken();
    dispose();
    expect(await late).toEqual(ok('t1'));
    expect(vi.getTimerCount()).toBe(0);
    expect((await accessTokenManager.refreshAccessToken()).value).toMatchObject({
      code: GlobalErrCode.AUTH_TOKEN_MANAGER_DESTROYED,
    });
    expect(getNewAccessToken).toHaveBeenCalledOnce();
  });
});

describe('twenty requests at once, whose token the service refuses', () => {
  it.each([
    ['each is repeated once after one renewal', 't1', 1],
    ['each fails after one repeat when the new token is refused as well', 'none', undefined],
  ])('%s', async (_name, acceptedToken, response) => {
    let requested = 0;
    const server = await startTestServer(async ({ headers }) => {
      requested += 1;
      // Some refusals arrive long after others have brought the new token.
      if (requested % 2 === 0) await new Promise((resolve) => setTimeout(resolve, 50));
      const isAccepted = headers.authorization === `Bearer ${acceptedToken}`;
      return { body: isAccepted ? { status: 0, data: 1 } : { status: 6 } };
    });
    const getNewAccessToken = tokenSource(120 * minutes);
    const { accessTokenManager, dispose } = createAccessTokenManager({
      initialAccessTokenInfo: { accessToken: 't0', expireAtTimeStamp: Date.now() },
      getNewAccessToken,
    });
    const client = new WebMailServerHttpClientWithAccessToken({
      apiPrefix: server.url,
      accessTokenManager,
    });
    const steps: string[] = [];
    const results = await Promise.all(
      Array.from({ length: 20 }, () =>
        requestWithTokenRefresh(
          accessTokenManager,
          () => client.post('ajax/mail/loadMail.txt'),
          (step) => steps.push(step),
        ),
      ),
    );
    dispose();
    await server.stop();

    expect(getNewAccessToken).toHaveBeenCalledOnce();
    expect(server.requests).toHaveLength(40);
    expect(results.map((result) => (result.isOk() ? result.value.data : undefined))).toEqual(
      Array(20).fill(response),
    );
    expect(steps.filter((step) => step === 'tokenRefused')).toHaveLength(20);
    expect(steps.filter((step) => step === 'repeatFailed')).toHaveLength(response ? 0 : 20);
  });
});
