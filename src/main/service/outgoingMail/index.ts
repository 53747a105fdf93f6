export * from './createDraftIds.ts';
export * from './createMailSendSaveTransform.ts';
export * from './embeddedAttachmentFetcher.ts';
export * from './processHtmlMailData.ts';
