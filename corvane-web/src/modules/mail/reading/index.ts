export { MailDetailAttachmentList } from './attachments/MailDetailAttachmentList.tsx';
export { SessionDetailV2 } from './conversation/SessionDetailV2.tsx';
export { WithSessionData } from './conversation/WithSessionData.tsx';
export { useMail, useSession } from './detailHooks.ts';
export { CopyableRecipientsList, MailRecipientDetail } from './header/recipients.tsx';
export { MailDetailV2 } from './MailDetailV2.tsx';
export type * from './paneProps.ts';
export { useExperimentalReplyActions } from './replies/useExperimentalReplyActions.ts';
export { useMailReadAudit } from './useMailReadAudit.ts';
