import { unwrap } from 'corvane-testing/node';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { createMailListSDK } from './createMailListSDK.ts';
import { queryMailListKQL } from './query/index.ts';
import { createSlowNetwork } from './testing/createSlowNetwork.ts';
import { type Inbox, inbox, newestDate, startInbox } from './testing/startInbox.ts';

/** `SEEDS=200 npm test -- …` searches further. A failing test's title names its seed. */
const seedCount = Number(process.env.SEEDS ?? 4);
/** In this one, a direct page load supersedes a reload that had replaced a waiting check. */
const regressionSeed = 12;
const seeds = [...new Set([...Array.from({ length: seedCount }, (_, i) => i + 1), regressionSeed])];
const pageSize = 6;
const stepCount = 90;

type Lists = ReturnType<typeof createMailListSDK>;
type Row = { id: string; mailId?: string } & Partial<{
  read: boolean;
  isRead: boolean;
  tagList: string[];
  tags: string[];
  totalCount: number;
}>;

interface OpenList {
  model: {
    value: { loadingMoreError?: unknown };
    reload(options: { isSilence: boolean }): unknown;
    setHeld(isHeld: boolean): void;
  };
  rows(): readonly Row[];
  /** Where the rows begin in the service's list. */
  offset?(): number;
  hasMore(): boolean;
  page(random: (limit: number) => number): void;
}

interface Kind {
  name: string;
  type: 'mail' | 'session';
  /** What the service lists for comparison. */
  query?: object;
  /** A query list follows only the user's own changes. */
  ignoresPush?: boolean;
  open(lists: Lists): OpenList;
}

function scrolling(model: ReturnType<Lists['getMailListRMV2' | 'getSessionListRMV2']>): OpenList {
  return {
    model,
    rows: () => model.value.pages.flat(),
    hasMore: () => model.value.hasMore,
    page: (random) => (random(4) > 0 ? model.enqueueNextPage() : void model.loadNextPage()),
  };
}

function numbered(
  model: ReturnType<Lists['getPaginationMailListRM' | 'getPaginationSessionListRM']>,
): OpenList {
  return {
    model,
    rows: () => model.value.currentPageData,
    offset: () => (model.value.currentPageNumber - 1) * pageSize,
    hasMore: () => model.value.hasMorePage,
    page: (random) => void model.goToPage(1 + random(5)),
  };
}

function byCursor(
  model: ReturnType<Lists['getListFolderMessagesRM' | 'getListConversationsRM']>,
): OpenList {
  return {
    model,
    rows: () => ('mailList' in model.value ? model.value.mailList : model.value.sessionList),
    hasMore: () => model.value.hasMore,
    page: () => model.loadMore(),
  };
}

const kinds: Kind[] = [
  {
    name: 'mail list',
    type: 'mail',
    open: (lists) => scrolling(lists.getMailListRMV2(inbox, pageSize, 'from')),
  },
  {
    name: 'unread view',
    type: 'mail',
    query: { hasRead: false, effectiveFolderOnly: true },
    open: (lists) =>
      scrolling(
        lists.getMailListRMV2({ hasRead: false, onlyEffectiveFolder: true }, pageSize, 'from'),
      ),
  },
  {
    name: 'conversation list',
    type: 'session',
    open: (lists) => scrolling(lists.getSessionListRMV2(inbox, pageSize)),
  },
  {
    name: 'paginated mail list',
    type: 'mail',
    open: (lists) => numbered(lists.getPaginationMailListRM(inbox, pageSize, 'from')),
  },
  {
    name: 'paginated conversation list',
    type: 'session',
    open: (lists) => numbered(lists.getPaginationSessionListRM(inbox, pageSize)),
  },
  {
    name: 'folder message list',
    type: 'mail',
    open: (lists) => byCursor(lists.getListFolderMessagesRM({ ...inbox, pageSize })),
  },
  {
    name: 'gateway conversation list',
    type: 'session',
    open: (lists) => byCursor(lists.getListConversationsRM({ ...inbox, pageSize })),
  },
  {
    name: 'query list',
    type: 'mail',
    ignoresPush: true,
    open(lists) {
      const query = queryMailListKQL.equal('folderId', inbox.folderId);
      const sortProperties = [{ field: 'date', isDescending: true }];
      const model = lists.getQueryMailListRM({ query, pageSize, sortProperties });
      return {
        model,
        rows: () => model.value.mailList,
        hasMore: () => model.value.hasMore,
        page: () => void model.loadNextPage(),
      };
    },
  },
];

function createRandom(seed: number) {
  let state = Math.imul(seed, 0x9e3779b1);
  return (limit: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * limit);
  };
}

async function serviceRows(t: Inbox, { type, query = inbox }: Kind): Promise<Row[]> {
  if (type === 'mail') return t.serviceMails(query);
  const page = { query: JSON.stringify(query), offset: 0, length: 1000 };
  return unwrap(await t.client.request('MailQuerySessionList', page)).dataList;
}

