import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { type Endpoint, requestEndpoints } from 'corvane-interface';
import type { IMailData } from '../../records/mailRecords.ts';
import type { RequestRecord } from '../../requestContracts.ts';
import { missingInResponse } from '../calls/missingInResponse.ts';
import { fillDownloadUrls, internalLinkPathPrefix } from '../downloadUrls.ts';
import { decodePreserveUndefined, decodeSummary, type WithEncodedSummary } from '../mailSummary.ts';
import type { RouteFamily } from './RouteFamily.ts';

type EncodedMail = WithEncodedSummary<IMailData>;

/** Reading single mails and conversations. */
export const createMailReadingRoutes: RouteFamily = ({ call, apiOrigin }) => {
  async function loadMail(endpoint: Endpoint, parameters: RequestRecord) {
    const response = await call<{ data?: EncodedMail }>(endpoint, parameters);
    if (response.isErr()) return response;
    const { data, ...rest } = response.value;
    return ok(data ? { data: toMailData(data) } : rest);
  }

  function toMailData(mail: EncodedMail): IMailData {
    fillDownloadUrls(mail.attachList, apiOrigin);
    return decodeSummary<IMailData>(mail);
  }

  return {
    MailLoadMail: (parameters) => loadMail(requestEndpoints.MailLoadMail, parameters),
    MailLoadConfidentialMail: (parameters) =>
      loadMail(requestEndpoints.MailLoadConfidentialMail, parameters),

    async MailLoadSession({ preferCache: _preferCache, ...parameters }) {
      const endpoint = requestEndpoints.MailLoadSession;
      const response = await call<{
        session?: { encSummary: string; read?: boolean; mailList?: EncodedMail[] };
      }>(endpoint, parameters);
      if (response.isErr()) return response;
      const { session, ...rest } = response.value;
      if (!session) return ok(rest);
      if (!session.mailList) return missingInResponse(endpoint, 'mailList');
      const summary = decodePreserveUndefined(session.encSummary);
      return ok({ session: { ...session, summary, mailList: session.mailList.map(toMailData) } });
    },

    async MailQueryAuditMailDetail(parameters) {
      const endpoint = requestEndpoints.MailQueryAuditMailDetail;
      const response = await call<{ data?: IMailData }>(endpoint, parameters);
      if (response.isErr()) return response;
      if (!response.value.data) return missingInResponse(endpoint, 'data');
      fillDownloadUrls(response.value.data.attachList, apiOrigin);
      return response;
    },

    async MailGetMailIdByStableMimeId({ stableMimeId }) {
      const response = await call<{ message?: { mailId?: unknown } }>(
        requestEndpoints.MailGetMailIdByStableMimeId,
        { $select: 'mailId' },
        { ids: { stableMimeId } },
      );
      if (response.isErr()) return response;
      const mailId = response.value.message?.mailId;
      if (typeof mailId === 'string') return ok({ mailId });
      return err({
        code: GlobalErrCode.MAIL_GET_MAIL_ID_BY_STABLE_MIME_ID_SERVER_NOT_RESPONSE_MAIL_ID,
        reason: 'server not response mailId when call /v2/me/messages/{stableMimeId}',
      });
    },

    async MailGetMailDownloadUrl({ mailId, fileName, contentDisposition, charset = '' }) {
      const response = await call<{ data?: { owner: string; mailId: string } }>(
        requestEndpoints.MailGetMailDownloadUrl,
        { mailId, full: 0 },
      );
      if (response.isErr()) return response;
      const mail = response.value.data;
      if (!mail) {
        const reason = 'mail not found';
        return err({ code: GlobalErrCode.MAIL_GET_MAIL_DETAIL_NOT_FOUND, reason });
      }
      const query = new URLSearchParams({
        ...(contentDisposition === 'inline' && { o: '1' }),
        e: mail.owner,
        t: 'corvane_mt_mail',
        ri: `${internalLinkPathPrefix}/internalLinks/refreshToken`,
        n: fileName,
        m: mail.mailId,
        ext: 'eml',
        charset,
      });
      return ok({ url: `${apiOrigin}/attachment/downloadex?${query}` });
    },
  };
};
