/*
 * Drives the scrolling and the paginated mail list against an inbox from startInbox and checks
 * rows, counters and the requests sent. A test changes mails in the service with operate or
 * receive, and the list learns of it through push or an event emitted by hand. interceptNext and
 * holdNext change or delay a coming response and are used up in the order of their calls, so they
 * have to be set up before the request they are meant for.
 */
import { err, ok } from 'corvane-err-utils';
import { unwrap } from 'corvane-testing/node';
import { describe, expect, it } from 'vitest';
import { retryFailedLoads } from '../../../base/LoadRetries.ts';
import {
  eventually,
  type Inbox,
  inbox,
  loaded,
  range,
  startInbox,
  subjects,
} from '../testing/startInbox.ts';

const key = 'MailQueryMailList';
const failure = err({ code: 'http:503', reason: 'unavailable' });

/**
 * Loads pages until the list reports no more. rows reads the list anew at each call, so a test can
 * compare the rows before and after an event.
 */
async function scrollToEnd(t: Inbox, pageSize = 50) {
  const list = await loaded(t.mailSDK.getMailListRMV2(inbox, pageSize, 'from'));
  while (list.value.hasMore) unwrap(await list.loadNextPage());
  return { list, rows: () => list.value.pages.flat() };
}

/**
 * Lets the next request through and changes only the source named in its response, so the rows are
 * still those of the service.
 */
function respondFrom(t: Inbox, source: string) {
  t.interceptNext(key, async (send) =>
    ok({ ...unwrap(await send()), mailSearchResultMeta: { source } }),
  );
}

