/*
 * Runs the mail cache end to end against a controllable service. A started account offers a client
 * that reads through the cache and a remote one whose answers serve as the expected result.
 * Failures are planned through the service control before the request that should meet them, so
 * several tests let the synchronisation catch up first. Where a result has to come from the cache,
 * a test stops the service or checks the reported source.
 */
import type { IMailData, MailListItem } from 'corvane-request-routes';
import { listMail, startSyncedAccount, unwrap } from 'corvane-testing/node';
import { expect, it, vi } from 'vitest';
import { openConnection } from '../storage/database/createDatabaseInstance.ts';

const inbox = { folderId: '2' };
const idsOf = ({ dataList }: { dataList: MailListItem[] }) => dataList.map(({ mailId }) => mailId);
const itemsSync = '/v1/items/sync';

it('pages back through a folder, and keeps what was read when the service is gone', async () => {
  // The account is disposed of when the test's scope ends, also after a failed assertion.
  await using account = await startSyncedAccount({ mails: 600 });
  const { client, remote } = account;
  const snapshot = await listMail(client, inbox, { waitForComplete: false });
  // Only 25 mails are cached at this point. The window is shorter than its limit while older mail
  // may exist, which is what pageIncomplete reports.
  expect(snapshot).toMatchObject({ hasMore: true, pageIncomplete: true });
  expect(snapshot.dataList).toHaveLength(25);

  // Offset 200 lies far beyond the 25 cached mails, so the client has to page back before it can
  // give the same ids as the service.
  const expected = idsOf(await listMail(remote, inbox, { offset: 200 }));
  expect(idsOf(await listMail(client, inbox, { offset: 200 }))).toEqual(expected);
  // The first mail gets opened and the second one does not, which decides what can still be read
  // offline below.
  const [mailId = '', unopenedId = ''] = expected;
  const opened = unwrap(await client.request('MailLoadMail', { mailId }));
  expect(opened.data?.body).toBeTruthy();

  // Stopping the service before the restart leaves the new client nothing but what was stored on
  // disk.
  await account.stopService();
  await account.restartClient();
  expect(idsOf(await listMail(client, inbox, { offset: 200 }))).toEqual(expected);
  expect(unwrap(await client.request('MailLoadMail', { mailId }))).toEqual(opened);
  // This mail is listed, but its body was never fetched. Opening it offline has to end in an error
  // of its own, not in an empty mail.
  const unopened = await client.request('MailLoadMail', { mailId: unopenedId });
  expect(unopened.value).toMatchObject({ code: 'MAIL_DETAIL_NOT_CACHED' });
});

it('lists and opens older mail although the first response gets lost', async () => {
  await using account = await startSyncedAccount({ mails: 600 });
  const { client, instance, service } = account;
  // A synchronisation still under way could use up the planned failure that is meant for the
  // paging step.
  await instance.sync.catchUp();
  service.control.failNext({ request: itemsSync, failure: 'cutConnection' });
  // The paging step has to succeed although its first response is cut off.
  unwrap(await instance.mailClient.loadMoreFolder('2'));
  const [mailId = ''] = idsOf(await listMail(client, inbox, { offset: 200 }));
  service.control.failNext({ request: '/v1/mail/detail', failure: 'badGateway' });
  expect(unwrap(await client.request('MailLoadMail', { mailId })).data?.body).toBeTruthy();
});

