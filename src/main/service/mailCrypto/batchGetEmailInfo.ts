/*
 * Looks up addresses in batches sent at the same time and joins the answers into one list. A
 * single failed or unreadable answer fails the whole lookup.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { type ApiGatewayHttpClient, createBatches } from 'corvane-httpclient';
import { readResponse } from 'corvane-interface/responses';
import type { EmailInfo, ServiceResponseBody } from 'corvane-request-routes';

/**
 * For example, 45 addresses make requests of 20, 20 and 5.
 */
const batchSize = 20;

/** What the service knows about each address, in their order. */
export async function batchGetEmailInfo(
  apiGatewayHttpClient: Pick<ApiGatewayHttpClient, 'post'>,
  emails: readonly string[],
): Promise<EitherResult<EmailInfo[]>> {
  // Promise.all keeps the order of the batches, whichever answer arrives first.
  const responses = await Promise.all(
    createBatches(emails, batchSize).map((batch) =>
      apiGatewayHttpClient.post('v2/emails/listByEmails', { emails: batch }),
    ),
  );
  const infos: EmailInfo[] = [];
  for (const each of responses) {
    if (each.isErr()) return each;
    const key = 'BatchGetEmailInfo';
    const read = readResponse<ServiceResponseBody<typeof key>>(key, each.value);
    if (read.isErr()) return read;
    infos.push(...read.value.infos);
  }
  return ok(infos);
}
