import type { ValueOf } from '../utils/valueOf.ts';

/** What the service can do with mails in one request. */
export const RpcMailOperation = {
  Delete: 'delete',
  PermanentlyDelete: 'delete_permanent',
  Trust: 'trust',
  Move: 'move',
  MarkSpam: 'markspam',
  MarkPhishing: 'markspam_phishing',
  MarkRead: 'markread',
  MarkUnread: 'markunread',
  ChangeTag: 'changetag',
} as const;
export type RpcMailOperation = ValueOf<typeof RpcMailOperation>;

/** What a virus scan says of an attachment, unless it is clean. */
export const ScanMailAttachmentResult = { NoResult: 'no_result', HasVirus: 'has_virus' } as const;
export type ScanMailAttachmentResult = ValueOf<typeof ScanMailAttachmentResult>;
