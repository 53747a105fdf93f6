import {
  gatewayGet,
  gatewayPost,
  inAnyOrder,
  read,
  removal,
  repeatableWrite,
  write,
} from './endpoint.ts';

/** Mail templates and mail merge. */
export const templateEndpoints = {
  AddRecentUsedTemplate: repeatableWrite(gatewayPost('v2/me/messageTemplates/addRecent'), ['id']),
  // Nobody sees the drafts and hidden mails that a lost response leaves behind.
  CopyMailTemplateToDraft: repeatableWrite(
    gatewayPost('v2/me/messageTemplates/copyToDraft'),
    inAnyOrder,
  ),
  CopyMailTemplateToMail: repeatableWrite(
    gatewayPost('v2/me/messageTemplates/copyToMail'),
    inAnyOrder,
  ),
  CreateMailTemplate: repeatableWrite(gatewayPost('v2/me/messageTemplates/create'), inAnyOrder),
  CreateUploadAttachmentSession: repeatableWrite(
    gatewayPost('v2/me/messageTemplates/{id}/attachments/createUploadSession'),
    inAnyOrder,
  ),
  DeleteMailTemplate: removal(gatewayPost('v2/me/messageTemplates/delete'), ['id']),
  GetMailTemplateAttachmentDownloadUrl: read(
    gatewayGet('v2/me/messageTemplates/{id}/attachments/{attachmentId}/$location'),
  ),
  GetMailTemplateDetail: read(gatewayPost('v2/me/messageTemplates/get')),
  GetRecentUsedTemplateList: read(gatewayPost('v2/me/messageTemplates/listRecent')),
  ListMailTemplateAttachments: read(gatewayPost('v2/me/messageTemplates/listAttachments')),
  PublishMailTemplate: write(gatewayPost('v2/me/messageTemplates/publish'), ['id']),
  RemoveRecentUsedTemplate: removal(gatewayPost('v2/me/messageTemplates/removeRecent'), ['id']),
  SearchMailTemplates: read(gatewayPost('v2/me/messageTemplates/search')),
  UpdateMailTemplate: repeatableWrite(gatewayPost('v2/me/messageTemplates/update'), ['id']),
  UpdateMailTemplateScope: repeatableWrite(gatewayPost('v2/me/messageTemplates/updateScope'), [
    'id',
  ]),

  MailMergeCheckSend: read(gatewayPost('v2/me/mailMerge/checkSend')),
  // Each returns a new file; one that nobody knows of has no effect.
  MailMergeMatchAttachments: repeatableWrite(
    gatewayPost('v2/me/mailMerge/matchAttachments'),
    inAnyOrder,
  ),
  MailMergePreview: read(gatewayPost('v2/me/mailMerge/preview')),
  MailMergeUploadAttachment: repeatableWrite(
    gatewayPost('v2/me/mailMerge/attachments/upload'),
    inAnyOrder,
  ),
  MailMergeUploadFile: repeatableWrite(gatewayPost('v2/me/mailMerge/upload'), inAnyOrder),
};
