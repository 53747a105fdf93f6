import { setImmediate as nextTurn } from 'node:timers/promises';
import { err, ok } from 'corvane-err-utils';
import { whenLoaded } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { SystemFlagIds } from '../constants/index.ts';
import { inbox, loaded, startInbox } from '../mailList/testing/startInbox.ts';

const { followUp } = SystemFlagIds;
const refused = err({ code: 'http:503', reason: 'unavailable' });

/** Marks the newest item of the inbox on a network that answers when the test says so. */
async function startMarking(type: 'mail' | 'session') {
  const { mailSDK, interceptNext } = await startInbox(3);
  const list = await loaded(
    type === 'mail'
      ? mailSDK.getMailListRMV2(inbox, 10, 'from')
      : mailSDK.getSessionListRMV2(inbox, 10),
  );
  const navigation = mailSDK.getNavigationRM();
  await whenLoaded(navigation);

  function row() {
    const [first] = list.value.pages.flat();
    if (!first) throw new Error('The list is empty.');
    return { ...first, id: 'mailId' in first ? first.mailId : first.id };
  }
  /** Returns a function that ends the request. */
  function mark(operate: () => Promise<unknown>) {
    const response = Promise.withResolvers<typeof refused | ReturnType<typeof ok>>();
    interceptNext('MailOperateMails', () => response.promise);
    const operation = operate();
    return (result: Awaited<typeof response.promise>) => {
      response.resolve(result);
      return operation;
    };
  }
  return {
    list,
    row,
    unread: () => navigation.value.foldersIdMap[inbox.folderId]?.unreadCount,
    setRead: (isRead: boolean) =>
      mark(() => mailSDK.updateReadStatus({ type, items: [row()], isRead })),
    setFlag(isOn: boolean) {
      const change = isOn
        ? { tagAdd: [followUp], tagRemove: [] }
        : { tagAdd: [], tagRemove: [followUp] };
      return mark(() => mailSDK.changeTag({ type, ids: [row().id], items: [row()], ...change }));
    },
  };
}

it.each(['mail', 'session'] as const)(
  'shows a mark until the service refuses it, also after a reload: %s',
  async (type) => {
    const t = await startMarking(type);
    const endRead = t.setRead(true);
    const endFlag = t.setFlag(true);
    await t.list.reload({ isSilence: true });
    expect(t.row()).toMatchObject({ read: true, tagList: [followUp] });
    if (type === 'mail') expect(t.unread()).toBe(2);

    await Promise.all([endRead(refused), endFlag(refused)]);
    expect(t.row()).toMatchObject({ read: false, tagList: [] });
    expect(t.unread()).toBe(3);
  },
);

it.each([
  ['confirmed', ok({}), ok({}), { read: false, tagList: [] }],
  ['refused', refused, refused, { read: false, tagList: [] }],
  ['confirmed, its successor refused', ok({}), refused, { read: true, tagList: [followUp] }],
])('keeps the latest of two marks when the first is %s', async (_, first, second, final) => {
  const t = await startMarking('mail');
  const earlier = [t.setRead(true), t.setFlag(true)];
  const later = [t.setRead(false), t.setFlag(false)];
  await Promise.all(earlier.map((end) => end(first)));
  expect(t.row()).toMatchObject({ read: false, tagList: [] });
  await Promise.all(later.map((end) => end(second)));
  expect(t.row()).toMatchObject(final);
});

it('ends with the latest of two marks, whichever response would come first', async () => {
  const t = await startMarking('mail');
  const endFirst = t.setRead(true);
  const second = t.setRead(false)(ok({}));
  await nextTurn();
  await endFirst(ok({}));
  await second;
  expect(t.row().read).toBe(false);
});

it.each([
  { isRead: true, unread: 3 },
  { isRead: false, unread: 5 },
])(
  'counts marked mail once, although a push comes before the response: %o',
  async ({ isRead, unread }) => {
    const { mailSDK, mailIds, holdNext, operate, emit } = await startInbox(5);
    const navigation = mailSDK.getNavigationRM();
    await whenLoaded(navigation);
    const marked = mailIds.slice(0, 2);
    if (!isRead) await operate('markread', marked);
    await navigation.reloadFolderAndTag();
    const response = holdNext('MailOperateMails');
    const items = marked.map((id) => ({ id, ...inbox, read: !isRead }));
    const marking = mailSDK.updateReadStatus({ type: 'mail', isRead, items });
    await response.handled;
    const count = () => navigation.value.foldersIdMap[inbox.folderId]?.unreadCount;
    const counts = [count()];
    // The second push also counts a new mail.
    for (const pushed of [unread, unread + 1]) {
      const updateFolders = [{ id: inbox.folderId, total: 6, unread: pushed }];
      emit('MailNavigationUpdate', { updateFolders });
      counts.push(count());
    }
    response.release();
    await marking;
    counts.push(count());
    expect(counts).toEqual([unread, unread, unread + 1, unread + 1]);
  },
);

it('keeps the latest unread count when an earlier response is overtaken', async () => {
  const { mailSDK, holdNext } = await startInbox(3);
  const list = await loaded(mailSDK.getMailListRMV2(inbox, 10, 'from'));
  const navigation = mailSDK.getNavigationRM();
  await whenLoaded(navigation);
  const [first, second] = list.value.pages.flat().map((row) => ({ ...row, id: row.mailId }));
  if (!first || !second) throw new Error('The list is too short.');
  const read = (item: typeof first) =>
    mailSDK.updateReadStatus({ type: 'mail', items: [item], isRead: true });

  const response = holdNext('MailOperateMails');
  const earlier = read(first);
  await response.handled;
  await read(second);
  response.release();
  await earlier;
  expect(navigation.value.foldersIdMap[inbox.folderId]?.unreadCount).toBe(1);
});