describe('the scrolling mail list', () => {
  it('scrolls through 230 mails, loses only deleted ones at a page boundary, and shows new mail', async () => {
    const t = await startInbox(230);
    const { list, rows } = await scrollToEnd(t);
    expect(subjects(rows())).toEqual(range(0, 230));

    // Removes mails 50 to 54, which leaves 225 rows. The list must neither skip nor repeat a mail
    // where the gap closes.
    await t.operate('delete_permanent', t.mailIds.slice(50, 55));
    await t.push();
    const remaining = [...range(0, 50), ...range(55, 230)];
    expect(subjects(rows())).toEqual(remaining);

    t.receive({ subject: 'New' });
    await t.push();
    await eventually(() => subjects(rows())).toEqual(['New', ...remaining]);
    // 230 mails less 5 deleted plus 1 received make 226. The received mail is counted as new until
    // clearNewMailCount is called.
    expect(list.value).toMatchObject({ newMailCount: 1, total: 226, hasMore: false });
    list.clearNewMailCount();
    expect(list.value.newMailCount).toBe(0);
  });

  it('reads only the top, the changed row and the end for a push, and keeps all other rows', async () => {
    const t = await startInbox(200);
    const { rows } = await scrollToEnd(t, 10);
    // Both are taken before the change: requests marks where the requests of the push begin, and
    // before keeps the row objects to compare them by identity.
    const [before, requests] = [rows(), t.sent(key).length];
    await t.operate('markread', t.mailIds.slice(120, 121));
    await t.push();
    await eventually(() => rows()[120]?.read).toBe(true);
    // Offset 0 looks for new mail, 120 is the changed row and 199 is the last of the 200 rows.
    expect(
      t
        .sent(key)
        .slice(requests)
        .map(({ offset }) => offset),
    ).toEqual([0, 120, 199]);
    // Compares references and not contents, so 199 rows must still be the very same objects.
    expect(rows().filter((row, index) => row !== before[index])).toHaveLength(1);

    await t.operate('markread', t.mailIds.slice(60, 61));
    // The event names a folder but no mails, so the list has to find the change in row 60 without
    // being told where it is. Two of the 200 mails are read by now, hence 198 unread.
    t.emit('MailIncrementUpdate', { affectedFolders: [{ id: inbox.folderId, unread: 198 }] });
    await eventually(() => rows()[60]?.read).toBe(true);
  });

  it('reloads when the next page does not join, instead of stalling', async () => {
    const t = await startInbox(60);
    const list = await loaded(t.mailSDK.getMailListRMV2(inbox, 10, 'from'));
    // The list shows mails from 0 on, but the service now starts at mail 20. Appending the next
    // page would leave a gap, so the list has to read from the top again and ends with the 25
    // mails from 20 to 44.
    await t.operate('delete_permanent', t.mailIds.slice(0, 20));
    await list.loadNextPage();
    expect(subjects(list.value.pages.flat())).toEqual(range(20, 45));
  });

  // At page size 10 the counts stand for an empty list, a part of the first page and more than the
  // first page, which holds up to 15 rows.
  it.each([0, 3, 20])('ends after %i mails although the service promises more', async (count) => {
    const t = await startInbox(count);
    // Sets up more false answers than the list should need, so it cannot learn its end from
    // hasMore and has to see it from the rows.
    for (let request = 0; request < 20; request++) {
      t.interceptNext(key, async (send) => ok({ ...unwrap(await send()), hasMore: true }));
    }
    const list = await loaded(t.mailSDK.getMailListRMV2(inbox, 10, 'from'));
    // Loading beyond the end has to succeed each time without adding rows.
    for (let page = 0; page < 3; page++) unwrap(await list.loadNextPage());
    expect(subjects(list.value.pages.flat())).toEqual(range(0, count));
    expect(list.value.hasMore).toBe(false);
  });

  it('does not let a late page undo a deletion or a read flag', async () => {
    const t = await startInbox(30);
    const list = await loaded(t.mailSDK.getMailListRMV2(inbox, 10, 'from'));
    // The service has already built the page when handled resolves, but the list gets it only
    // after release. The page therefore knows nothing of the two events in between.
    const { handled, release } = t.holdNext(key);
    const loading = list.loadNextPage();
    await handled;
    // The first page holds mails 0 to 14, so mails 20 and 21 are both on the page that is still
    // under way.
    t.emit('MailFolderIdUpdate', { type: 'mail', ids: t.mailIds.slice(20, 21), destFolderId: '6' });
    t.emit('MailReadStatusUpdate', { mailIds: t.mailIds.slice(21, 22), isRead: true });
    release();
    await loading;
    // With mail 20 gone, mail 21 moves up to index 20. It must be shown as read although the late
    // page says it is unread.
    expect(list.value.pages.flat()[20]).toMatchObject({ subject: 'Mail 21', read: true });
  });

  it('shows a cache’s incomplete snapshot at once and replaces it with the completed page', async () => {
    const t = await startInbox(30);
    t.interceptNext(key, async (send) => {
      const { dataList } = unwrap(await send());
      return ok({ dataList: dataList.slice(0, 3), hasMore: true, pageIncomplete: true });
    });
    // Set up after the interception, so it holds the second request, the one that waits for the
    // complete page.
    const { handled, release } = t.holdNext(key);
    const list = t.mailSDK.getMailListRMV2(inbox, 10, 'to');
    await handled;
    // The three rows are already visible while the list still reports that it is loading.
    expect([list.value.pages.flat().length, list.value.isLoadingMore]).toEqual([3, true]);
    release();
    // The completed page replaces the three rows and is not added after them, so there is one page
    // with mails 0 to 14.
    expect((await loaded(list)).value.pages.map(subjects)).toEqual([range(0, 15)]);
    // The list was opened with 'to', so showFrom is sent as '0'.
    expect(t.sent(key)[1]).toMatchObject({ offset: 0, waitForComplete: true, showFrom: '0' });
  });

  it('keeps a search on one source until it is submitted again', async () => {
    const t = await startInbox(30, (index) => ({ body: `A <b>mail</b> &amp; ${index}` }));
    respondFrom(t, 'local');
    const list = await loaded(
      t.mailSDK.getMailListRMV2({ keywordParams: { keyword: 'mail' } }, 10, 'from'),
    );
    // All 30 mails are unread, which gives one bucket, its value already turned into a boolean.
    expect(list.value.searchResultFilter?.hasRead).toEqual([{ value: false, count: 30 }]);
    // The markup of the body is dropped, its entity stays escaped, and only the found word is
    // wrapped.
    expect(list.value.pages[0]?.[0]?.encMarkedSummary).toBe(
      'A <span class="mark">mail</span> &amp; 0',
    );
    // The next page asks for 'local' but is answered by 'server'. It is rejected as a whole, and
    // the 15 rows of the first page stay.
    respondFrom(t, 'server');
    await list.loadNextPage();
    expect(list.value.loadingMoreError?.code).toBe('mail_search_source_changed');
    expect(list.value.pages.flat()).toHaveLength(15);

    respondFrom(t, 'server');
    await list.reload();
    // The first request has no pin yet, the next page sends 'local', and the explicit reload drops
    // the pin, which is why it can accept 'server'.
    expect(t.sent(key).map(({ mailSearchSource }) => mailSearchSource)).toEqual([
      undefined,
      'local',
      undefined,
    ]);
    expect(list.value).toMatchObject({
      mailSearchResultMeta: { source: 'server' },
      loadingMoreError: undefined,
    });
  });

  it('keeps what a search has found when its next page fails and is loaded again', async () => {
    const t = await startInbox(30);
    respondFrom(t, 'server');
    const found = { keywordParams: { keyword: 'mail' } };
    const list = await loaded(t.mailSDK.getMailListRMV2(found, 10, 'from'));
    // A failed page must leave the pin alone, so the repeated request names 'server' again and
    // continues the same search.
    t.interceptNext(key, () => failure);
    await list.loadNextPage();
    respondFrom(t, 'server');
    retryFailedLoads();
    await eventually(() => list.value.loadingMoreError).toBeUndefined();
    expect(t.sent(key).map(({ mailSearchSource }) => mailSearchSource)).toEqual([
      undefined,
      'server',
      'server',
    ]);
    // These are the 15 rows of the first page and 10 of the repeated one.
    expect(list.value.pages.flat()).toHaveLength(25);
  });

  it('applies a conversation’s tags to its mails, and reply marks to one mail', async () => {
    // Mails 0 and 1 share a conversation and mail 2 belongs to another, so a tag on 'both' must
    // reach exactly two rows.
    const t = await startInbox(3, (index) => ({ sessionId: index < 2 ? 'both' : 'other' }));
    const { rows } = await scrollToEnd(t);
    t.emit('MailTagUpdate', { type: 'session', ids: ['both'], tagAdd: ['1'], tagRemove: [] });
    t.emit('MailReplyStatusUpdate', { mailId: t.mailIds[2] ?? '', isReplied: true });
    // Each string joins tags and status. Only mail 2 gets the status 2 of a reply, and the other
    // two keep -1.
    expect(rows().map(({ tagList, status }) => `${tagList}/${status}`)).toEqual([
      '1/-1',
      '1/-1',
      '/2',
    ]);
  });

  // A historyOnly increment does not concern the filtered folder, so only the first load and the
  // closing reload are sent. The plain inbox reads once more, as its two mails leave nothing to
  // scroll to and the event is therefore not skipped.
  it.each([
    [{ ...inbox, hasRead: false }, 2],
    [inbox, 3],
  ])('requests %j again for older cached mail only if it is cached', async (params, count) => {
    const t = await startInbox(2);
    const list = await loaded(t.mailSDK.getMailListRMV2(params, 10, 'from'));
    const affectedFolders = [{ id: inbox.folderId, unread: 2 }];
    t.emit('MailIncrementUpdate', { affectedFolders, historyOnly: true });
    await list.reload({ isSilence: true });
    expect(t.sent(key)).toHaveLength(count);
  });

  it('reloads drafts when one is sent, and never counts them as new mail', async () => {
    const t = await startInbox(1, () => ({ folderId: '5' }));
    const list = await loaded(t.mailSDK.getMailListRMV2({ folderId: '5' }, 10, 'to'));
    t.receive({ folderId: '5' });
    await t.push();
    // The second draft raises the total, but reportsNewMail is false for this folder and the count
    // stays 0.
    await eventually(() => list.value).toMatchObject({ total: 2, newMailCount: 0 });
    // No push follows the deletion, so only MailDraftUpdate can make the list notice that the
    // first draft is gone.
    await t.operate('delete_permanent', t.mailIds);
    t.emit('MailDraftUpdate', {});
    await eventually(() => subjects(list.value.pages.flat())).toEqual(['New']);
  });

  it('shows that a found draft has been sent, before the push arrives', async () => {
    const t = await startInbox(1, () => ({ folderId: '5' }));
    const found = { keywordParams: { keyword: 'Mail' } };
    const list = await loaded(t.mailSDK.getMailListRMV2(found, 10, 'from'));
    const paged = await loaded(t.mailSDK.getPaginationMailListRM(found, 10, 'from'));
    const folderIds = () =>
      [...list.value.pages.flat(), ...paged.value.currentPageData].map(({ folderId }) => folderId);
    expect(folderIds()).toEqual(['5', '5']);
    await t.operate('move', t.mailIds, '1');
    // The query names no draft folder. Both lists reload because the id of the sent draft is among
    // their rows.
    t.emit('MailDraftUpdate', { removedDraftMailId: t.mailIds[0] });
    await eventually(folderIds).toEqual(['1', '1']);
  });

  it('fails an invalid query without a request, and is shared between equal queries', async () => {
    const t = await startInbox(0);
    // The range ends eight days before it starts, which fails while the query is encoded, so the
    // list of sent requests stays empty.
    const dateRange = { start: { y: 2024, m: 3, d: 9 }, end: { y: 2024, m: 3, d: 1 } };
    const list = await loaded(t.mailSDK.getMailListRMV2({ ...inbox, dateRange }, 10, 'from'));
    expect([list.value.loadingMoreError?.code, t.sent(key)]).toEqual(['REQUEST_PARAM_ERROR', []]);
    // Another key order and an undefined tagId make no different query, so the very same list
    // object must come back.
    expect(t.mailSDK.getMailListRMV2({ dateRange, tagId: undefined, ...inbox }, 10, 'from')).toBe(
      list,
    );
  });
});

