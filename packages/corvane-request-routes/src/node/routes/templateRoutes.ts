import { requestEndpoints } from 'corvane-interface';
import { serializeQuery } from 'corvane-utils';
import { fileForm } from '../calls/fileForm.ts';
import { uploadFileTimeout } from '../timeouts.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** Mail templates and mail merge. */
export const createTemplateRoutes: RouteFamily = ({ call, openFile }) => ({
  CreateUploadAttachmentSession: ({ id, attachment }) =>
    call(requestEndpoints.CreateUploadAttachmentSession, { attachment }, { ids: { id } }),

  async MailMergeUploadFile({ file, rcptColumnName, attachmentColumnName, variables }) {
    const opened = await openFile(file);
    if (opened.isErr()) return opened;
    const endpoint = requestEndpoints.MailMergeUploadFile;
    const query = serializeQuery({
      rcptColumnName,
      attachmentColumnName: attachmentColumnName || undefined,
      variables: variables?.join(','),
    });
    return call({ ...endpoint, path: `${endpoint.path}?${query}` }, fileForm(opened.value), {
      timeout: uploadFileTimeout,
    });
  },

  async MailMergeUploadAttachment({ file }) {
    const opened = await openFile(file);
    if (opened.isErr()) return opened;
    return call(requestEndpoints.MailMergeUploadAttachment, fileForm(opened.value), {
      timeout: uploadFileTimeout,
    });
  },
});
