import { ok } from 'corvane-err-utils';
import type { ProofreadingBlock, RequestClient } from 'corvane-request-routes';

export const mistake = 'could of';

/** Responds at once, so that only the work in the page takes time. */
export function createInstantService() {
  const sent: string[] = [];
  const request = async (_key: string, { blocks }: { blocks: readonly ProofreadingBlock[] }) => {
    sent.push(...blocks.map(({ text }) => text));
    const results = blocks.map(({ blockId, blockHash, text, range }) => {
      const start = text.indexOf(mistake);
      const issue = {
        type: 'GRAMMAR',
        start,
        end: start + mistake.length,
        correction: 'could have',
      };
      return { blockId, blockHash, checkedRanges: [range], issues: start < 0 ? [] : [issue] };
    });
    return ok({ results });
  };
  return { sent, client: { request } as unknown as RequestClient };
}
