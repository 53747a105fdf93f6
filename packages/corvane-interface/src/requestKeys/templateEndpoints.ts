import { gatewayGet, gatewayPost } from './endpoint.ts';

/** Mail templates and mail merge. */
export const templateEndpoints = {
  AddRecentUsedTemplate: gatewayPost('v2/me/messageTemplates/addRecent'),
  CopyMailTemplateToDraft: gatewayPost('v2/me/messageTemplates/copyToDraft'),
  CopyMailTemplateToMail: gatewayPost('v2/me/messageTemplates/copyToMail'),
  CreateMailTemplate: gatewayPost('v2/me/messageTemplates/create'),
  CreateUploadAttachmentSession: gatewayPost(
    'v2/me/messageTemplates/{id}/attachments/createUploadSession',
  ),
  DeleteMailTemplate: gatewayPost('v2/me/messageTemplates/delete'),
  GetMailTemplateAttachmentDownloadUrl: gatewayGet(
    'v2/me/messageTemplates/{id}/attachments/{attachmentId}/$location',
  ),
  GetMailTemplateDetail: gatewayPost('v2/me/messageTemplates/get'),
  GetRecentUsedTemplateList: gatewayPost('v2/me/messageTemplates/listRecent'),
  ListMailTemplateAttachments: gatewayPost('v2/me/messageTemplates/listAttachments'),
  PublishMailTemplate: gatewayPost('v2/me/messageTemplates/publish'),
  RemoveRecentUsedTemplate: gatewayPost('v2/me/messageTemplates/removeRecent'),
  SearchMailTemplates: gatewayPost('v2/me/messageTemplates/search'),
  UpdateMailTemplate: gatewayPost('v2/me/messageTemplates/update'),
  UpdateMailTemplateScope: gatewayPost('v2/me/messageTemplates/updateScope'),

  MailMergeCheckSend: gatewayPost('v2/me/mailMerge/checkSend'),
  MailMergeMatchAttachments: gatewayPost('v2/me/mailMerge/matchAttachments'),
  MailMergePreview: gatewayPost('v2/me/mailMerge/preview'),
  MailMergeUploadAttachment: gatewayPost('v2/me/mailMerge/attachments/upload'),
  MailMergeUploadFile: gatewayPost('v2/me/mailMerge/upload'),
};
