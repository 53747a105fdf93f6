/** The attachment's URL at the stream server. It contains the access token: never log it. */
export function buildAttachmentUrl(attachment: {
  streamPath: string;
  accessToken: string;
  mailId: string;
  attachmentId: string;
  attachmentName: string;
  confidentialIdentity?: string;
}): string {
  const url = new URL('v1/attachment', attachment.streamPath);
  const data = {
    fileId: attachment.attachmentId,
    fileType: '0',
    mailId: attachment.mailId,
    originalFileName: attachment.attachmentName,
    presentMethod: 'inline',
    secretConfidentiality: attachment.confidentialIdentity,
  };
  url.searchParams.append('accesstoken', attachment.accessToken);
  url.searchParams.append('data', JSON.stringify(data));
  return url.href;
}