it('describes every sample mail and conversation as the web-mail server does', async () => {
  await using account = await startSyncedAccount();
  const { client, remote } = account;
  // URLs and the `name` of a nameless sender differ by design, and JSON drops absent fields. What
  // the client needs of the service's own headers in `extData`, it puts into fields.
  const ignored = [
    'name',
    'avatarAddr',
    'avatarRcp',
    'downloadUrl',
    'extData',
    'endToEndEncrypted',
    'sentByMe',
  ];
  const comparable = (value: unknown) =>
    JSON.parse(
      JSON.stringify(value, (key, field) => {
        // Links to inline images point to different places for the two clients, so each download
        // source is reduced to the same word before the bodies are compared.
        if (key === 'body') return field.replaceAll(/src="[^"]*download[^"]*"/g, 'src');
        return ignored.includes(key) ? undefined : field;
      }),
    );

  const folders =
    unwrap(
      await remote.request('NavigateGetMailNavData', {
        queryFolder: '1',
        queryTag: '0',
        queryPop: '0',
        queryStack: '0',
      }),
    ).folders ?? [];
  for (const { id: folderId } of folders) {
    const expected = await listMail(remote, { folderId }, { length: 100 });
    const listed = await listMail(client, { folderId }, { length: 100 });
    // A match lets the client's entries carry further fields, but the number of mails and their
    // order must agree.
    expect(comparable(listed.dataList)).toMatchObject(comparable(expected.dataList));
    for (const { mailId } of expected.dataList) {
      const [local, service] = await Promise.all(
        [client, remote].map(async (each) =>
          comparable(unwrap(await each.request('MailLoadMail', { mailId }))),
        ),
      );
      expect(local).toMatchObject(service);
    }
  }

  const page = { query: JSON.stringify(inbox), offset: 0, length: 100, waitForComplete: true };
  const sessions = unwrap(await remote.request('MailQuerySessionList', page)).dataList;
  const localSessions = unwrap(await client.request('MailQuerySessionList', page)).dataList;
  // Conversations are compared with toEqual, so unlike in the mail lists above an additional field
  // fails the test.
  expect(comparable(localSessions)).toEqual(comparable(sessions));
  const sessionId = sessions.find(({ totalCount }) => totalCount > 50)?.id ?? '';
  const session = unwrap(await remote.request('MailLoadSession', { sessionId })).session;
  expect(
    comparable(
      unwrap(await client.request('MailLoadSession', { sessionId, preferCache: true })).session,
    ),
  ).toMatchObject({
    mailList: comparable(session?.mailList),
  });
});

it('loads mail and conversations that are not cached, and nothing for unknown ids', async () => {
  await using account = await startSyncedAccount({ mails: 600 });
  const { client } = account;
  // The old mail is looked up through the remote client, because listing it through the cache
  // would page back and store it first.
  const [old] = (await listMail(account.remote, inbox, { offset: 300 })).dataList;
  const { mailId = '', sessionId = '', subject } = old ?? {};
  expect(unwrap(await client.request('MailLoadMail', { mailId })).data).toMatchObject({ subject });
  const { session } = unwrap(
    await client.request('MailLoadSession', { sessionId, preferCache: true }),
  );
  expect(session?.mailList).toContainEqual(expect.objectContaining({ mailId }));

  // An unknown id is a success without data. The service's 404 must not reach the page as an
  // error.
  expect(unwrap(await client.request('MailLoadMail', { mailId: 'gone' }))).toEqual({});
  expect(
    unwrap(await client.request('MailLoadSession', { sessionId: 'gone', preferCache: true })),
  ).toEqual({});
  // Conversation windows are read per folder, so a query that names just a tag is refused.
  const byTag = { query: '{"tagId":"1001"}', offset: 0, length: 20 };
  expect((await client.request('MailQuerySessionList', byTag)).value).toMatchObject({
    reason: 'unsupported query type',
  });
});

it('completes a conversation whose older mails lie beyond the cached part of a folder', async () => {
  await using account = await startSyncedAccount();
  const page = { query: JSON.stringify(inbox), offset: 0, length: 100 };
  const { dataList } = unwrap(await account.remote.request('MailQuerySessionList', page));
  const { id: sessionId = '', totalCount = 0 } =
    dataList.find((each) => each.totalCount > 50) ?? {};
  // Asks with preferCache, which answers from the cached mails as soon as there is one, so the
  // count shows how much of the conversation is stored.
  const countMails = async () =>
    unwrap(await account.client.request('MailLoadSession', { sessionId, preferCache: true }))
      .session?.mailList.length;
  const announced = () =>
    account.eventsOf('MailIncrementUpdate').flatMap((each) => each.affectedSessionIds);

  // Without preferCache the answer holds the whole conversation at once, while the cache still
  // lacks the older mails.
  const whole = await account.client.request('MailLoadSession', { sessionId });
  expect(unwrap(whole).session?.mailList).toHaveLength(totalCount);
  expect(await countMails()).toBeLessThan(totalCount);
  // The update event tells pages to read the conversation again. After it, the cached answer has
  // to reach the full count as well.
  await expect.poll(announced).toContain(sessionId);
  await expect.poll(countMails).toBe(totalCount);
});

