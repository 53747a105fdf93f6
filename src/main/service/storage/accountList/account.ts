export const ACCOUNT_TYPE = { PST: 'pst', CORVANE: 'corvane' } as const;
export type ACCOUNT_TYPE = (typeof ACCOUNT_TYPE)[keyof typeof ACCOUNT_TYPE];

/** A mailbox that the application knows: an account of the service, or an imported one. */
export interface Account {
  id: number;
  name: string;
  /** The address; empty for an imported mailbox. */
  email: string;
  type: ACCOUNT_TYPE;
  status: string;
  connectionConfig: string;
  /** The account's directory below the user-data root. */
  relativeDataPath: string;
  /** The user has logged out: the account is only remembered. */
  retainedOnly: boolean;
  createdAt: number | string;
}

/** A directory of a removed account that still has to be deleted. */
export interface PendingAccountCleanup {
  cleanupId: number;
  accountEmail: string;
  relativeDataPath: string;
}
