import type { LocalMailSearch } from '../localMailSearch/index.ts';
import type { CoreApiMailClient } from '../mailCache/index.ts';
import type { CoreApiMailUtils } from '../mailConversion/index.ts';
import type { FailWhenOffline } from '../networkStatus/index.ts';
import type { WriteTracker } from './createWriteTracker.ts';

/** What the routes that serve mail from the cache work with. */
export interface LocalMail {
  storage: CoreApiMailClient;
  converter: CoreApiMailUtils;
  localMailSearch: LocalMailSearch;
  writes: WriteTracker;
  isOnline(): boolean;
  failWhenOffline: FailWhenOffline;
  /** Tells the service about mail that was marked without it, once it can be reached. */
  sendReadMarks(): void;
}
