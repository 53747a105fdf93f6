import {
  colleagueEmail,
  connectTestSdk,
  openPage,
  startTestRuntime,
  unwrap,
} from 'corvane-testing/node';
import { expect, it, onTestFinished } from 'vitest';
import type { GlobalEventName } from '../../events/index.ts';
import { eventually, inbox, loaded, range, startInbox, subjects } from './testing/startInbox.ts';

async function startDesktop(mailCount: number) {
  const t = await startInbox(mailCount);
  const runtime = await startTestRuntime(t.service);
  const { requestClient } = await runtime.signIn(colleagueEmail);
  const { sdk, dispose } = await connectTestSdk(t.service, colleagueEmail, {
    host: { requestClient },
  });
  onTestFinished(async () => {
    dispose();
    await runtime.stop();
  });
  return { t, runtime, sdk };
}

it('keeps mail and conversation lists current through the desktop’s cache and real push', async () => {
  const { t, runtime, sdk } = await startDesktop(230);
  openPage(runtime.bridge).mainToRendererEventDispatcher.on(
    'MainToRendererPushEventDispatcherEventName',
    (_pushEvent, { eventName, event }) =>
      sdk.eventBus.emit(eventName as GlobalEventName, event as never),
  );

  const lists = [
    sdk.mailSDK.getMailListRMV2(inbox, 50, 'from'),
    sdk.mailSDK.getSessionListRMV2(inbox, 50),
  ];
  const rows = () => lists.map(({ value }) => value.pages.flat());
  for (const list of lists) {
    await loaded(list);
    while (list.value.hasMore) unwrap(await list.loadNextPage());
  }
  expect(rows().map(subjects)).toEqual([range(0, 230), range(0, 230)]);

  unwrap(await sdk.mailSDK.deleteMail({ type: 'mail', ids: t.mailIds.slice(50, 55) }));
  await t.operate('markread', t.mailIds.slice(200, 201));
  t.receive({ subject: 'New' });

  const expected = ['New', ...range(0, 50), ...range(55, 230)];
  await eventually(() => rows().map(subjects)).toEqual([expected, expected]);
  await eventually(() => rows().map((all) => subjects(all.filter(({ read }) => read)))).toEqual([
    ['Mail 200'],
    ['Mail 200'],
  ]);
  expect(lists.map(({ value }) => value.newMailCount)).toEqual([1, 1]);
});

it('leaves a conversation whole that only the cache can list, but marks what is cached', async () => {
  const { t, sdk } = await startDesktop(1);
  const list = await loaded(sdk.mailSDK.getSessionListRMV2(inbox, 50));
  const [{ id = '' } = {}] = list.value.pages.flat();
  const cut = () =>
    t.service.control.failNext({ request: 'MailLoadSession', failure: 'cutConnection', times: 2 });
  cut();
  const items = [{ id }];
  unwrap(await sdk.mailSDK.updateReadStatus({ type: 'session', items, isRead: false }));
  cut();
  const deleted = await sdk.mailSDK.deleteMail({ type: 'session', ids: [id], fromFolderId: '2' });
  expect(deleted.value).toMatchObject({ code: 'REQUEST_NETWORK_UNKNOWN_ERROR' });
});
