import type { MailItemTarget } from 'corvane-core-sdk';

export type ComposeOrigin =
  | { type: 'default' }
  | { type: 'draft'; draftMailId: string }
  | { type: 'localDraft'; localDraftId: string }
  | {
      type: 'reply';
      replyMailId: string;
      replyAll: boolean;
      withAttachments: boolean;
      /** The answer that it starts with. */
      answer?: string;
    }
  | { type: 'forward'; forwardMailId: string }
  | {
      type: 'forwardAsAttachment';
      forwardAttachmentTargetType: MailItemTarget['type'];
      forwardAttachmentIds: readonly string[];
    }
  | { type: 'forwardAttachments'; forwardAttachmentIds: readonly string[] }
  | { type: 'sendAll' | 'sendAgain'; mailId: string }
  | {
      type: 'event';
      eventId: string;
      purpose: string;
      /** Grows with each change of the event, whose time and place the mail has. */
      sequence?: number;
    };

/** Equal for two requests that should lead to the same compose tab. */
export function generateComposeTabIdentifier(origin: ComposeOrigin & { accountId?: string }) {
  return [...(origin.accountId ? [`@${origin.accountId}`] : []), ...getSegments(origin)].join('/');
}

function getSegments(origin: ComposeOrigin): (string | number)[] {
  const { type } = origin;
  switch (type) {
    case 'default':
      return [crypto.randomUUID()];
    case 'draft':
      return [type, origin.draftMailId];
    case 'localDraft':
      return [type, origin.localDraftId];
    case 'reply':
      return [
        ...[type, origin.replyMailId, Number(origin.replyAll), Number(origin.withAttachments)],
        ...(origin.answer === undefined ? [] : [origin.answer]),
      ];
    case 'forward':
      return [type, origin.forwardMailId];
    case 'forwardAsAttachment':
      return [type, origin.forwardAttachmentTargetType, origin.forwardAttachmentIds.join(',')];
    case 'forwardAttachments':
      return [type, origin.forwardAttachmentIds.join(',')];
    case 'sendAll':
    case 'sendAgain':
      return [type, origin.mailId];
    case 'event':
      return [type, origin.eventId, origin.purpose, origin.sequence ?? 0];
    default:
      return [];
  }
}
