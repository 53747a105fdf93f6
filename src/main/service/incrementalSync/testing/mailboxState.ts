import type { RequestClient } from 'corvane-request-routes';
import { listMail, unwrap } from 'corvane-testing/node';

export async function readNavigation(client: RequestClient) {
  const query = { queryFolder: '1', queryTag: '1', queryPop: '0', queryStack: '0' } as const;
  const { folders = [], tags = [] } = unwrap(await client.request('NavigateGetMailNavData', query));
  const byId = (a: { id: string }, b: { id: string }) => a.id.localeCompare(b.id);
  return {
    folders: folders
      .map(({ id, name, parentId, total, unread, order, system }) => ({
        id,
        name,
        parentId,
        total,
        unread,
        order,
        system,
      }))
      .sort(byId),
    tags: tags
      .filter(({ system }) => !system)
      .map(({ id, name, color, total, unread }) => ({ id, name, color, total, unread }))
      .sort(byId),
  };
}

/** One line per mail of a folder, in an order that does not depend on ties between dates. */
export async function readFolder(client: RequestClient, folderId: string) {
  const lines: string[] = [];
  for (let hasMore = true; hasMore; ) {
    const page = await listMail(client, { folderId }, { offset: lines.length, length: 100 });
    for (const { timestamp, mailId, id, read, tagList, subject } of page.dataList) {
      lines.push(JSON.stringify([timestamp, mailId, id, read, tagList, subject]));
    }
    hasMore = page.hasMore;
  }
  return lines.sort().reverse();
}

/** Everything that a client can list, in a form that is equal for the cache and the service. */
export async function readMailbox(client: RequestClient) {
  const navigation = await readNavigation(client);
  const mails: Record<string, string[]> = {};
  for (const { id } of navigation.folders) mails[id] = await readFolder(client, id);
  return { ...navigation, mails };
}
