import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { baseHttpRequest, type IRequestError, serviceUrl } from 'corvane-httpclient';
import { requestEndpoints } from 'corvane-interface';
import type { RequestRecord } from '../../requestContracts.ts';
import type { ServiceCallOptions } from '../calls/createServiceCalls.ts';
import { escapeIllegalCharacters } from '../calls/fillPath.ts';
import type { RouteFamily } from './RouteFamily.ts';

type LocatedKey =
  | 'GetMailAttachmentDownloadUrl'
  | 'MailGetConfidentialAttachmentDownloadUrl'
  | 'GetCalendarEventAttachmentDownloadUrl';

/** Where attachments can be downloaded without further authorisation. */
export const createDownloadUrlRoutes: RouteFamily = ({ call, apiOrigin, userAgent }) => {
  async function locate(key: LocatedKey, data: RequestRecord, options: ServiceCallOptions) {
    const response = await call(key, data, options);
    return response.applyOnOk(({ location }) => `${apiOrigin}/rpc${location}`);
  }

  return {
    GetMailAttachmentDownloadUrl: ({ stableMimeId, attachmentId }) =>
      locate(
        'GetMailAttachmentDownloadUrl',
        { attachmentId },
        { ids: { stableMimeId, attachmentId }, escapeId: escapeIllegalCharacters },
      ),

    MailGetConfidentialAttachmentDownloadUrl: ({ receiverEmail, receiverMailId, ...ids }) =>
      locate(
        'MailGetConfidentialAttachmentDownloadUrl',
        { confidentEmail: receiverEmail, confidentMailId: receiverMailId },
        { ids },
      ),

    GetCalendarEventAttachmentDownloadUrl: (ids) =>
      locate(
        'GetCalendarEventAttachmentDownloadUrl',
        {},
        { ids, escapeId: escapeIllegalCharacters },
      ),

    async GetMailTemplateAttachmentDownloadUrl(ids) {
      const response = await call('GetMailTemplateAttachmentDownloadUrl', {}, { ids });
      return response.applyOnOk(({ location }) => ({ location: `/rpc${location}` }));
    },

    async GetBigAttachmentDirectDownloadUrl({ itemId }) {
      const { method, path } = requestEndpoints.GetBigAttachmentDirectDownloadUrl;
      const url = serviceUrl(apiOrigin, path, { itemid: itemId });
      // One byte tells whether the link works.
      const probe = await baseHttpRequest({ timeout: 5000, withCredentials: false })({
        method,
        url,
        headers: { range: 'bytes=0-0', 'user-agent': userAgent },
      });
      return probe.isErr() ? err(explainProbe(probe.value)) : ok(url);
    },
  };
};

/** The failure of a probe, in the download host's own words where it has some. */
function explainProbe(error: IRequestError): IRequestError {
  const { responseData } = error;
  if (typeof responseData !== 'object' || responseData === null) return error;
  const { code, msg } = responseData as { code?: unknown; msg?: unknown };
  if (typeof code !== 'string' || typeof msg !== 'string') return error;
  console.error(`gdown error: ${code} ${msg}`);
  return { code: probeErrorCodes[code] ?? `gdown:${code}`, reason: msg };
}

const probeErrorCodes: Readonly<Record<string, string | undefined>> = {
  '12': GlobalErrCode.MAIL_GET_BIG_ATTACHMENT_DIRECT_DOWNLOAD_URL_FAILED_TOO_FREQUENTLY,
};
