import { listMail, startSyncedAccount } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { readFolder, readMailbox, readNavigation } from './testing/mailboxState.ts';

/** Set SYNC_SEED to repeat a failed run, or to try other sequences. */
const seed = Number(process.env.SYNC_SEED ?? 20_261_226);

function createRandom(state: number) {
  const below = (limit: number) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * limit);
  };
  return { below, pick: <T>(items: readonly T[]) => items[below(items.length)] };
}

it(`converges after random changes, failures and restarts (SYNC_SEED=${seed})`, async () => {
  await using account = await startSyncedAccount({ mails: 300 });
  const {
    remote,
    email,
    service: { control },
  } = account;
  const { below, pick } = createRandom(seed);
  const syncPath = () => (below(2) ? '/v1/items/sync' : '/v1/folders/sync');

  const anyFolder = async ({ custom = false } = {}) =>
    pick((await readNavigation(remote)).folders.filter(({ system }) => !(custom && system)))?.id ??
    '';
  const anyTag = async () => pick((await readNavigation(remote)).tags)?.id ?? '';
  async function operate(op: string, argument?: string) {
    const folderId = below(2) ? '2' : await anyFolder();
    const { dataList } = await listMail(remote, { folderId }, { length: 100 });
    const mailIds = new Set([pick(dataList), pick(dataList)].flatMap((mail) => mail?.mailId ?? []));
    await remote.request('MailOperateMails', { mails: JSON.stringify([...mailIds]), op, argument });
  }
  const changeTags = (change: 'tagAdd' | 'tagRemove', tagId: string) =>
    operate('changetag', JSON.stringify({ tagAdd: [], tagRemove: [], [change]: [tagId] }));

  const steps: [weight: number, run: (name: string) => unknown][] = [
    [
      10,
      async (subject) =>
        control.receiveMail({
          email,
          subject,
          from: { email: 'a@b.example' },
          folderId: await anyFolder(),
        }),
    ],
    [8, async () => operate('move', await anyFolder())],
    [3, () => operate('delete')],
    [3, () => operate('delete_permanent')],
    [8, () => operate(below(2) ? 'markread' : 'markunread')],
    [3, () => changeTags(below(3) ? 'tagAdd' : 'tagRemove', '1')],
    [4, async () => changeTags(below(3) ? 'tagAdd' : 'tagRemove', await anyTag())],
    [
      3,
      async (name) =>
        remote.request('NavigateCreateFolder', {
          name,
          parentId: below(2) ? '' : await anyFolder({ custom: true }),
        }),
    ],
    [
      2,
      async (name) =>
        remote.request('NavigateRenameFolder', {
          name,
          folderId: await anyFolder({ custom: true }),
        }),
    ],
    [
      1,
      async () =>
        remote.request('NavigateRemoveFolder', { folderId: await anyFolder({ custom: true }) }),
    ],
    [2, (name) => remote.request('NavigateCreateTag', { name })],
    [2, async (name) => remote.request('NavigateRenameTag', { name, tagId: await anyTag() })],
    [1, async () => remote.request('NavigateRemoveTag', { tagId: await anyTag() })],
    [3, async () => void account.instance.mailClient.loadMoreFolder(await anyFolder())],
    [1, () => control.dropPush({ email })],
    [
      2,
      () => {
        control.freezeConnections({});
        account.runtime.system.resume();
      },
    ],
    [
      3,
      () =>
        control.failNext({
          request: syncPath(),
          failure: pick(['cutConnection', 'halfJson'] as const) ?? 'halfJson',
        }),
    ],
    [2, () => control.delay({ request: syncPath(), milliseconds: below(2) * below(40) })],
    [1, () => below(2) && control.forceFullSync({ email })],
    [1, () => account.restartClient()],
  ];
  const weighted = steps.flatMap(([weight, run]) => Array.from({ length: weight }, () => run));
  for (let step = 0; step < 400; step += 1) await pick(weighted)?.(`Step ${step}`);
  control.reset({});

  // Nothing here may trigger a synchronisation: the client has to get there by itself.
  const { folders, tags, mails } = await readMailbox(remote);
  const { mailClient } = account.instance;
  const differences = () =>
    folders.flatMap(({ id: folderId }) => {
      const window = mailClient.mails.readWindowData({
        where: { folderId },
        pagination: { offset: 0, limit: 10_000 },
      });
      if (window.isErr()) return folderId;
      const { data, hasMore } = window.value;
      const cached = data.map((mail) =>
        JSON.stringify([
          mail.date,
          mail.itemId,
          mail.extData?.stableId,
          mail.read,
          mail.tags,
          mail.subject,
        ]),
      );
      const expected = mails[folderId]?.slice(0, hasMore ? Math.max(cached.length, 1) : undefined);
      return `${cached.sort().reverse()}` === `${expected}` ? [] : folderId;
    });
  const quiet = { interval: 200 };
  await expect.poll(() => readNavigation(account.client), quiet).toEqual({ folders, tags });
  await expect.poll(differences, quiet).toEqual([]);

  for (const { id } of folders) expect(await readFolder(account.client, id)).toEqual(mails[id]);
});
