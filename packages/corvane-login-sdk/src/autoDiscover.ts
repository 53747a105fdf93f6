import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  baseHttpRequest,
  type IRequestError,
  toSearchParams,
  withoutQuery,
} from 'corvane-httpclient';
import { z } from 'zod';

/** Candidates are queried one after the other: a dead one must not hold up the others for long. */
const timeout = 15_000;

/** The email address or domain to discover, and the client that requests it. */
export interface AutoDiscoverRequest {
  email?: string;
  domain?: string;
  clientId: string;
  userAgent: string;
  lang: string;
}

/** A service may write what it doesn't have as null. */
const customConfiguration = z
  .record(z.string(), z.unknown())
  .nullish()
  .transform((fields) =>
    Object.fromEntries(
      Object.entries(fields ?? {}).flatMap(([key, value]) =>
        value === null ? [] : [[key, String(value)]],
      ),
    ),
  );

const autoDiscoverResponse = z.object({
  services: z.array(z.object({ service: z.string(), url: z.url().catch('') })),
  extension: customConfiguration,
  site: z
    .string()
    .nullish()
    .transform((site) => site ?? ''),
});

/** Where the service lives, the organisation's custom configuration, and the site that serves it. */
export type AutoDiscoverResponse = z.infer<typeof autoDiscoverResponse>;

/** Queries one autodiscover URL where the service lives for a user or an organisation. */
export async function autoDiscover({
  url,
  userAgent,
  ...fields
}: AutoDiscoverRequest & { url: string }): Promise<
  EitherResult<AutoDiscoverResponse, IRequestError>
> {
  const response = await baseHttpRequest({ timeout })({
    method: 'POST',
    url,
    headers: { 'user-agent': userAgent },
    body: toSearchParams(fields),
  });
  if (response.isErr()) {
    const { code, ...error } = response.value;
    const isRefusal = code === GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR;
    return err({
      ...error,
      code: isRefusal ? GlobalErrCode.AUTH_AUTODISCOVER_FAILED : code,
      responseData: undefined,
    });
  }
  const read = autoDiscoverResponse.safeParse(response.value.responseData);
  if (read.success) return ok(read.data);
  return err({
    code: GlobalErrCode.AUTODISCOVER_RESPONSE_ERROR,
    reason: `autodiscover response is not readable: ${z.prettifyError(read.error)}`,
    requestUrl: withoutQuery(url),
  });
}
