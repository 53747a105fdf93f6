import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { type ApiGatewayHttpClient, createBatches } from 'corvane-httpclient';
import { z } from 'zod';

const batchSize = 20;

const response = z.object({
  infos: z.array(z.looseObject({ email: z.string(), uid: z.string().optional() })),
});
export type RecipientInfo = z.output<typeof response>['infos'][number];

/** What the service knows about each address, in their order. */
export async function batchGetEmailInfo(
  apiGatewayHttpClient: Pick<ApiGatewayHttpClient, 'post'>,
  emails: readonly string[],
): Promise<EitherResult<RecipientInfo[]>> {
  const responses = await Promise.all(
    createBatches(emails, batchSize).map((batch) =>
      apiGatewayHttpClient.post('v2/emails/listByEmails', { emails: batch }),
    ),
  );
  const infos: RecipientInfo[] = [];
  for (const each of responses) {
    if (each.isErr()) return each;
    const parsed = response.safeParse(each.value);
    if (!parsed.success) {
      return err({
        code: GlobalErrCode.REQUEST_RESPONSE_MALFORMED,
        reason: 'the response has no infos',
      });
    }
    infos.push(...parsed.data.infos);
  }
  return ok(infos);
}
