/*
 * Checks in a real browser, against a test backend, that the long polls of two accounts run side
 * by side. Both have the same URL and differ just in their token, so a browser that queued equal
 * requests would hold one back.
 */
import { ok } from 'corvane-err-utils';
import { colleagueEmail, connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { expect, it } from 'vitest';
import { createHttpPushV2 } from './longPoll.ts';

it('waits for the pushes of two accounts at once', async () => {
  const { control, serviceUrl } = await connectTestBackend();
  async function poll(email: string) {
    const { accessToken } = await control.signIn({ email });
    const getAccessToken = async () => ok(accessToken);
    const accessTokenManager = { getAccessToken, refreshAccessToken: getAccessToken };
    const { waitNextHTTPPush } = createHttpPushV2({ accessTokenManager, apiOrigin: serviceUrl });
    return waitNextHTTPPush({ eventSubscriptions: [], timeout: 60_000 });
  }
  const polls = [sampleEmail, colleagueEmail].map(poll);
  const countPolls = async () => (await control.countRequests({}))['/push/v2/wait'];
  // Both polls must be waiting at the server before an event is pushed; a poll held back would
  // leave the count at 1.
  await expect.poll(countPolls).toBe(2);

  for (const email of [sampleEmail, colleagueEmail]) {
    await control.pushEvent({ email, event: 'CalendarChanged' });
  }
  expect(await Promise.all(polls)).toEqual([
    ok({ events: ['CalendarChanged'] }),
    ok({ events: ['CalendarChanged'] }),
  ]);
});