it('shows a conversation without waiting for its bodies, and fetches each of them once', async () => {
  await using account = await startSyncedAccount();
  const { client, service } = account;
  const page = { query: JSON.stringify(inbox), offset: 0, length: 100 };
  const { dataList } = unwrap(await client.request('MailQuerySessionList', page));
  const { id: sessionId = '', totalCount = 0 } =
    dataList.find((each) => each.totalCount === 3) ?? {};

  // Holding the detail requests proves that the conversation is answered before any body arrives,
  // and keeps them in flight for the next step.
  service.control.hold({ request: '/v1/mail/detail' });
  const { session } = unwrap(
    await client.request('MailLoadSession', { sessionId, preferCache: true }),
  );
  expect(session?.mailList.map(({ body }) => body)).toEqual(new Array(totalCount).fill(undefined));
  // This call joins the request that is already running for the mail. A request of its own would
  // raise the count below from 3 to 4.
  const opened = client.request('MailLoadMail', { mailId: session?.mailList[0]?.mailId ?? '' });
  service.control.release({ request: '/v1/mail/detail' });
  expect(unwrap(await opened).data?.body).toBeTruthy();
  expect(service.control.countRequests({})).toMatchObject({ '/v1/mail/detail': totalCount });
});

it('filters windows like the service does', async () => {
  await using account = await startSyncedAccount({ mails: 300 });
  for (const filter of [
    { hasRead: false },
    { hasAttachment: true },
    { hasAttachment: false },
    { flagId: '1' },
  ]) {
    const query = { ...inbox, ...filter };
    const cached = await listMail(account.client, query, { mailSearchSource: 'cache' });
    // Makes sure that the filter ran on cached rows. Otherwise the service would be compared with
    // itself.
    expect(cached.mailSearchResultMeta?.source).toBe('cache');
    expect(idsOf(cached)).toEqual(idsOf(await listMail(account.remote, query)));
  }
});

it('lists and opens mail that lacks required fields, addresses, or has null for an empty field', async () => {
  await using account = await startSyncedAccount();
  const { service, instance } = account;
  const dtStart = { year: 2027, month: 3, day: 5, hour: 9, minute: 0, second: 0, tzId: 'UTC' };
  const calendar = { method: 'REQUEST', event: { dtStart, duration: null, location: null } };
  const lists = { to: null, tags: null, attachList: null };
  const empty = { ...lists, extData: null, extendHeaders: null, calendar };
  const date = Date.now();
  // The first item has nothing but an id and a date, the second has null in many places. The dates
  // differ by a millisecond to put "odd" on top of the list.
  const items = [
    { action: 1, itemId: 'odd', date },
    { action: 1, itemId: 'odder', date: date - 1, sender: { alias: 'Zoë' }, ...empty },
  ];
  const body = { resultCode: 200, data: { folders: [{ syncKey: 'next', items }] } };
  // Lets earlier synchronisation finish, so that the planned answers below go to the call of
  // syncFolder.
  await instance.sync.catchUp();
  service.control.failNext({ request: itemsSync, failure: { body } });
  // Once the prepared answer is used, the failing requests keep later synchronisation from
  // bringing further changes to the folder.
  service.control.failNext({ request: itemsSync, failure: { status: 503 }, times: 99 });
  unwrap(await instance.mailClient.syncFolder('2'));

  const page = { query: JSON.stringify(inbox), offset: 0, length: 5 };
  const { dataList } = unwrap(await account.client.request('MailQuerySessionList', page));
  expect(dataList).toHaveLength(5);
  // A mail without a sender still gets one entry in `from`, with an empty address.
  expect(dataList[0]).toMatchObject({ id: 'odd', from: [{ email: '' }] });

  const detail = { ...items[1], folderId: '2', bodyHTML: 'Hello' };
  // The two ids take different paths: "odder" is cached and lacks only its body, while the other
  // mail is built from the fetched detail alone.
  for (const mailId of ['odder', 'not cached']) {
    const failure = { body: { resultCode: 200, data: { ...detail, itemId: mailId } } };
    service.control.failNext({ request: '/v1/mail/detail', failure });
    const { data } = unwrap(await account.client.request('MailLoadMail', { mailId }));
    expect(data).toMatchObject({ body: 'Hello', sender: { name: 'Zoë', email: '' } });
    // The strict comparison also rejects keys that are set to undefined, so the null duration and
    // location must be left out altogether.
    expect(data?.calendar?.event).toStrictEqual({ time: expect.objectContaining({}) });
  }
});

