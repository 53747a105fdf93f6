import { type EitherResult, ok } from 'corvane-err-utils';
import { resendIfLost } from 'corvane-utils';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import { SendMailType } from '../sendMailData.ts';
import { type SendMailArgs, toMailRequest } from './sendMailPayload.ts';

export interface SendMailResult {
  /** The email addresses that the service refused. */
  failedRecipients: string[];
  /** When the request left: the service has acted since then, however long its response took. */
  requestedAt: number;
}

export async function sendMail(
  { requestClient, globalEventBus }: Pick<SdkDeps, 'requestClient' | 'globalEventBus'>,
  args: SendMailArgs,
): Promise<EitherResult<SendMailResult>> {
  const request = toMailRequest(args);
  if (request.isErr()) return request;
  const requestedAt = Date.now();
  const response = await requestClient.request('MailSendMail', request.value);
  if (response.isErr()) return response;

  announceSentMail({ globalEventBus }, args);
  return ok({ failedRecipients: response.value.fail ?? [], requestedAt });
}

/** Tells lists and calendars what the service has changed by sending the mail. */
export function announceSentMail(
  { globalEventBus }: Pick<SdkDeps, 'globalEventBus'>,
  { sendMailData, sendMailOption }: Pick<SendMailArgs, 'sendMailData' | 'sendMailOption'>,
): void {
  const { draftMailId, calendar } = sendMailData;
  if (draftMailId) globalEventBus.emit('MailDraftUpdate', { removedDraftMailId: draftMailId });
  if (sendMailOption.type === SendMailType.ReplyEvent && calendar?.id) {
    globalEventBus.emit('CalendarEventUpdate', { updateEventIds: [calendar.id] });
  }
}

/**
 * Turns a delayed mail back into a draft, as long as it has not left. A request that gets lost is sent
 * again until the deadline: the service returns the same draft, and the mail would leave meanwhile.
 */
export async function recallDelayedMail(
  { requestClient, globalEventBus }: Pick<SdkDeps, 'requestClient' | 'globalEventBus'>,
  { uuid, deadline }: { uuid: string; deadline: number },
): Promise<EitherResult<{ draftMailId: string }>> {
  const result = await resendIfLost(() => requestClient.request('CancelDelaySendMail', { uuid }), {
    until: deadline,
  });
  if (result.isErr()) return result;
  globalEventBus.emit('MailDraftUpdate', {});
  return ok({ draftMailId: result.value.mailId });
}
