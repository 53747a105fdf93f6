import type { AttachmentEntry } from 'corvane-request-routes';
import { QueryReactiveModel } from '../../base/QueryReactiveModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';

const maxLength = 50;

/** The latest attachments exchanged with some email addresses. */
export function getAttachmentRecordsRM(
  { requestClient }: SdkDeps,
  { emailList }: { emailList: readonly string[] },
) {
  const query = JSON.stringify({ chatEmails: emailList });
  return new QueryReactiveModel<{ attachList: readonly AttachmentEntry[] }>({
    empty: { attachList: [] },
    async fetch() {
      const response = await requestClient.request('MailQueryAttachmentList', { query, maxLength });
      return response.applyOnOk(({ attachList = [] }) => ({ attachList }));
    },
  });
}
