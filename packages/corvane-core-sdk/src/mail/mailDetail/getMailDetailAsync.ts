import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import type { IMailData } from '../records.ts';

export async function getMailDetailAsync(
  { requestClient }: SdkDeps,
  { mailId }: { mailId: string; charset?: string },
): Promise<EitherResult<IMailData>> {
  const result = await requestClient.request('MailLoadMail', { mailId });
  if (result.isErr()) return result;
  if (result.value.data) return ok(result.value.data);
  return err({
    code: GlobalErrCode.MAIL_GET_MAIL_DETAIL_NOT_FOUND,
    reason: `[MailLoadMail] mail not found: ${mailId}`,
  });
}
