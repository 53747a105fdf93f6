/*
 * Measures what the mail service's client adds to a request. A local test server answers two paths
 * with a small and a large JSON body, both built beforehand, and each path is timed first with
 * plain `node:http` and then with the client, one request after another. The plain time is the
 * floor: the small response is judged by the difference from it, the large one by the ratio.
 */
import { Agent, request } from 'node:http';
import { text } from 'node:stream/consumers';
import { ok } from 'corvane-err-utils';
import { setHttpFetch } from 'corvane-httpclient';
import { startTestServer } from 'corvane-httpclient/testing';
import { DesktopWebMailServerHttpClient, nodeFetch } from '../src/main/service/httpClient/index.ts';
import { atMost } from './support/figure.ts';

export const name = 'Requests to the mail service';

const small = JSON.stringify({ status: 0, data: { id: 1 } });
const mails = Array.from({ length: 20_000 }, (_, id) => ({ id, subject: 'A subject'.repeat(23) }));
const large = JSON.stringify({ status: 0, data: mails });

/** Compares the client's path with plain HTTP and `JSON.parse`, over the same connection. */
export async function run() {
  setHttpFetch(nodeFetch);
  const server = await startTestServer(({ path }) => ({ body: path === '/large' ? large : small }));
  const getToken = async () => ok('token');
  const client = new DesktopWebMailServerHttpClient({
    apiPrefix: server.url,
    accessTokenManager: { getAccessToken: getToken, refreshAccessToken: getToken },
    session: { setCookie: async () => undefined },
    enableTraceId: true,
  });
  // Keeping the connection alive spares the plain requests a new TCP connection each time. The
  // idle socket stays open until `destroy` below.
  const agent = new Agent({ keepAlive: true });
  const plain = (path: string) =>
    new Promise<unknown>((resolve, reject) => {
      const sent = request(`${server.url}/${path}`, { agent, method: 'POST' }, (response) => {
        text(response).then((body) => resolve(JSON.parse(body)), reject);
      });
      sent.on('error', reject).end('mailId=1');
    });

  const figures = [];
  for (const [path, count] of [
    ['small', 2000],
    ['large', 40],
  ] as const) {
    const floor = await timeOf(count, () => plain(path));
    const time = await timeOf(count, () => client.post(path, { mailId: 1 }));
    // The body is plain ASCII, so its length in characters is also its size in bytes: 20,000 mails
    // of about 232 characters make 4.6 MB.
    const size = path === 'large' ? `${(large.length / 1e6).toFixed(1)} MB` : 'small';
    figures.push({
      figure: `one request, ${size} response`,
      value: `${time.toFixed(2)} ms, plain HTTP ${floor.toFixed(2)} ms`,
      // A second parse of the large body would double its time.
      aim:
        path === 'small' ? atMost(time - floor, 1, 'ms more') : atMost(time / floor, 1.5, 'times'),
    });
  }
  agent.destroy();
  await server.stop();
  return figures;
}

/** Milliseconds for one call after a warm-up: the median, which a busy machine moves least. */
async function timeOf(count: number, call: () => Promise<unknown>): Promise<number> {
  // A quarter of the count runs untimed first: 500 calls for the small response, 10 for the large
  // one.
  for (let done = 0; done < count / 4; done += 1) await call();
  const times: number[] = [];
  for (let done = 0; done < count; done += 1) {
    const start = performance.now();
    await call();
    times.push(performance.now() - start);
  }
  // For an even count this is the upper of the two middle times, such as index 1000 of 2000. The 0
  // applies only when nothing was timed.
  return times.sort((a, b) => a - b)[Math.floor(count / 2)] ?? 0;
}
