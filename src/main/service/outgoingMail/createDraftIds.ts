import type { EitherResult } from 'corvane-err-utils';
import type { RequestResponse } from 'corvane-request-routes';
import { createKeyedQueue, waitUpTo } from 'corvane-utils';

const MAX_ENTRIES = 1000;
/** A command that waits no longer may find the draft gone. */
const longestWaitMs = 2000;

export type DraftIds = ReturnType<typeof createDraftIds>;

/** A draft gets a new mail id with every save. This leads from any of its old ids to the newest. */
export function createDraftIds() {
  const mappings = new Map<string, { newMailId: string; sequence: number }>();
  const runningSaves = createKeyedQueue();
  let saveCount = 0;

  function getLatestMailId(mailId: string): string {
    const visited = new Set<string>();
    let latest = mailId;
    while (true) {
      const next = mappings.get(latest)?.newMailId;
      if (next === undefined || visited.add(latest).has(next)) return latest;
      latest = next;
    }
  }

  return {
    /** Call when a save starts. A late response can't undo that of a later save. */
    noteSave(mailId: string, saving: Promise<EitherResult<RequestResponse<'MailSaveMail'>>>): void {
      saveCount += 1;
      const sequence = saveCount;
      const noted = saving.then((response) => {
        const newMailId = response.isOk() ? response.value.data?.mailId : undefined;
        const known = mappings.get(mailId);
        if (!newMailId || newMailId === mailId || (known && known.sequence > sequence)) return;
        const [oldest] = mappings.keys();
        if (!known && mappings.size >= MAX_ENTRIES && oldest !== undefined) mappings.delete(oldest);
        mappings.set(mailId, { newMailId, sequence });
      });
      void runningSaves(mailId, () => Promise.allSettled([noted]));
    },

    getLatestMailId,

    /** For a command on mails, some of which may be drafts that are just being saved. */
    async waitForLatestMailIds(mailIds: readonly string[]): Promise<string[]> {
      const saved = mailIds.map(getLatestMailId);
      await waitUpTo(
        longestWaitMs,
        runningSaves(saved, async () => true),
      );
      return mailIds.map(getLatestMailId);
    },
  };
}
