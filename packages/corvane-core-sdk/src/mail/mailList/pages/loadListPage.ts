import type { EitherResult } from 'corvane-err-utils';
import { unreadableResponse } from '../../../base/malformedResponse.ts';

/** Reads a page. A local cache may first return a partial snapshot; one more read completes it. */
export async function loadListPage<Page extends { pageIncomplete?: boolean }>({
  read,
  isExpired,
  onSnapshot,
}: {
  read: (waitForComplete?: true) => Promise<EitherResult<Page>>;
  isExpired: () => boolean;
  onSnapshot?: (snapshot: Page) => void;
}): Promise<EitherResult<Page>> {
  const snapshot = await read().catch(unreadableResponse);
  if (snapshot.isErr() || isExpired()) return snapshot;
  if (snapshot.value.pageIncomplete !== true) return snapshot;
  onSnapshot?.(snapshot.value);
  return read(true).catch(unreadableResponse);
}
