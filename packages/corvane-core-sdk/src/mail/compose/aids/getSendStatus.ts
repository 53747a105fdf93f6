/*
 * Asks the service for the send status of one mail and reduces the answer to an overall status and
 * an unread count. A failed request is passed on, and an answer without the mail's data becomes an
 * error.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { CorvaneMailSendStatus } from 'corvane-interface';
import type { SdkDeps } from '../../../base/sdkDeps.ts';

/** The overall status of a sent mail, and how many recipients have not read it. */
export async function getSendStatus(
  { requestClient }: Pick<SdkDeps, 'requestClient'>,
  { mailId }: { mailId: string },
): Promise<EitherResult<{ unreadCount: number; sendStatus?: number }>> {
  const mails = JSON.stringify([mailId]);
  const response = await requestClient.request('MailGetMailSendStatus', { mails });
  if (response.isErr()) return response;
  const code = GlobalErrCode.MAIL_GET_SEND_STATUS_RESPONSE_IS_EMPTY;
  const { dataMap } = response.value;
  if (!dataMap) return err({ code, reason: 'dataMap in response is undefined' });
  const entry = Object.values(dataMap).find((each) => each.mailId === mailId);
  // An empty list passes and gives an unread count of 0; only an absent one is an error.
  if (!entry?.sendStatusList) {
    return err({ code, reason: 'Cannot find entry with target mailId in resposne' });
  }
  // Each status other than `HasRead` counts as unread, so one reader among three recipients gives
  // 2.
  const unread = entry.sendStatusList.filter(
    ({ status }) => status !== CorvaneMailSendStatus.HasRead,
  );
  return ok({ unreadCount: unread.length, sendStatus: entry.sendStatus });
}
