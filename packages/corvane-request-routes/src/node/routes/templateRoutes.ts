import { fileForm } from '../calls/fileForm.ts';
import { uploadFileTimeout } from '../timeouts.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** Mail templates and mail merge. */
export const createTemplateRoutes: RouteFamily = ({ call, openFile }) => ({
  CreateUploadAttachmentSession: ({ id, attachment }) =>
    call('CreateUploadAttachmentSession', { attachment }, { ids: { id } }),

  async MailMergeUploadFile({ file, rcptColumnName, attachmentColumnName, variables }) {
    const opened = await openFile(file);
    if (opened.isErr()) return opened;
    return call('MailMergeUploadFile', fileForm(opened.value), {
      query: {
        rcptColumnName,
        attachmentColumnName: attachmentColumnName || undefined,
        variables: variables?.join(','),
      },
      timeout: uploadFileTimeout,
    });
  },

  async MailMergeUploadAttachment({ file }) {
    const opened = await openFile(file);
    if (opened.isErr()) return opened;
    return call('MailMergeUploadAttachment', fileForm(opened.value), {
      timeout: uploadFileTimeout,
    });
  },
});