it('shares paging steps, refuses a cursor that does not advance, and hides mail beyond the cursor', async () => {
  await using account = await startSyncedAccount({ mails: 600 });
  const {
    service,
    email,
    instance: { mailClient, sync },
  } = account;
  // The limit exceeds the 600 mails of the account, so the window returns every cached mail that
  // may be shown.
  const query = { where: inbox, pagination: { offset: 0, limit: 1000 } };
  const cachedCount = () => unwrap(mailClient.mails.readWindowData(query)).data.length;
  // Both calls share one step, which adds 50 mails to the first 25. A second step would take the
  // count beyond 75.
  await Promise.all([mailClient.loadMoreFolder('2'), mailClient.loadMoreFolder('2')]);
  expect(cachedCount()).toBe(75);

  await sync.catchUp();
  // The answer promises more but brings neither items nor a sync key. Asking again from the same
  // position could go on forever, so the step has to fail.
  const body = { resultCode: 200, data: { folders: [{ items: [], more: true }] } };
  service.control.failNext({ request: itemsSync, failure: { body } });
  expect((await mailClient.loadMoreFolder('2')).value).toMatchObject({
    reason: 'History cursor did not advance. folderId:[2]',
  });

  // This mail is far older than the 75 cached ones. Showing it now would put it right after them,
  // although mail that is not yet loaded belongs in between.
  service.control.receiveMail({
    email,
    subject: 'From 1990',
    date: Date.UTC(1990, 0),
    from: { email: 'a@b.example' },
  });
  unwrap(await mailClient.syncFolder('2'));
  expect(cachedCount()).toBe(75);
});

it('sends the pages at most one event per second while it pages through a folder', async () => {
  await using account = await startSyncedAccount({ mails: 2000 });
  const count = () =>
    account
      .eventsOf('MailIncrementUpdate')
      .filter(({ affectedFolders }) => affectedFolders?.[0]?.id === '2').length;
  // Events from the start of the account are counted first and subtracted below.
  const [before, startedAt] = [count(), performance.now()];
  await listMail(account.client, inbox, { offset: 1000 });
  await expect.poll(count).toBeGreaterThan(before);
  // One event may go out at once and one more for each full second. After 2.5 seconds, for
  // example, up to 3 events are allowed.
  expect(count() - before).toBeLessThanOrEqual(1 + (performance.now() - startedAt) / 1000);
});

it('forgets a handled receipt request although the response got lost, but not the body', async () => {
  await using account = await startSyncedAccount();
  const {
    client,
    instance: { mailClient },
  } = account;
  const mails: (IMailData | undefined)[] = [];
  // Opening each mail stores its body and finds the one that asks for a receipt.
  for (const mailId of idsOf(await listMail(client, inbox))) {
    mails.push(unwrap(await client.request('MailLoadMail', { mailId })).data);
  }
  const { mailId = '', body, subject, from } = mails.find((mail) => mail?.receipt) ?? {};
  const { control } = account.service;
  control.failNext({ request: 'MailProcessReceipt', failure: 'badGateway' });
  const receipt = [{ name: '', email: from?.email }];
  const receiptMailJsonData = JSON.stringify({ receipt, subject });
  unwrap(await client.request('MailProcessReceipt', { mailId, receiptMailJsonData }));
  // The lost response must not lead to a second request, and the call above still has to succeed.
  expect(control.countRequests({}).MailProcessReceipt).toBe(1);
  // From here on the mail can come only from the cache, so the check covers the stored row.
  await account.stopService();
  // Marking an unknown mail succeeds without effect. The last assertion checks that no row was
  // created for it.
  unwrap(mailClient.setMailReceiptProcessed('gone'));
  expect(unwrap(await client.request('MailLoadMail', { mailId })).data).toMatchObject({
    body,
    receipt: undefined,
  });
  expect(unwrap(mailClient.findLocalOneByItemId('gone'))).toBeUndefined();
});

it('caches bodies newest first, except protected ones, and drops them without losing the row', async () => {
  await using account = await startSyncedAccount();
  const { mailClient } = account.instance;
  const { dataList } = await listMail(account.client, inbox, { length: 200 });
  const target = { ...inbox, cutoffAt: 0, isSkipped: () => false };
  const cached: string[] = [];
  while (true) {
    // Each returned id is the starting point of the next call. The first call has none and begins
    // with the newest mail, and a missing id ends the loop.
    const { nextItemId } = unwrap(
      await mailClient.cacheNextMailBody({ ...target, afterItemId: cached.at(-1) }),
    );
    if (!nextItemId) break;
    cached.push(nextItemId);
  }
  const ordinary = dataList.filter(
    ({ clientExtraInfo }) => !clientExtraInfo['x-tervix-confidentiality-mail'],
  );
  // The samples must contain at least one protected mail, or the next comparison would not show
  // that such mails are left out.
  expect(ordinary.length).toBeLessThan(dataList.length);
  expect(cached).toEqual(idsOf({ dataList: ordinary }));

  const { itemId = '', resourceList = [] } =
    unwrap(await mailClient.findNextMailForInlineResources(target)) ?? {};
  const found = await mailClient.findMailWithAttachment({
    mailId: itemId,
    attachmentId: resourceList[0]?.id ?? '',
  });
  expect(unwrap(found).attachment).toEqual(resourceList[0]);
  // Dropping the body clears it but keeps the row, so the mail can still be listed.
  unwrap(mailClient.dropMailBody(itemId));
  expect(unwrap(mailClient.findLocalOneByItemId(itemId))).toMatchObject({
    itemId,
    bodyHTML: undefined,
  });
});