describe('the paginated mail list', () => {
  it('serves visited pages from its cache, and leaves a last page that was emptied', async () => {
    const t = await startInbox(45);
    const list = await loaded(t.mailSDK.getPaginationMailListRM(inbox, 20, 'from'));
    // Page 1 is loaded on opening and page 3 on the first visit. The later visits to 1 and 3 need
    // no request, which makes two in all.
    for (const pageNumber of [3, 1, 3]) await list.goToPage(pageNumber);
    expect(list.value).toMatchObject({ totalPages: 3, hasMorePage: false });
    expect(t.sent(key)).toHaveLength(2);

    // Mails 40 to 44 are the whole of page 3. Without them 40 mails fill two pages, so the list
    // has to step back to page 2.
    const ids = t.mailIds.slice(40);
    await t.operate('delete', ids);
    t.emit('MailFolderIdUpdate', { type: 'mail', ids, destFolderId: '6' });
    await eventually(() => subjects(list.value.currentPageData)).toEqual(range(20, 40));
    expect(list.value).toMatchObject({ currentPageNumber: 2, totalPages: 2 });
  });

  it('shows the error of a page only on that page', async () => {
    const t = await startInbox(45);
    const list = await loaded(t.mailSDK.getPaginationMailListRM(inbox, 20, 'from'));
    t.interceptNext(key, () => failure);
    await list.goToPage(2);
    expect(list.value.loadingMoreError).toEqual(failure.value);
    await list.goToPage(1);
    expect(list.value.loadingMoreError).toBeUndefined();

    // Lets the test decide when page 3 fails, which here is after the list has gone back to page
    // 1.
    const response = Promise.withResolvers<typeof failure>();
    t.interceptNext(key, () => response.promise);
    const loading = list.goToPage(3);
    await list.goToPage(1);
    response.resolve(failure);
    await loading;
    // The late failure belongs to page 3, so page 1 must show neither an error nor a running load.
    expect([list.value.isLoadingMore, list.value.loadingMoreError]).toEqual([false, undefined]);
  });

  it('merges background reloads that come during a load, and hides their failure', async () => {
    const t = await startInbox(5);
    // The order counts: the hold takes the first load, and the failure takes the request after it.
    const { release } = t.holdNext(key);
    t.interceptNext(key, () => failure);
    const list = t.mailSDK.getPaginationMailListRM(inbox, 20, 'from');
    // The three events arrive while the first load is held and lead to one further request. That
    // one fails, but the five rows stay and no error is shown, as nobody asked for this reload.
    for (let count = 0; count < 3; count++) t.emit('MailListForceUpdate', {});
    release();
    await loaded(list);
    expect(t.sent(key)).toHaveLength(2);
    expect([list.value.currentPageData.length, list.value.loadingMoreError]).toEqual([
      5,
      undefined,
    ]);
  });

  it.each([
    [{ keywordParams: { keyword: 'Mail' } }, 1],
    [{ ...inbox, hasRead: false }, 2],
  ])('reloads %j at page %i', async (params, pageNumber) => {
    const t = await startInbox(30);
    // Pages 1 and 2 both name a source, for the filtered folder too. Both lists are thus pinned,
    // and only the keyword explains why one returns to page 1.
    for (let count = 0; count < 2; count++) respondFrom(t, 'local');
    const list = await loaded(t.mailSDK.getPaginationMailListRM(params, 20, 'from'));
    await list.goToPage(2);
    t.interceptNext(key, () => failure);
    await list.reload();
    // The failed reload leaves the list on page 2, even for the search that was to start over at
    // page 1.
    expect(list.value).toMatchObject({ currentPageNumber: 2, loadingMoreError: failure.value });
    respondFrom(t, 'local');
    await list.reload();
    expect(list.value.currentPageNumber).toBe(pageNumber);
    // Page 1 starts with mail 0 and page 2 with mail 20.
    expect(list.value.currentPageData[0]?.subject).toBe(`Mail ${(pageNumber - 1) * 20}`);
  });
});
