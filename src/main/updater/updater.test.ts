/*
 * Runs the URL query against a local HTTP server, once for each kind of answer: a feed, a refusal
 * in the body, a bare HTTP error and an unreadable body. Each run checks both what the caller gets
 * and what the server received.
 */
import { release } from 'node:os';
import { startTestServer, type TestReply } from 'corvane-httpclient/testing';
import { expect, it } from 'vitest';
import { currentPlatform } from '../utils/platform.ts';
import { getActualOsArch } from '../utils/system/index.ts';
import { createGetUpdaterUrl } from './createGetUpdaterUrl.ts';

const response = (data: unknown, resultCode = 200): TestReply => ({
  headers: { 'content-type': 'application/json' },
  body: { resultCode, data },
});

// A string is the expected URL; an object lists just the error fields that matter for the case.
it.each([
  [
    'a feed',
    response({ version: '2.1.0', filePath: 'https://files.example/corvane/' }),
    'https://files.example/corvane/2.1.0/config',
  ],
  ['a refusal', response(undefined, 500), { telemetryCode: 'coreapi:500' }],
  ['an error', { status: 503 }, { telemetryCode: 'http:503' }],
  ['an answer without a version', response({}), { code: 'REQUEST_SERVER_UNKNOWN_ERROR' }],
])('reads %s from the update service', async (_name, reply, expected) => {
  const server = await startTestServer(() => reply);
  const getUpdaterUrl = createGetUpdaterUrl({
    coreApiUrl: server.url,
    clientId: 'client',
    appVersion: '2.0.0',
  });
  const found = await getUpdaterUrl();
  // Stopped before the expectations, so that a failing one doesn't leave the server running.
  await server.stop();
  if (typeof expected === 'string') expect(found.value).toBe(expected);
  else expect(found.value).toMatchObject(expected);

  const [request] = server.requests;
  expect(request).toMatchObject({ method: 'POST', path: '/v1/system/appver' });
  expect(request?.headers).not.toHaveProperty('authorization');
  // The body is read as a form whose `data` field holds JSON. No email was given, so
  // `masterAccount` must be missing from it.
  expect(new URLSearchParams(request?.body).get('data')).toBe(
    JSON.stringify({
      appname: 'client',
      appVersion: '2.0.0',
      platform: currentPlatform,
      arch: getActualOsArch(),
      osVersion: release(),
    }),
  );
});
