/*
 * Tells a client which version to run, describes that version and delivers its package. All three
 * routes read `releases.latest`, so a newly published release takes effect with the next request.
 */
import { Readable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { z } from 'zod';
import { json } from '../http/ServiceResponse.ts';
import type { Release } from '../updates/Releases.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/**
 * The version needs three numbers: `1.2.3-beta` passes, `1.2` doesn't.
 */
const installation = z.object({
  appname: z.string().min(1),
  appVersion: z.string().regex(/^\d+\.\d+\.\d+[\w.+-]*$/),
  masterAccount: z.string().optional(),
  platform: z.string(),
  arch: z.string(),
  osVersion: z.string(),
});

const feedPath = '/updates/{version}/config/{platform}/{arch}';

/** The update service and its feed. Until a release is published, every client is up to date. */
export const updates: ServiceInterface = ({ origin, releases }) => [
  {
    method: 'POST',
    path: '/v1/system/appver',
    async handle(request) {
      // `data` is JSON text within a parameter, so it is parsed a second time.
      const { data } = await request.parameters();
      const parsed = installation.safeParse(parseJson(data));
      if (!parsed.success)
        return json({ resultCode: 400, resultMsg: z.prettifyError(parsed.error) }, 400);
      // Without a release, the client gets its own version back.
      const version = releases.latest?.version ?? parsed.data.appVersion;
      return json({ resultCode: 200, data: { version, filePath: `${origin}/updates/`, info: {} } });
    },
  },
  {
    method: 'GET',
    path: `${feedPath}/package.tar.gz`,
    handle({ params }) {
      const release = releases.latest;
      if (!release || release.version !== params.version)
        return json({ message: 'No such release.' }, 404);
      return {
        headers: { 'content-type': 'application/gzip' },
        body: Readable.from(stream(release)),
      };
    },
  },
  {
    method: 'GET',
    path: `${feedPath}/{channel}`,
    handle({ params: { version } }) {
      // A version other than the latest still gets an answer of the same shape.
      const release = releases.latest?.version === version ? releases.latest : undefined;
      return json({
        version,
        path: 'package.tar.gz',
        size: release?.size ?? 1,
        sha256: release?.sha256 ?? '0'.repeat(64),
        signature: release?.signature ?? '',
      });
    },
  },
];

async function* stream({ served, bytesPerSecond }: Release) {
  // A tenth of a second's bytes: at 1000 per second, 250 bytes leave as 100, 100 and 50. Without a
  // limit, one chunk holds everything.
  const chunkBytes = Math.ceil((bytesPerSecond ?? Number.MAX_SAFE_INTEGER) / 10);
  for (let offset = 0; offset < served.length; offset += chunkBytes) {
    // The first chunk goes out at once, and the timer doesn't keep the process running.
    if (offset > 0) await wait(100, undefined, { ref: false });
    yield served.subarray(offset, offset + chunkBytes);
  }
}

function parseJson(text: unknown): unknown {
  try {
    return JSON.parse(String(text));
  } catch {
    // Lets the schema reject unreadable text, which gives a 400 instead of an exception.
    return undefined;
  }
}
