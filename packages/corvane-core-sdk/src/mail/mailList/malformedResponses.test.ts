/*
 * Runs the same four tests on seven ways to open a list, to see what each shows when a response is
 * broken, fails or holds odd rows. An entry of kinds names the request, the field with its rows
 * and how to open the list. rowsOf and loadNext even out the differences between the list classes,
 * so the tests need not know which one they have.
 */
import { err } from 'corvane-err-utils';
import { describe, expect, it } from 'vitest';
import { retryFailedLoads } from '../../base/LoadRetries.ts';
import { eventually, type Inbox, inbox, loaded, startInbox } from './testing/startInbox.ts';

type Lists = Inbox['mailSDK'];

const sortProperties = [{ field: 'date', isDescending: true }];
const byCursor = { ...inbox, pageSize: 10 };

/**
 * The field also tells the two families apart: 'dataList' belongs to the lists read by offset, the
 * other names to those read by cursor.
 */
const kinds = [
  {
    key: 'MailQueryMailList',
    field: 'dataList',
    open: (lists: Lists) => lists.getMailListRMV2(inbox, 10, 'from'),
  },
  {
    key: 'MailQueryMailList',
    field: 'dataList',
    open: (lists: Lists) => lists.getPaginationMailListRM(inbox, 10, 'from'),
  },
  {
    key: 'MailQuerySessionList',
    field: 'dataList',
    open: (lists: Lists) => lists.getSessionListRMV2(inbox, 10),
  },
  {
    key: 'MailQuerySessionList',
    field: 'dataList',
    open: (lists: Lists) => lists.getPaginationSessionListRM(inbox, 10),
  },
  {
    key: 'MailListFolderMessages',
    field: 'messages',
    open: (lists: Lists) => lists.getListFolderMessagesRM(byCursor),
  },
  {
    key: 'MailListConversations',
    field: 'conversations',
    open: (lists: Lists) => lists.getListConversationsRM(byCursor),
  },
  {
    key: 'MailQueryMailListV2',
    field: 'messages',
    open: (lists: Lists) => lists.getQueryMailListRM({ query: '', pageSize: 10, sortProperties }),
  },
] as const;

/**
 * The lists share no common field for their rows, so the fields present in the value decide where
 * to look.
 */
function rowsOf({ value }: ReturnType<(typeof kinds)[number]['open']>): readonly { id: string }[] {
  if ('pages' in value) return value.pages.flat();
  if ('currentPageData' in value) return value.currentPageData;
  return 'mailList' in value ? value.mailList : value.sessionList;
}

/**
 * Starts the next page without waiting for it, so the caller has to poll for the outcome.
 */
function loadNext(list: ReturnType<(typeof kinds)[number]['open']>): void {
  if ('goToPage' in list) void list.goToPage(2);
  else if ('enqueueNextPage' in list) list.enqueueNextPage();
  else if ('loadMore' in list) list.loadMore();
  else void list.loadNextPage();
}

