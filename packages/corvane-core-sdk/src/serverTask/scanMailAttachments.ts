import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { ScanMailAttachmentResult } from 'corvane-interface';
import type { SdkDeps } from '../base/sdkDeps.ts';
import type { IMailData } from '../mail/records.ts';

/** Fails when any attachment could not be scanned, even if a virus was found in another. */
export async function scanMailAttachments(
  { requestClient }: SdkDeps,
  { mailId, folderId, from, to, subject, attachList }: IMailData,
): Promise<EitherResult<{ riskAttachmentIdList: string[] }>> {
  const result = await requestClient.request('MailScanAttachments', {
    mailJsonData: JSON.stringify({ mailId, folderId, from, to, subject, attachList }),
  });
  if (result.isErr()) return result;
  const { resultMap } = result.value;
  if (!resultMap) {
    return err({
      code: GlobalErrCode.ATTACHMENT_REPORT_VIRUS_EXIST_ITEM_SCANNED_RESULTMAP_EMPTY,
      reason: '[scanMailAttachments] response resultMap is empty.',
    });
  }
  if (Object.values(resultMap).includes(ScanMailAttachmentResult.NoResult)) {
    return err({
      code: GlobalErrCode.ATTACHMENT_REPORT_VIRUS_EXIST_ITEM_SCANNED_NO_RESULT,
      reason: '[scanMailAttachments] some items scanned no result.',
    });
  }
  const riskAttachmentIdList = Object.keys(resultMap).filter(
    (id) => resultMap[id] === ScanMailAttachmentResult.HasVirus,
  );
  return ok({ riskAttachmentIdList });
}
