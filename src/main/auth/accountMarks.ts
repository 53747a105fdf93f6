import { emailKey } from 'corvane-spec';
import type { AccountInfo } from '#common/bridge/accountManager.ts';

/** Why an account can't be used: a code, and a text for the user. */
export interface FailureMark {
  code: string;
  message: string;
}

type AccountMark = FailureMark & Pick<AccountInfo, 'status'>;

/** What is wrong with accounts in this run of the application. */
export interface AccountMarks {
  /** The account's service was out of reach; nothing is wrong with its login. */
  markOffline(email: string, mark: FailureMark): void;
  /** The account's login is no longer good. */
  markReauthRequired(email: string, mark: FailureMark): void;
  clear(email: string): void;
  /** An account that is out of reach counts as that, whatever else is wrong with it. */
  find(email: string): AccountMark | undefined;
  listOffline(): string[];
}

export function createAccountMarks(): AccountMarks {
  // The latest mark tells all: whoever refuses a login has been reached.
  const marks = new Map<string, AccountMark>();
  return {
    markOffline: (email, mark) => void marks.set(emailKey(email), { ...mark, status: 'offline' }),
    markReauthRequired: (email, mark) =>
      void marks.set(emailKey(email), { ...mark, status: 'reauth_required' }),
    clear: (email) => void marks.delete(emailKey(email)),
    find: (email) => marks.get(emailKey(email)),
    listOffline: () => [...marks.keys()].filter((key) => marks.get(key)?.status === 'offline'),
  };
}
