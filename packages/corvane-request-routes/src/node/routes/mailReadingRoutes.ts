import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { type Endpoint, requestEndpoints } from 'corvane-interface';
import type { IMailData } from '../../records/mailRecords.ts';
import type { RequestRecord } from '../../requestContracts.ts';
import { missingInAnswer } from '../calls/missingInAnswer.ts';
import { fillDownloadUrls, internalLinkPathPrefix } from '../downloadUrls.ts';
import { decodePreserveUndefined, decodeSummary, type WithEncodedSummary } from '../mailSummary.ts';
import type { RouteFamily } from './RouteFamily.ts';

type EncodedMail = WithEncodedSummary<IMailData>;

/** Reading single mails and conversations. */
export const createMailReadingRoutes: RouteFamily = ({ call, apiOrigin }) => {
  async function loadMail(endpoint: Endpoint, parameters: RequestRecord) {
    const answer = await call<{ data?: EncodedMail }>(endpoint, parameters);
    if (answer.isErr()) return answer;
    const { data, ...rest } = answer.value;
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

    async MailLoadSession(parameters) {
      const endpoint = requestEndpoints.MailLoadSession;
      const answer = await call<{
        session?: { encSummary: string; read?: boolean; mailList?: EncodedMail[] };
      }>(endpoint, parameters);
      if (answer.isErr()) return answer;
      const { session, ...rest } = answer.value;
      if (!session) return ok(rest);
      if (!session.mailList) return missingInAnswer(endpoint, 'mailList');
      const summary = decodePreserveUndefined(session.encSummary);
      return ok({ session: { ...session, summary, mailList: session.mailList.map(toMailData) } });
    },

    async MailQueryAuditMailDetail(parameters) {
      const endpoint = requestEndpoints.MailQueryAuditMailDetail;
      const answer = await call<{ data?: IMailData }>(endpoint, parameters);
      if (answer.isErr()) return answer;
      if (!answer.value.data) return missingInAnswer(endpoint, 'data');
      fillDownloadUrls(answer.value.data.attachList, apiOrigin);
      return answer;
    },

    async MailGetMailIdByStableMimeId({ stableMimeId }) {
      const answer = await call<{ message?: { mailId?: unknown } }>(
        requestEndpoints.MailGetMailIdByStableMimeId,
        { $select: 'mailId' },
        { ids: { stableMimeId } },
      );
      if (answer.isErr()) return answer;
      const mailId = answer.value.message?.mailId;
      if (typeof mailId === 'string') return ok({ mailId });
      return err({
        code: GlobalErrCode.MAIL_GET_MAIL_ID_BY_STABLE_MIME_ID_SERVER_NOT_RESPONSE_MAIL_ID,
        reason: 'server not response mailId when call /v2/me/messages/{stableMimeId}',
      });
    },

    async MailGetMailDownloadUrl({ mailId, fileName, contentDisposition, charset = '' }) {
      const answer = await call<{ data?: { owner: string; mailId: string } }>(
        requestEndpoints.MailGetMailDownloadUrl,
        { mailId, full: 0 },
      );
      if (answer.isErr()) return answer;
      const mail = answer.value.data;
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
