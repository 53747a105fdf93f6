import { GlobalErrCode } from 'corvane-err-utils';
import { startTestServer, type TestReply, type TestServer } from 'corvane-httpclient/testing';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import {
  generateAutoDiscoverUrlFromDomain,
  generateAutoDiscoverUrlFromEmail,
  getServerEntryPointAndConfig,
} from './index.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());
beforeEach(() => {
  server.requests.length = 0;
});

const names = [
  'webmail-server',
  'tamrix-coreapi',
  'corvane-gateway',
  'tamrix-sso',
  'tamrix-httppush',
  'tamrix-streamapi',
];
const services = names.map((service) => ({ service, url: `https://${service}.example/` }));
const response = {
  services,
  extension: { OAuthEnable: 'true', limit: 300, upgradeServer: null },
  site: 'north',
};

const email = 'clara@northmere.example';
const request = (...paths: string[]) =>
  getServerEntryPointAndConfig({
    urls: paths.map((path) => server.url + path),
    email,
    clientId: 'desktop',
    userAgent: 'Corvane/1',
    lang: 'zh-CN',
  });

it('queries the candidates in turn, each once, and names the one that responded', async () => {
  server.respondWith(({ path }) => (path === '/b' ? { body: response } : { status: 500 }));
  const { value } = await request('/a', '/a', '/b', '/c');
  expect(value).toEqual({
    serverEntryPoint: {
      webmailServer: 'https://webmail-server.example/',
      coreApiServer: 'https://tamrix-coreapi.example/',
      corVaneGateway: 'https://corvane-gateway.example/',
      ssoGateway: 'https://tamrix-sso.example/',
      pushGateway: 'https://tamrix-httppush.example/',
      streamServer: 'https://tamrix-streamapi.example/',
    },
    site: 'north',
    customConfig: { OAuthEnable: 'true', limit: '300' },
    succeededAutoDiscoverUrl: `${server.url}/b`,
  });
  expect(server.requests.map(({ path }) => path)).toEqual(['/a', '/b']);
  expect(server.requests[0]?.headers['user-agent']).toBe('Corvane/1');
  expect(Object.fromEntries(new URLSearchParams(server.requests[0]?.body))).toEqual({
    email,
    clientId: 'desktop',
    lang: 'zh-CN',
  });
});

it('accepts an organisation without a configuration or a site of its own', async () => {
  server.respondWith(() => ({ body: { services, extension: null, site: null } }));
  expect((await request('/a')).value).toMatchObject({ customConfig: {}, site: '' });
});

it('returns the last failure with all failures, and fails without a candidate', async () => {
  server.respondWith(({ path }) => (path === '/a' ? { fault: 'cut' } : { status: 403 }));
  expect((await request('/a', '/b')).value).toMatchObject({
    code: GlobalErrCode.AUTH_AUTODISCOVER_FAILED,
    httpStatus: 403,
    allErrors: [
      { code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR },
      { code: GlobalErrCode.AUTH_AUTODISCOVER_FAILED },
    ],
  });
  expect((await request()).value).toEqual({
    code: GlobalErrCode.AUTH_AUTODISCOVER_HAS_EMPTY_SERVER_URL,
    reason: 'No server url provided',
  });
});

it.each<[string, TestReply, string]>([
  [
    'without one of the services',
    { body: { ...response, services: services.slice(1) } },
    GlobalErrCode.AUTH_AUTODISCOVER_HAS_EMPTY_SERVER_URL,
  ],
  [
    'with something that is no address',
    { body: { ...response, services: [...services, { service: 'tamrix-sso', url: 'soon' }] } },
    GlobalErrCode.AUTH_AUTODISCOVER_HAS_EMPTY_SERVER_URL,
  ],
  [
    'with a huge text in place of the list',
    { body: { ...response, services: 'x'.repeat(5_000_000) } },
    GlobalErrCode.AUTODISCOVER_RESPONSE_ERROR,
  ],
  ['that is a page', { body: '<html></html>' }, GlobalErrCode.AUTODISCOVER_RESPONSE_ERROR],
])('refuses a response %s', async (_name, reply, code) => {
  server.respondWith(() => reply);
  const { value } = await request('/a', '/b');
  expect(value).toMatchObject({ code });
  expect(JSON.stringify(value).length).toBeLessThan(2000);
});

it.each([
  ['northmere.example', 'northmere.example'],
  ['mail.eu.northmere.com', 'northmere.com'],
  ['mail.northmere.co.uk', 'northmere.co.uk'],
  ['team.github.io', 'team.github.io'],
  ['intranet', 'intranet'],
  ['co.uk', undefined],
  ['com', undefined],
  ['10.0.0.1', undefined],
  ['no domain', undefined],
])('derives the URL for %s from the name that was registered, %s', (domain, base) => {
  const url = base && `https://mail-auth.${base}/autoDiscover`;
  expect(generateAutoDiscoverUrlFromDomain(domain)).toBe(url);
  expect(generateAutoDiscoverUrlFromEmail(`clara@${domain}`)).toBe(url);
});

it.each(['clara', 'a@b@northmere.com', ''])('derives nothing from the address "%s"', (address) => {
  expect(generateAutoDiscoverUrlFromEmail(address)).toBeUndefined();
});