const describeRow = (row: Row) =>
  [row.mailId ?? row.id, row.read ?? row.isRead, row.tagList ?? row.tags, row.totalCount].join(' ');

/** Changes a random row. The user's own change is announced at once, another device's by a push. */
async function changeRow(
  t: Inbox,
  kind: Kind,
  random: (limit: number) => number,
  isLocal: boolean,
) {
  const type = isLocal ? kind.type : 'mail';
  const rows = await serviceRows(t, { ...kind, type });
  const start = random(Math.min(rows.length, 30));
  const ids = rows.slice(start, start + (random(5) ? 1 : 6)).map((row) => row.mailId ?? row.id);
  if (ids.length === 0) return;
  const operate = (op: string, argument?: string) => t.operate(op, ids, argument, `${type}s`);
  const emit: Inbox['emit'] = isLocal ? t.emit : () => undefined;
  const choice = random(6);

  if (choice < 2) {
    const isRead = choice === 0;
    await operate(isRead ? 'markread' : 'markunread');
    if (type === 'mail') emit('MailReadStatusUpdate', { mailIds: ids, isRead });
    else emit('SessionReadStatusUpdate', { sessionIds: ids, isRead });
  } else if (choice < 4) {
    const change =
      choice === 2 ? { tagAdd: ['1'], tagRemove: [] } : { tagAdd: [], tagRemove: ['1'] };
    await operate('changetag', JSON.stringify(change));
    emit('MailTagUpdate', { type, ids, ...change });
  } else if (choice === 4) {
    await operate('delete');
    emit('MailFolderIdUpdate', { type, ids, destFolderId: '6' });
  } else {
    await operate('delete_permanent');
    emit(type === 'mail' ? 'MailFolderIdUpdate' : 'SessionDeleteUpdate', { type, ids });
  }
}

afterEach(() => {
  vi.useRealTimers();
});

describe.each(kinds)('the $name', (kind) => {
  it.each(seeds)('equals the service’s once everything is quiet (seed %i)', async (seed) => {
    const random = createRandom(seed);
    const mayFail = seed % 2 === 0;
    const t = await startInbox(70, (index) => ({
      sessionId: `s${index % 3 ? index : random(70)}`,
    }));
    if (kind.ignoresPush) vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const waitASecond = () => kind.ignoresPush && vi.advanceTimersByTime(1000);
    const network = createSlowNetwork(t.client);
    const list = kind.open(createMailListSDK({ ...t.deps, requestClient: network.requestClient }));
    let clock = newestDate;

    async function changeElsewhere() {
      const choice = random(5);
      const sessionId = `s${random(90)}`;
      if (choice === 0) t.receive({ sessionId, date: ++clock });
      else if (choice === 1) t.receive({ sessionId, date: newestDate - random(40) * 60_000 - 1 });
      else if (choice === 2) {
        const [deleted] = await t.serviceMails({ folderId: '6' });
        if (deleted) await t.operate('move', [deleted.mailId], inbox.folderId);
      } else await changeRow(t, kind, random, false);
    }

    async function transfer() {
      for (let count = random(6); count >= 0; count--) {
        await network.advance(random(network.pendingCount()), {
          fails: mayFail && random(12) === 0,
        });
      }
    }

    const weighted: [number, () => unknown][] = [
      [14, transfer],
      [7, () => list.page(random)],
      [4, () => changeRow(t, kind, random, true)],
      [kind.ignoresPush ? 0 : 4, changeElsewhere],
      [4, kind.ignoresPush ? waitASecond : t.push],
      [1, () => void list.model.reload({ isSilence: random(4) > 0 })],
      [1, () => list.model.setHeld(random(3) === 0)],
    ];
    const actions = weighted.flatMap(([weight, action]) =>
      Array<() => unknown>(weight).fill(action),
    );

    async function expectConverged() {
      list.model.setHeld(false);
      await t.push();
      waitASecond();
      await network.drain();
      // A paginated list shows no error for a failed background load, and nothing retries one.
      if (list.model.value.loadingMoreError || (mayFail && list.offset)) {
        list.model.reload({ isSilence: false });
        await network.drain();
      }
      const all = (await serviceRows(t, kind)).map(describeRow);
      const rows = list.rows().map(describeRow);
      const start = list.offset?.() ?? 0;
      const end = start + (list.offset ? pageSize : rows.length);
      expect(rows).toEqual(all.slice(start, end));
      if (end < all.length) expect(list.hasMore()).toBe(true);
    }

    for (let step = 1; step <= stepCount; step++) {
      await actions[random(actions.length)]?.();
      const ids = list.rows().map(({ id }) => id);
      expect(new Set(ids).size).toBe(ids.length);
      if (step % 30 === 0) await expectConverged();
    }
    if (list.offset) return;
    for (let pages = 0; pages < 50 && list.hasMore(); pages++) {
      list.page(() => 1);
      await network.drain();
    }
    expect(list.rows().map(describeRow)).toEqual((await serviceRows(t, kind)).map(describeRow));
  });
});
