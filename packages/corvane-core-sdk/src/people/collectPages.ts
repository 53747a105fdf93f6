import { type EitherResult, ok } from 'corvane-err-utils';

/** Fetches a list page by page, up to its total or `maxPages`. A failed page fails the whole. */
export async function collectPages<Entry>(
  fetchPage: (offset: number) => Promise<EitherResult<{ entries: Entry[]; total: number }>>,
  maxPages: number,
): Promise<EitherResult<Entry[]>> {
  const all: Entry[] = [];
  for (let count = 0; count < maxPages; count++) {
    const page = await fetchPage(all.length);
    if (page.isErr()) return page;
    all.push(...page.value.entries);
    if (page.value.entries.length === 0 || all.length >= page.value.total) break;
  }
  return ok(all);
}
