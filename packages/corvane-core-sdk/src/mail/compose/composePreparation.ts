import type { EitherResult } from 'corvane-err-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import type { MailTrackingConfig } from '../../globalConfig/mailTracking.ts';
import type { MailDetail } from '../mailDetail/index.ts';
import type { LocalFileSnapshot, MailBackup } from './drafts/backupStorage.ts';
import type { MissingFile } from './drafts/draftHeaders.ts';
import type { SenderSubscription } from './recipients/senders.ts';
import type { ComposeMailData, SendMailOption } from './sendMailData.ts';

/** The dependencies of an account, or a function that obtains them when the compose starts. */
export type ComposeDepsSource = SdkDeps | (() => Promise<EitherResult<SdkDeps>>);

/** What a compose starts from. */
export interface ComposePreparation {
  sendMailOption: SendMailOption;
  relatedMailIds: string[];
  defaultValue: Partial<ComposeMailData>;
  senders: SenderSubscription;
  repliedMail?: MailDetail;
  /** The backup that was reopened. Later backups of the compose replace it. */
  localDraftId?: string;
  /** Those of a draft that gets a new id as it opens, which the stored tabs don't know yet. */
  earlierDraftMailIds?: readonly string[];
  /** The backup was left by an editor that ended without warning. */
  isUnfinished?: boolean;
  /** The reopened backup of a mail that had been sent, unless the service has refused that. */
  sentBackup?: Pick<MailBackup, 'sendMailData' | 'sendAttempts' | 'sendKey'> & {
    files: readonly MissingFile[];
  };
  localFiles?: LocalFileSnapshot[];
  /** Files that the mail should have, but which the user has to attach again. */
  missingFiles?: MissingFile[];
  /** Empty for a mail merge whose sheet is not chosen yet. */
  mailMergeFileId?: string;
  mailTrackingConfig?: MailTrackingConfig;
  /** Deletes the draft that the service created for this compose, for when nobody has used it. */
  discardDraft?(): Promise<unknown>;
}

export type PrepareCompose = (deps: SdkDeps) => Promise<EitherResult<ComposePreparation>>;
