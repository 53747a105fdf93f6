import { ok, serializeResult } from 'corvane-err-utils';
import { requestEndpoints } from 'corvane-interface';
import { fileForm } from '../calls/fileForm.ts';
import type { RouteFamily } from './RouteFamily.ts';

const fillEmail = (path: string, email: string) =>
  path.replace('{email}', encodeURIComponent(email));

/** Certificates, and what quarantine holds back. */
export const createSecurityRoutes: RouteFamily = ({ call, callBatch, openFile }) => ({
  async AccountGetBatchContactSMIMEPublicKeys({ emails }) {
    const { path } = requestEndpoints.AccountGetBatchContactSMIMEPublicKeys;
    const responses = await callBatch(
      'AccountGetBatchContactSMIMEPublicKeys',
      emails.map((email) => fillEmail(path, email)),
    );
    return responses.applyOnOk((all) =>
      all.map((response) => {
        const isWithoutKey = response.isErr() && response.value.code === 'rpc:smime.certNotFound';
        return serializeResult(
          isWithoutKey
            ? ok({ detail: undefined })
            : response.applyOnOk(({ contact }) => ({ detail: contact?.detail })),
        );
      }),
    );
  },

  async GetQuarantineBatchMailNumber({ emails, enableUserSecureEmailGatewayQuarantineSearch }) {
    const { path, newer } = requestEndpoints.GetQuarantineBatchMailNumber;
    const url =
      enableUserSecureEmailGatewayQuarantineSearch && newer
        ? `${newer.path}?size=1&isManualProcessed=false`
        : `${path}?size=1`;
    const responses = await callBatch(
      'GetQuarantineBatchMailNumber',
      emails.map((email) => fillEmail(url, email)),
    );
    return responses.applyOnOk((all) => all.map(serializeResult));
  },

  async SettingUploadSMIMEIdentityToStagingArea({ file }) {
    const opened = await openFile(file);
    if (opened.isErr()) return opened;
    return call('SettingUploadSMIMEIdentityToStagingArea', fileForm(opened.value));
  },
});
