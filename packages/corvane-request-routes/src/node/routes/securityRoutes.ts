import { type EitherResult, ok, serializeResult } from 'corvane-err-utils';
import type { IRequestError } from 'corvane-httpclient';
import { type Endpoint, requestEndpoints } from 'corvane-interface';
import { askInSlices } from '../calls/askInSlices.ts';
import { fileForm } from '../calls/fileForm.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** Certificates, and what quarantine holds back. */
export const createSecurityRoutes: RouteFamily = ({ call, sendBatch, openFile }) => {
  /** Asks the same of several addresses and answers one serialised result for each. */
  function askForEach<Answer>(
    emails: string[],
    { method, path }: Endpoint,
    query: string,
    read: (answer: EitherResult<unknown, IRequestError>) => EitherResult<Answer>,
  ) {
    return askInSlices(emails, async (slice) => {
      const requests = slice.map((email) => ({
        method,
        url: `${path.replace('{email}', encodeURIComponent(email))}${query}`,
      }));
      const answers = await sendBatch('v2/$batch', requests);
      return answers.applyOnOk((all) => all.map((answer) => serializeResult(read(answer))));
    });
  }

  return {
    AccountGetBatchContactSMIMEPublicKeys: ({ emails }) =>
      askForEach(emails, requestEndpoints.AccountGetBatchContactSMIMEPublicKeys, '', (answer) => {
        if (answer.isErr()) {
          return answer.value.code === 'rpc:smime.certNotFound'
            ? ok({ detail: undefined })
            : answer;
        }
        const entry = answer.value as { contact?: { detail?: unknown } } | undefined;
        return ok({ detail: entry?.contact?.detail });
      }),

    GetQuarantineBatchMailNumber({ emails, enableUserSecureEmailGatewayQuarantineSearch }) {
      const endpoint = requestEndpoints.GetQuarantineBatchMailNumber;
      const isSecureGateway = enableUserSecureEmailGatewayQuarantineSearch && endpoint.newer;
      return askForEach(
        emails,
        isSecureGateway || endpoint,
        isSecureGateway ? '?size=1&isManualProcessed=false' : '?size=1',
        (answer) =>
          answer.applyOnOk((page) => ({ total: (page as QuarantinePage | undefined)?.total })),
      );
    },

    async SettingUploadSMIMEIdentityToStagingArea({ file }) {
      const opened = await openFile(file);
      if (opened.isErr()) return opened;
      return call(requestEndpoints.SettingUploadSMIMEIdentityToStagingArea, fileForm(opened.value));
    },
  };
};

type QuarantinePage = { total?: number };
