/** What identifies an attachment to the mail service. */
export interface AttachmentReference {
  /** Id of the mail, or other object, that holds the attachment. */
  objectId: string;
  attachmentId: string;
  /** The mailbox that owns the object. */
  owner: string;
  fileName: string;
  /** Kind of the holding object; "mail" for a mail. */
  objectType: string;
  clientExtraInfo?: {
    /** Set for an attachment that is reached through a confidential mail's delegate. */
    confidentialityDelegate?: { owner: string; mailId: string };
  };
}
