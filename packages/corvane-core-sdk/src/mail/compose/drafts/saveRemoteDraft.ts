import { type EitherResult, ok } from 'corvane-err-utils';
import type { AttachmentEntry } from 'corvane-request-routes';
import { isMalformedResponse, malformedResponse } from '../../../base/malformedResponse.ts';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import { withoutPassword } from '../send/getSendMailData.ts';
import { type SendMailArgs, toMailRequest } from '../send/sendMailPayload.ts';

export interface SavedDraft {
  draftMailId: string;
  /** The client's time: the service always reports 0. */
  savedTime: number;
  draftAttachmentList: AttachmentEntry[];
}

/** Creates a server draft, or updates the one that the mail's `draftMailId` names. */
export async function saveRemoteDraft(
  { requestClient }: Pick<SdkDeps, 'requestClient'>,
  args: SendMailArgs,
): Promise<EitherResult<SavedDraft>> {
  const request = toMailRequest({ ...args, sendMailData: withoutPassword(args.sendMailData) });
  if (request.isErr()) return request;
  const save = async (): Promise<EitherResult<SavedDraft>> => {
    const response = await requestClient.request('MailSaveMail', request.value);
    if (response.isErr()) return response;
    // The service still accepts a draft's earlier ids.
    const { draftMailId } = args.sendMailData;
    const { mailId = draftMailId, attachList = [] } = response.value.data ?? {};
    if (!mailId) return malformedResponse('MailSaveMail');
    return ok({ draftMailId: mailId, savedTime: Date.now(), draftAttachmentList: attachList });
  };
  const saved = await save();
  // The service knows the mail by its key, and so makes no second draft.
  return saved.isErr() && isMalformedResponse(saved.value) ? save() : saved;
}
