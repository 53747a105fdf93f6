import type { EitherResult } from 'corvane-err-utils';
import type { ImportantMailInfo } from 'corvane-request-routes';
import * as z from 'zod/mini';
import { checkResponse } from '../../base/checkResponse.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { withoutValue } from '../../base/withoutValue.ts';

export async function getImportantMailInfo({
  requestClient,
}: SdkDeps): Promise<EitherResult<ImportantMailInfo>> {
  const response = await requestClient.request('GetImportantMailInfo', {});
  const schema = z.object({ info: z.object({}) });
  return checkResponse('GetImportantMailInfo', response, schema).applyOnOk(({ info }) => info);
}

export async function updateImportantMailInfo(
  { requestClient }: SdkDeps,
  info: ImportantMailInfo,
): Promise<EitherResult<undefined>> {
  return withoutValue(await requestClient.request('UpdateImportantMailInfo', { info }));
}
