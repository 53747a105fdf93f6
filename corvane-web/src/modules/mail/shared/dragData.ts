import type { AttachmentEntry } from 'corvane-core-sdk';
import type { BigAttachmentEntry } from 'corvane-request-routes';
import { type CoreSDK, createTypedDragDataAccessorHook } from '#web/hooks/index.ts';
import type { MailActionTarget, MailTrait } from '../commands/menuAction.ts';

export interface MailDragData {
  /** The account that the mails belong to. They can be dropped where another one is shown. */
  sdk: CoreSDK;
  /** Its `folderId` is where the mails come from. */
  trait: MailTrait;
  actionTarget: MailActionTarget;
}

export interface AttachmentDragData {
  accountId: string;
  attachments: readonly (
    | { type: 'normal'; data: AttachmentEntry }
    | { type: 'big'; data: BigAttachmentEntry }
  )[];
}

export const useMailDragDataAccessor = createTypedDragDataAccessorHook<MailDragData>('mail-drag');

export const useAttachmentDragDataAccessor =
  createTypedDragDataAccessorHook<AttachmentDragData>('attachment-drag');
