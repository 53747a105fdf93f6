import { err, ok } from 'corvane-err-utils';
import { unwrap } from 'corvane-testing/node';
import { describe, expect, it } from 'vitest';
import {
  eventually,
  type Inbox,
  inbox,
  loaded,
  newestDate,
  range,
  startInbox,
  subjects,
} from '../testing/startInbox.ts';
import { transformConversationToSession } from './transformConversationToSession.ts';

const failure = err({ code: 'http:503', reason: 'unavailable' });
const sortProperty = { field: 'date', isDescending: true };
const openQuery = (t: Inbox, query = 'folderId="2"', pageSize = 10) =>
  loaded(t.mailSDK.getQueryMailListRM({ query, pageSize, sortProperties: [sortProperty] }));

describe('folder lists', () => {
  it('pages a folder to its end, and keeps its length on a silent reload', async () => {
    const t = await startInbox(45);
    const list = await loaded(t.mailSDK.getListFolderMessagesRM({ ...inbox, pageSize: 10 }));
    while (list.value.hasMore) {
      list.loadMore();
      list.loadMore();
      await loaded(list);
    }
    expect(subjects(list.value.mailList)).toEqual(range(0, 45));
    expect(t.sent('MailListFolderMessages')).toHaveLength(5);
    await list.reload({ isSilence: true });
    expect([subjects(list.value.mailList), list.value.hasMore]).toEqual([range(0, 45), false]);
  });

  it('reloads only the first ten pages of a long list, and goes on from where it was', async () => {
    const t = await startInbox(45);
    const list = await loaded(t.mailSDK.getListFolderMessagesRM({ ...inbox, pageSize: 3 }));
    while (list.value.mailList.length < 39) {
      list.loadMore();
      await loaded(list);
    }
    await list.reload({ isSilence: true });
    expect(t.sent('MailListFolderMessages')).toHaveLength(13 + 10);
    list.loadMore();
    expect(subjects((await loaded(list)).value.mailList)).toEqual(range(0, 42));
  });

  it('requests one page of a long list for a new mail', async () => {
    const t = await startInbox(45);
    const list = await loaded(t.mailSDK.getListFolderMessagesRM({ ...inbox, pageSize: 10 }));
    while (list.value.hasMore) {
      list.loadMore();
      await loaded(list);
    }
    t.receive({ subject: 'New' });
    await t.push();
    await eventually(() => subjects(list.value.mailList)).toEqual(['New', ...range(0, 45)]);
    expect(t.sent('MailListFolderMessages')).toHaveLength(5 + 1);
    await list.reload({ isSilence: true });
    expect(t.sent('MailListFolderMessages')).toHaveLength(6 + 5);
  });

  it('lists a time window in ascending order, at most 100 per request', async () => {
    const t = await startInbox(10);
    const startTime = new Date(newestDate - 4 * 60_000).toISOString();
    const params = { ...inbox, pageSize: 250, startTime, endTime: newestDate, isAscending: true };
    const mails = await loaded(t.mailSDK.getListFolderMessagesRM(params));
    const sessions = await loaded(t.mailSDK.getListConversationsRM(params));
    expect(subjects(mails.value.mailList)).toEqual(range(1, 5).reverse());
    expect(subjects(sessions.value.sessionList)).toEqual(range(1, 5).reverse());
  });

  it('ends a list whose response has no cursor', async () => {
    const t = await startInbox(0);
    t.interceptNext('MailListFolderMessages', () => ok({ messages: [{ id: '1', mailId: 'a' }] }));
    t.interceptNext('MailListConversations', () => ok({ conversations: [], hasMore: true }));
    const mails = await loaded(t.mailSDK.getListFolderMessagesRM({ ...inbox, pageSize: 10 }));
    const sessions = await loaded(t.mailSDK.getListConversationsRM({ ...inbox, pageSize: 10 }));
    expect([mails.value.hasMore, sessions.value.hasMore]).toEqual([false, false]);
  });

  it('sends no request while held, and reloads once when shown again', async () => {
    const t = await startInbox(2);
    const list = await loaded(t.mailSDK.getListFolderMessagesRM({ ...inbox, pageSize: 10 }));
    list.setHeld(true);
    for (const subject of ['First', 'Second']) {
      t.receive({ subject });
      await t.push();
    }
    t.emit('MailReadStatusUpdate', { mailIds: t.mailIds, isRead: true });
    expect(list.value.mailList.map(({ isRead }) => isRead)).toEqual([true, true]);
    expect(t.sent('MailListFolderMessages')).toHaveLength(1);
    list.setHeld(false);
    await eventually(() => list.value.mailList).toHaveLength(4);
    expect(t.sent('MailListFolderMessages')).toHaveLength(2);
  });

  it('does not reload while the desktop caches older mail', async () => {
    const t = await startInbox(2);
    const lists = [
      await loaded(t.mailSDK.getListFolderMessagesRM({ ...inbox, pageSize: 10 })),
      await loaded(t.mailSDK.getListConversationsRM({ ...inbox, pageSize: 10 })),
    ];
    const affectedFolders = [{ id: inbox.folderId, unread: 2 }];
    t.emit('MailIncrementUpdate', { affectedFolders, historyOnly: true });
    await Promise.all(lists.map((list) => list.reload({ isSilence: true })));
    expect(t.sent('MailListFolderMessages')).toHaveLength(2);
    expect(t.sent('MailListConversations')).toHaveLength(2);
  });

  it('names senders by name, local part or raw address', () => {
    const senders = [
      { name: 'Ann', email: 'a@x.example' },
      { email: 'bob@x.example' },
      { email: '?' },
    ];
    const session = transformConversationToSession({ senders, flag: 'FLAG_FORWARD' });
    expect(session.from.map(({ displayName }) => displayName)).toEqual(['Ann', 'bob', '?']);
    expect(session).toMatchObject({ id: '', timestamp: 0, status: 3, read: false });
  });
});

