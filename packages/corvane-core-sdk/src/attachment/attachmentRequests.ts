import type { RequestParameters } from 'corvane-request-routes';
import type { SdkDeps } from '../base/sdkDeps.ts';

type Deps = Pick<SdkDeps, 'requestClient'>;

/** Has the service fetch a resource and attach it to a saved draft. */
export function createAttachmentFromResourceUrl(
  { requestClient }: Deps,
  params: {
    stableMimeId: string;
    userEmail: string;
    attachmentResourceInfo: RequestParameters<'AppendAttachmentsFromResourceUrl'>['attachmentInfo'];
  },
) {
  return requestClient.request('AppendAttachmentsFromResourceUrl', {
    email: params.userEmail,
    draftStableMimeId: params.stableMimeId,
    attachmentInfo: params.attachmentResourceInfo,
  });
}

/** Resolves to the URL from which a whole mail downloads as an .eml file. */
export function getMailDownloadUrl(
  { requestClient }: Deps,
  params: RequestParameters<'MailGetMailDownloadUrl'>,
) {
  return requestClient.request('MailGetMailDownloadUrl', params);
}
