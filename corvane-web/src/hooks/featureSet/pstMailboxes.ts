import type { PSTMailSDK } from 'corvane-core-sdk/pst';
import type { EitherResult } from 'corvane-err-utils';
import type { ReadonlyObservable } from 'corvane-utils';
import type {
  PstDataSourceContract,
  PstFileChoice,
  PstImportRequest,
  PstMailboxEntry,
} from '#common/bridge/pstMailbox.ts';

type Outcome<T = undefined> = Promise<EitherResult<T>>;
type Mailbox = { accountId: string };
type Events = PstDataSourceContract['events'];

/** Undefined until it has loaded. */
export type PstMailboxList = EitherResult<PstMailboxEntry[]> | undefined;

/** Imports and manages mailboxes. An operation rejects when the main process can't be reached. */
export interface PstMailboxManagement {
  getMailboxList(): Outcome<PstMailboxEntry[]>;
  selectPSTFile(): Outcome<PstFileChoice | undefined>;
  importMailboxFromPST(request: PstImportRequest): Outcome<Mailbox>;
  cancelImportMailboxFromPST(mailbox: Mailbox): Outcome;
  removeMailbox(mailbox: Mailbox): Outcome;
  updateMailboxDisplayName(mailbox: Mailbox & { name: string }): Outcome;
  /** Returns an unsubscribe function. */
  on<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => void): () => void;
}

export interface PstMailboxes {
  imported: {
    mailboxes: ReadonlyObservable<PstMailboxList>;
    /** Only a mailbox whose mail is completely stored has an SDK. */
    getPstMailSDK(mailboxId: string): PSTMailSDK | undefined;
    reload(): Promise<void>;
  };
  management: PstMailboxManagement;
}