describe('groups', () => {
  it('groups a folder by sender and opens a group', async () => {
    const zoe = { name: 'Zoe "Z" Adams', email: 'adams@firm.example' };
    const t = await startInbox(25, (index) => (index % 2 ? { from: zoe } : {}));
    const bucketDefinition = { isDescending: true, sortBy: 'labelAsString' } as const;
    const aggregationOption = { field: 'fromEmail', size: 1000, bucketDefinition };
    const model = t.mailSDK.getQueryMailAggregationsRM({
      query: inbox,
      aggregationOption,
      sortProperty,
    });
    await eventually(() => model.value.groups).toMatchObject([
      { bucketInfo: { key: zoe.email, label: zoe.name }, total: 12 },
      { bucketInfo: { label: 'Ann Lee' }, total: 13 },
    ]);

    const group = await openQuery(t, model.value.groups[0]?.query);
    await group.loadNextPage();
    expect(subjects(group.value.mailList)).toEqual(range(0, 25).filter((_, index) => index % 2));
    expect(group.value.hasMore).toBe(false);

    const ids = t.mailIds.slice(1, 2);
    await t.operate('delete', ids);
    t.emit('MailFolderIdUpdate', { type: 'mail', ids, destFolderId: '6' });
    await eventually(() => [model.value.groups[0]?.total, group.value.mailList.length]).toEqual([
      11, 11,
    ]);
  });

  it('returns every range with its own bounds, and a query that finds what it counted', async () => {
    const t = await startInbox(10, (index) => ({ body: 'x'.repeat(index * 100) }));
    const minutesAgo = (minutes: number) => newestDate - minutes * 60_000;
    const iso = (minutes: number) => new Date(minutesAgo(minutes)).toISOString();
    const cases = [
      {
        field: 'date',
        ranges: [{ from: 0, to: minutesAgo(60) }, { from: iso(60), to: iso(3) }, { from: iso(3) }],
        totals: [0, 6, 4],
      },
      {
        field: 'size',
        ranges: [
          { from: '0', to: '300' },
          { from: '300', to: `${2 ** 53 - 1}` },
        ],
        totals: [3, 7],
      },
    ];
    for (const { field, ranges, totals } of cases) {
      const aggregationOption = {
        field,
        size: 0,
        bucketDefinition: { isDescending: false, ranges },
      };
      const { groups } = unwrap(
        await t.mailSDK.getMailAggregations({ query: {}, aggregationOption, sortProperty }),
      );
      expect(groups.map(({ bucketInfo }) => bucketInfo.range)).toEqual(ranges);
      expect(groups.map(({ total }) => total)).toEqual(totals);
      const lists = await Promise.all(groups.map(({ query }) => openQuery(t, query)));
      expect(lists.map(({ value }) => value.total)).toEqual(totals);
    }
  });
});

describe('the query list', () => {
  const key = 'MailQueryMailListV2';

  it('ends without a cursor, but not without a total', async () => {
    const t = await startInbox(25);
    t.interceptNext(key, async (send) => ok({ ...unwrap(await send()), nextCursor: undefined }));
    const list = await openQuery(t);
    expect(list.value.hasMore).toBe(false);
    t.interceptNext(key, async (send) => ok({ ...unwrap(await send()), total: undefined }));
    await list.reload();
    expect(list.value.hasMore).toBe(true);
  });

  it.each([
    [true, range(0, 20)],
    [false, range(0, 10)],
  ])(
    'goes on at the right place after a failed reload (silent: %s)',
    async (isSilence, expected) => {
      const t = await startInbox(25);
      const list = await openQuery(t);
      t.interceptNext(key, () => failure);
      await list.reload({ isSilence });
      expect(list.value.mailList).toHaveLength(isSilence ? 10 : 0);
      await list.loadNextPage();
      expect(subjects(list.value.mailList)).toEqual(expected);
    },
  );

  it('reports a mailbox that is not indexed yet', async () => {
    const t = await startInbox(0);
    const body = { detailErrorCode: 'search.dataUnavailable' };
    t.service.control.failNext({ request: key, failure: { status: 422, body } });
    expect((await openQuery(t)).value.loadingMoreError?.code).toBe(
      'MAIL_LIST_SEARCH_DATA_UNAVAILABLE',
    );
  });
});

it('tells unread mail that arrived in the same second as a view from what the view saw', async () => {
  const t = await startInbox(2);
  const view = { viewedAt: newestDate + 400, folderIds: [inbox.folderId] };
  const boundaryMailIds = unwrap(await t.mailSDK.captureUnreadMailView(view));
  expect(boundaryMailIds).toHaveLength(1);
  const hasNew = async (boundary?: string[]) =>
    unwrap(await t.mailSDK.hasUnreadMailSince({ ...view, boundaryMailIds: boundary }));
  expect(await hasNew(boundaryMailIds)).toBe(false);
  t.receive({ date: newestDate + 700 });
  expect([await hasNew(boundaryMailIds), await hasNew()]).toEqual([true, false]);
  t.receive({ date: newestDate + 1000 });
  expect(await hasNew()).toBe(true);
});
