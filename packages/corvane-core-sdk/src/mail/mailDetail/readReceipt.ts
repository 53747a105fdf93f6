import type { EitherResult } from 'corvane-err-utils';
import type { BaseDeps } from '../../base/baseDeps.ts';
import { withoutValue } from '../../base/withoutValue.ts';
import type { IUserProfile } from '../records.ts';

/** The fields of the mail that requested the receipt. */
export interface ReadReceiptParams {
  mailId: string;
  from: IUserProfile;
  messageId: string;
  subject: string;
  timestamp: number;
}

export function sendReadReceipt(
  deps: BaseDeps,
  { mailId, from, messageId, subject, timestamp }: ReadReceiptParams,
) {
  return processReceipt(
    deps,
    mailId,
    JSON.stringify({ receipt: [from], messageId, subject, timestamp }),
  );
}

export function ignoreReadReceipt(deps: BaseDeps, { mailId }: { mailId: string }) {
  return processReceipt(deps, mailId, '');
}

async function processReceipt(
  { requestClient, globalEventBus }: BaseDeps,
  mailId: string,
  receiptMailJsonData: string,
): Promise<EitherResult<undefined>> {
  const result = await requestClient.request('MailProcessReceipt', { mailId, receiptMailJsonData });
  if (result.isOk()) globalEventBus.emit('MailProcessReceipt', { mailId });
  return withoutValue(result);
}
