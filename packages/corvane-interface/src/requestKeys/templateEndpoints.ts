import { gatewayGet, gatewayPost, read, write } from './endpoint.ts';

/** Mail templates and mail merge. */
export const templateEndpoints = {
  AddRecentUsedTemplate: write(gatewayPost('v2/me/messageTemplates/addRecent')),
  CopyMailTemplateToDraft: write(gatewayPost('v2/me/messageTemplates/copyToDraft')),
  CopyMailTemplateToMail: write(gatewayPost('v2/me/messageTemplates/copyToMail')),
  CreateMailTemplate: write(gatewayPost('v2/me/messageTemplates/create')),
  CreateUploadAttachmentSession: write(
    gatewayPost('v2/me/messageTemplates/{id}/attachments/createUploadSession'),
  ),
  DeleteMailTemplate: write(gatewayPost('v2/me/messageTemplates/delete')),
  GetMailTemplateAttachmentDownloadUrl: read(
    gatewayGet('v2/me/messageTemplates/{id}/attachments/{attachmentId}/$location'),
  ),
  GetMailTemplateDetail: read(gatewayPost('v2/me/messageTemplates/get')),
  GetRecentUsedTemplateList: read(gatewayPost('v2/me/messageTemplates/listRecent')),
  ListMailTemplateAttachments: read(gatewayPost('v2/me/messageTemplates/listAttachments')),
  PublishMailTemplate: write(gatewayPost('v2/me/messageTemplates/publish')),
  RemoveRecentUsedTemplate: write(gatewayPost('v2/me/messageTemplates/removeRecent')),
  SearchMailTemplates: read(gatewayPost('v2/me/messageTemplates/search')),
  UpdateMailTemplate: write(gatewayPost('v2/me/messageTemplates/update')),
  UpdateMailTemplateScope: write(gatewayPost('v2/me/messageTemplates/updateScope')),

  MailMergeCheckSend: read(gatewayPost('v2/me/mailMerge/checkSend')),
  MailMergeMatchAttachments: write(gatewayPost('v2/me/mailMerge/matchAttachments')),
  MailMergePreview: read(gatewayPost('v2/me/mailMerge/preview')),
  MailMergeUploadAttachment: write(gatewayPost('v2/me/mailMerge/attachments/upload')),
  MailMergeUploadFile: write(gatewayPost('v2/me/mailMerge/upload')),
};
