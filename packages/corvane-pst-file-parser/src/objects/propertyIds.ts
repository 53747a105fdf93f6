/**
 * Names the 16-bit ids under which folders, messages, recipients and attachments keep their
 * properties. An id means something only for its kind of object: 0x3001 is the display name in all
 * four groups, so a lookup has to use the group that fits the object.
 */
export const FolderProperty = {
  displayName: 0x3001,
  unreadCount: 0x3603,
  hasSubfolders: 0x360a,
  containerClass: 0x3613,
};

export const MessageProperty = {
  importance: 0x0017,
  subject: 0x0037,
  submitTime: 0x0039,
  replyRecipients: 0x004f,
  conversationTopic: 0x0070,
  conversationIndex: 0x0071,
  transportHeaders: 0x007d,
  deliveryTime: 0x0e06,
  flags: 0x0e07,
  size: 0x0e08,
  body: 0x1000,
  compressedRtf: 0x1009,
  html: 0x1013,
  internetMessageId: 0x1035,
  displayName: 0x3001,
  creationTime: 0x3007,
  conversationId: 0x3013,
  internetCodePage: 0x3fde,
  messageCodePage: 0x3ffd,
};

export const RECIPIENT_TYPE = 0x0c15;

/**
 * Name, address and SMTP address are separate properties, so a person takes three ids.
 */
export const AddressProperties = {
  from: { name: 0x0042, address: 0x0065, smtpAddress: 0x5d02 },
  sender: { name: 0x0c1a, address: 0x0c1f, smtpAddress: 0x5d01 },
  recipient: { name: 0x3001, address: 0x3003, smtpAddress: 0x39fe },
};

export const AttachmentProperty = {
  size: 0x0e20,
  displayName: 0x3001,
  data: 0x3701,
  shortFileName: 0x3704,
  method: 0x3705,
  longFileName: 0x3707,
  pathName: 0x3708,
  longPathName: 0x370d,
  mimeTag: 0x370e,
  mimeSequence: 0x3710,
  contentId: 0x3712,
};
