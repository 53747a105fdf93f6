export * from './HtmlRenderer.tsx';
export * from './MailBodyIframe.ts';
export * from './NodePreviewDialog.ts';