it('keeps the body of a mail out of the cache that becomes protected before it is saved', async () => {
  await using account = await startSyncedAccount();
  const { mailClient } = account.instance;
  await listMail(account.client, inbox, { length: 200 });
  // Bodies are saved early when the service is slow.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  const target = { ...inbox, cutoffAt: 0, isSkipped: () => false };
  const cacheNext = async (afterItemId?: string) =>
    unwrap(await mailClient.cacheNextMailBody({ ...target, afterItemId })).nextItemId;
  const find = (itemId = '') => unwrap(mailClient.findLocalOneByItemId(itemId));
  const bodyOf = (itemId = '') => find(itemId)?.bodyHTML ?? find(itemId)?.bodyPlain;

  const first = await cacheNext();
  const second = await cacheNext(first);
  // Confirms that the first body is not stored yet, which the rest of the test depends on.
  expect(bodyOf(first)).toBeUndefined();
  const extendHeaders = { 'x-tervix-p2p-encryption': '1' };
  // A separate connection changes the row between fetching and saving, as the synchronisation
  // might.
  const database = openConnection(account.paths.mailDbPath);
  const protect = database.prepare('UPDATE StorageMail SET extendHeaders = ? WHERE itemId = ?');
  protect.run(JSON.stringify(extendHeaders), first);
  database.close();
  // The clock leaps forward, so the next call finds the waiting bodies overdue and saves them.
  clock.mockReturnValue(Date.now());
  await cacheNext(second);
  clock.mockRestore();
  expect(find(first)?.extendHeaders).toEqual(extendHeaders);
  // The protected mail stays without a body, while the other one from the same wait is saved.
  expect([first, second].map(bodyOf)).toEqual([undefined, expect.any(String)]);
});

it('keeps the inline images of a quoted mail through repeated saves of the draft', async () => {
  await using account = await startSyncedAccount();
  const {
    client,
    email,
    instance: { mailClient },
  } = account;
  await listMail(client, inbox, { length: 200 });
  const window = unwrap(
    mailClient.mails.readWindowData({ where: inbox, pagination: { offset: 0, limit: 200 } }),
  );
  // Picks a mail with inline images, since the test needs some that can get lost.
  const original = window.data.find(({ resourceList }) => resourceList);
  const load = async (mailId = '') =>
    unwrap(await client.request('MailLoadMail', { mailId })).data?.body;
  const save = async (draft: object) => {
    const mailJsonData = JSON.stringify({ from: { email }, html: true, ...draft });
    return unwrap(await client.request('MailSaveMail', { mailJsonData })).data?.mailId;
  };

  const first = await save({ body: await load(original?.itemId) });
  // The editor goes on showing the images of the draft as it was opened.
  const body = await load(first);
  // The inner save runs first and gives the outer one its id. Both send the same body, whose image
  // links still belong to the draft as it was first opened.
  const third = await save({ body, mailId: await save({ body, mailId: first }) });

  const saved = unwrap(await mailClient.findOneByItemId(third ?? ''));
  // The stored HTML must not keep the links that only the desktop client can resolve.
  expect(saved?.bodyHTML).not.toContain('corvane-desktop-mail-attachment');
  // Comparing the sorted names shows that repeated saves neither lose an image nor add a copy of
  // it.
  expect(saved?.resourceList?.map(({ name }) => name).sort()).toEqual(
    original?.resourceList?.map(({ name }) => name).sort(),
  );
  // Each stored image must also be referred to by its content id, or the recipient would not see
  // it in place.
  for (const { contentId } of saved?.resourceList ?? [])
    expect(saved?.bodyHTML).toContain(`cid:${contentId}`);
});
