import type { EitherResult } from 'corvane-err-utils';
import type { CoreApiMail } from 'corvane-incremental-sync';
import type { LocalMailSearch } from '../localMailSearch/index.ts';
import type { CoreApiMailClient } from '../mailCache/index.ts';
import type { CoreApiMailUtils } from '../mailConversion/index.ts';
import type { FailWhenOffline } from '../networkStatus/index.ts';
import type { WriteTracker } from './createWriteTracker.ts';

/** What the routes that serve mail from the cache work with. */
export interface LocalMail {
  storage: CoreApiMailClient;
  converter: CoreApiMailUtils;
  /** Returns the mail with a readable body, which must never be stored. */
  decryptMail(mail: CoreApiMail): Promise<EitherResult<CoreApiMail>>;
  localMailSearch: LocalMailSearch;
  writes: WriteTracker;
  isOnline(): boolean;
  failWhenOffline: FailWhenOffline;
  /** Tells the service about mail that was marked without it, once it can be reached. */
  sendReadMarks(): void;
}
