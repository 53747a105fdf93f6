import { parseAddr } from 'corvane-spec';

const delegationPath = '/corvane/internalLinks/operateDelegate';

/** The email address whose delegation a link accepts; undefined unless the link is exactly that. */
export function getDelegationOwner(href: string | null | undefined): string | undefined {
  const url = URL.parse(href ?? '');
  if (!url || !/^https?:$/.test(url.protocol) || url.pathname !== delegationPath) return undefined;
  if (url.username || url.password || url.hash) return undefined;
  const query = url.searchParams;
  if (query.size !== 2 || query.get('action') !== 'agreed') return undefined;
  const owner = query.get('applyId')?.trim();
  return owner && parseAddr(owner).isOk() ? owner : undefined;
}
