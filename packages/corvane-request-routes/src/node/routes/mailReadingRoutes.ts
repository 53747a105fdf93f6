import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { IMailData } from '../../records/mailRecords.ts';
import type { RequestRecord } from '../../requestContracts.ts';
import { fillDownloadUrls, internalLinkPathPrefix } from '../downloadUrls.ts';
import { decodePreserveUndefined, decodeSummary, type WithEncodedSummary } from '../mailSummary.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** Reading single mails and conversations. */
export const createMailReadingRoutes: RouteFamily = ({ call, apiOrigin }) => {
  async function loadMail(
    key: 'MailLoadMail' | 'MailLoadConfidentialMail',
    parameters: RequestRecord,
  ) {
    const response = await call(key, parameters);
    return response.applyOnOk(({ data, ...rest }) => (data ? { data: toMailData(data) } : rest));
  }

  function toMailData(mail: WithEncodedSummary<IMailData>): IMailData {
    fillDownloadUrls(mail.attachList, apiOrigin);
    return decodeSummary<IMailData>(mail);
  }

  return {
    MailLoadMail: (parameters) => loadMail('MailLoadMail', parameters),
    MailLoadConfidentialMail: (parameters) => loadMail('MailLoadConfidentialMail', parameters),

    async MailLoadSession({ preferCache: _preferCache, ...parameters }) {
      const response = await call('MailLoadSession', parameters);
      return response.applyOnOk(({ session, ...rest }) => {
        if (!session) return rest;
        const summary = decodePreserveUndefined(session.encSummary);
        return { session: { ...session, summary, mailList: session.mailList.map(toMailData) } };
      });
    },

    async MailQueryAuditMailDetail(parameters) {
      const response = await call('MailQueryAuditMailDetail', parameters);
      if (response.isOk()) fillDownloadUrls(response.value.data.attachList, apiOrigin);
      return response;
    },

    async MailGetMailIdByStableMimeId({ stableMimeId }) {
      const response = await call(
        'MailGetMailIdByStableMimeId',
        { $select: 'mailId' },
        { ids: { stableMimeId } },
      );
      if (response.isErr()) return response;
      const { mailId } = response.value.message ?? {};
      if (mailId) return ok({ mailId });
      return err({
        code: GlobalErrCode.MAIL_GET_MAIL_ID_BY_STABLE_MIME_ID_SERVER_NOT_RESPONSE_MAIL_ID,
        reason: 'server not response mailId when call /v2/me/messages/{stableMimeId}',
      });
    },

    async MailGetMailDownloadUrl({ mailId, fileName, contentDisposition, charset = '' }) {
      const response = await call('MailGetMailDownloadUrl', { mailId, full: 0 });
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
