import { mailWriteOperationTimeout, policyCheckTimeout, uploadFileTimeout } from '../timeouts.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** Writing, sending and importing mail. */
export const createMailSendingRoutes: RouteFamily = ({ call, openFile }) => ({
  MailSaveMail: (parameters) =>
    call('MailSaveMail', parameters, { timeout: mailWriteOperationTimeout }),

  MailSendMail: (parameters) =>
    call('MailSendMail', parameters, { timeout: mailWriteOperationTimeout }),

  MailDlpQuickCheck: (parameters) =>
    call('MailDlpQuickCheck', parameters, { timeout: policyCheckTimeout }),

  async MailGetReplyAllReceipients({ mailId }) {
    const response = await call('MailGetReplyAllReceipients', {}, { ids: { mailId } });
    return response.applyOnOk(
      ({ message }) =>
        message && {
          to: message.toRecipients,
          cc: message.ccRecipients,
          bcc: message.bccRecipients,
        },
    );
  },

  SettingGeneralGetSignatureExtList: () => call('SettingGeneralGetSignatureExtList', {}),

  SettingGeneralGetSignatureExt: ({ signatureId }) =>
    call('SettingGeneralGetSignatureExt', { signatureId }),

  async MailImportEmlFile({ folderId, fileInfo }) {
    const file = await openFile(fileInfo);
    if (file.isErr()) return file;
    return call('MailImportEmlFile', file.value, {
      ids: { folderId },
      headers: { 'content-type': 'application/octet-stream' },
      timeout: uploadFileTimeout,
    });
  },
});