describe.each(kinds)('list %# over $key', ({ key, field, open }) => {
  // Offset responses carry a status. With it set to 0, what is wrong in the bodies below is their
  // rows.
  const envelope = field === 'dataList' ? { status: 0 } : {};

  it('shows an error and keeps its rows when a response is broken', async () => {
    const t = await startInbox(3);
    const list = await loaded(open(t.mailSDK));
    const rows = rowsOf(list);
    expect(rows).toHaveLength(3);
    // Offset lists keep their rows during an explicit reload; cursor lists only during a silent one.
    const isSilence = field !== 'dataList';

    // One body lacks the rows and the other has a string in their place. Together with halfJson
    // each list meets three kinds of broken response.
    const bodies = [envelope, { ...envelope, total: 3, [field]: 'oops' }];
    for (const failure of ['halfJson' as const, ...bodies.map((body) => ({ body }))]) {
      // Fails up to nine times, so that a repeated request meets the same failure. The reset below
      // takes back what is left of it.
      t.service.control.failNext({ request: key, failure, times: 9 });
      await list.reload({ isSilence });
      expect(list.value.loadingMoreError, JSON.stringify(failure)).toBeDefined();
      expect([rowsOf(list), list.value.isLoadingMore]).toEqual([rows, false]);
      t.service.control.reset({});
      // A good reload must clear the error, or the next round could pass with the old one.
      await list.reload({ isSilence });
      expect(list.value.loadingMoreError).toBeUndefined();
    }
  });

  it('loads by itself what has failed once the service is back, and keeps its error until then', async () => {
    const t = await startInbox(15);
    const failure = err({ code: 'http:503', reason: 'Down', httpStatus: 503 });
    t.interceptNext(key, () => failure);
    const list = await loaded(open(t.mailSDK));
    // Begins with the error already shown and then collects each later one.
    const errors = new Set([list.value.loadingMoreError]);
    list.onUpdate((value) => errors.add(value.loadingMoreError));
    retryFailedLoads();
    // Page size 10 brings at least ten rows, though some lists read more at first.
    await eventually(() => rowsOf(list).length).toBeGreaterThan(9);
    // A Set drops repeats and keeps the order, so no other error came up before the list
    // recovered.
    expect([...errors]).toEqual([failure.value, undefined]);
  });

  it('repeats only the page that has failed, so that its error stays until it is there', async () => {
    const t = await startInbox(15);
    const list = await loaded(open(t.mailSDK));
    const failure = { code: 'http:500', reason: 'Odd mail', httpStatus: 500 };
    const traceIds: string[] = [];
    // The trace id is the only difference between the failures, and it tells which of them the
    // list is showing.
    const fail = (traceId: string) =>
      t.interceptNext(key, () => {
        traceIds.push(traceId);
        return err({ ...failure, traceId });
      });
    // The first failure is for loadNext and the second for the retry that retryFailedLoads starts.
    for (const traceId of ['first', 'second']) fail(traceId);
    loadNext(list);
    await eventually(() => list.value.loadingMoreError).toBeDefined();
    const errors = new Set([list.value.loadingMoreError]);
    list.onUpdate((value) => errors.add(value.loadingMoreError));
    retryFailedLoads();
    await eventually(() => traceIds).toEqual(['first', 'second']);
    // The retry has failed by now, but the list must go on showing the error of the first attempt.
    expect(list.value.loadingMoreError).toEqual({ ...failure, traceId: 'first' });
    // The test does not trigger the third attempt, so the list has to make it by itself, and the
    // longer timeout leaves room for the wait before it.
    await expect.poll(() => list.value.loadingMoreError, { timeout: 5000 }).toBeUndefined();
    expect(rowsOf(list).at(-1)).toMatchObject({ subject: 'Mail 14' });
    expect([...errors]).toEqual([{ ...failure, traceId: 'first' }, undefined]);
  });

  it('still lists the other rows, and follows events, when some rows are odd', async () => {
    const t = await startInbox(0);
    // One row is null and the other has nothing but ids, while total promises three.
    const body = { ...envelope, total: 3, [field]: [null, { id: 'bare', mailId: 'bare' }] };
    t.service.control.failNext({ request: key, failure: { body } });
    const list = await loaded(open(t.mailSDK));
    // Mail lists find the row by its mail id and conversation lists by its conversation id, so
    // both types are sent and one of them fits.
    for (const type of ['mail', 'session'] as const) {
      t.emit('MailTagUpdate', { type, ids: ['bare'], tagAdd: ['1'], tagRemove: [] });
    }
    const tagField = field === 'messages' ? 'tags' : 'tagList';
    // The null row is dropped, and the bare one can take a tag although it came without a tag
    // list.
    expect(rowsOf(list)).toMatchObject([{ id: 'bare', [tagField]: ['1'] }]);
  });
});
