import type { AccountInfo } from '../../common/bridge/accountManager.ts';
import { accountKey } from '../service/storage/index.ts';

/** Why an account can't be used: a code, and a text for the person. */
export interface FailureMark {
  code: string;
  message: string;
}

/** What is wrong with accounts in this run of the application. */
export interface AccountMarks {
  /** The account's service was out of reach; nothing is wrong with its login. */
  markOffline(email: string, mark: FailureMark): void;
  /** The account's login is no longer good. */
  markReauthRequired(email: string, mark: FailureMark): void;
  clear(email: string): void;
  /** An account that is out of reach counts as that, whatever else is wrong with it. */
  find(email: string): (FailureMark & Pick<AccountInfo, 'status'>) | undefined;
  listOffline(): string[];
}

export function createAccountMarks(): AccountMarks {
  const offline = new Map<string, FailureMark>();
  const reauthRequired = new Map<string, FailureMark>();
  return {
    markOffline: (email, mark) => void offline.set(accountKey(email), mark),
    markReauthRequired(email, mark) {
      // Whoever refuses a login has been reached.
      offline.delete(accountKey(email));
      reauthRequired.set(accountKey(email), mark);
    },
    clear(email) {
      offline.delete(accountKey(email));
      reauthRequired.delete(accountKey(email));
    },
    find(email) {
      const offlineMark = offline.get(accountKey(email));
      if (offlineMark) return { ...offlineMark, status: 'offline' };
      const reauthMark = reauthRequired.get(accountKey(email));
      return reauthMark && { ...reauthMark, status: 'reauth_required' };
    },
    listOffline: () => [...offline.keys()],
  };
}
