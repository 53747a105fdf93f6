import { type EitherResult, ok, serializeResult } from 'corvane-err-utils';
import type { IRequestError } from 'corvane-httpclient';
import { type Endpoint, requestEndpoints } from 'corvane-interface';
import { fileForm } from '../calls/fileForm.ts';
import { requestInChunks } from '../calls/requestInChunks.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** Certificates, and what quarantine holds back. */
export const createSecurityRoutes: RouteFamily = ({ call, sendBatch, openFile }) => {
  /** Sends the same query for several email addresses and returns one serialised result for each. */
  function requestEach<Outcome>(
    emails: string[],
    { method, path }: Endpoint,
    query: string,
    read: (response: EitherResult<unknown, IRequestError>) => EitherResult<Outcome>,
  ) {
    return requestInChunks(emails, async (slice) => {
      const requests = slice.map((email) => ({
        method,
        url: `${path.replace('{email}', encodeURIComponent(email))}${query}`,
      }));
      const responses = await sendBatch('v2/$batch', requests);
      return responses.applyOnOk((all) => all.map((response) => serializeResult(read(response))));
    });
  }

  return {
    AccountGetBatchContactSMIMEPublicKeys: ({ emails }) =>
      requestEach(
        emails,
        requestEndpoints.AccountGetBatchContactSMIMEPublicKeys,
        '',
        (response) => {
          if (response.isErr()) {
            return response.value.code === 'rpc:smime.certNotFound'
              ? ok({ detail: undefined })
              : response;
          }
          const entry = response.value as { contact?: { detail?: unknown } } | undefined;
          return ok({ detail: entry?.contact?.detail });
        },
      ),

    GetQuarantineBatchMailNumber({ emails, enableUserSecureEmailGatewayQuarantineSearch }) {
      const endpoint = requestEndpoints.GetQuarantineBatchMailNumber;
      const isSecureGateway = enableUserSecureEmailGatewayQuarantineSearch && endpoint.newer;
      return requestEach(
        emails,
        isSecureGateway || endpoint,
        isSecureGateway ? '?size=1&isManualProcessed=false' : '?size=1',
        (response) =>
          response.applyOnOk((page) => ({ total: (page as QuarantinePage | undefined)?.total })),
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
