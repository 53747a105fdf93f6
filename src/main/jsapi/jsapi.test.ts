/*
 * Tests the bridge fragments for notifications and for links opened in the application, the text
 * of toasts, and which addresses reach the system's browser. The bridge module and the protocol
 * router are real; the page, the windows and the system calls are fakes that record what they get.
 * Tests call a fragment's methods directly with a made-up event, then look at these records.
 */
import { BridgeModule, type BridgePage } from 'desktop-bridge';
import { expect, it, vi } from 'vitest';
import { BridgeChannel } from '#common/bridge/index.ts';
import type { HostNotificationOptions, HostWindow } from '../host/index.ts';
import { createProtocolRouter } from '../protocol/index.ts';
import { createAppFragment } from './appFragment.ts';
import { buildToastXml } from './calendarToast.ts';
import { createNotificationFragment } from './notificationFragment.ts';
import { openInBrowser } from './shellFragment.ts';

/** A page that listens to an event of a namespace, and what it has heard. */
function listen(bridge: BridgeModule, ...events: [namespace: string, eventName: string][]) {
  const heard: unknown[][] = [];
  // The bridge registers its handlers here while the page connects, so the one for subscribing can
  // be taken from the recorded calls afterwards. Looking it up before connectPage would find
  // nothing.
  const handle = vi.fn<BridgePage['messages']['handle']>();
  // Channel and namespace are dropped, so each entry in heard is the event's name followed by its
  // data.
  const send = (_channel: string, _namespace: unknown, ...push: unknown[]) => heard.push(push);
  const page = { id: 1, messages: { handle, send } };
  bridge.connectPage(page);
  const subscribe = handle.mock.calls.find(([channel]) => channel === BridgeChannel.subscribe)?.[1];
  for (const event of events) subscribe?.({ sender: page }, ...event);
  return heard;
}

it('tells pages how a user responds to a reminder, on the desktop or through a URL', async () => {
  const showNotification = vi.fn(async (_options: HostNotificationOptions) => ({ close: vi.fn() }));
  const router = createProtocolRouter();
  const fragment = createNotificationFragment(showNotification, router);
  const bridge = new BridgeModule(BridgeChannel);
  bridge.registerFragment(fragment);
  const delay = 'calendarDelayClicked';
  const open = 'calendarNotificationBodyClicked';
  const heard = listen(bridge, ['notification', delay], ['notification', open]);

  const event = { eventId: '100% & more', accountId: 'ann@x.example' };
  const notification = { ...event, title: 'Crane 7', body: 'in 5 minutes', actionLabel: 'Later' };
  await fragment.api.showCalendarNotification({ sender: {} as BridgePage }, notification);
  const shown = showNotification.mock.lastCall?.[0];
  expect(shown).toMatchObject({ title: 'Crane 7', actions: [{ label: 'Later' }] });
  // The recorded options hold the callbacks, so calling them stands for the user's press on the
  // button and on the notification itself.
  shown?.onAction?.('delay');
  shown?.onClick?.();
  // The query decodes to "100% & more": %25 is the percent sign, %20 a space and %26 the
  // ampersand. It names no account, hence the undefined accountId in the last event expected
  // below.
  router.handleProtocolUri(
    'corvanedesktop://notification/calendar-open?eventId=100%25%20%26%20more',
  );
  expect(heard).toEqual([
    [delay, event],
    [open, event],
    [open, { eventId: '100% & more', accountId: undefined }],
  ]);
});

it('writes whatever a reminder says into a toast as text', () => {
  // The title holds all five characters that XML gives a meaning. An ampersand escaped after the
  // others would turn &lt; into &amp;lt;, which the expected text rules out.
  const toast = buildToastXml({
    launch: 'app://open?a=1&b=2',
    title: `<b>&"'`,
    body: 'at 9',
    actionLabel: 'Later',
    actionArguments: 'app://delay',
  });
  expect(toast).toContain('<toast launch="app://open?a=1&amp;b=2">');
  expect(toast).toContain('<text>&lt;b&gt;&amp;&quot;&apos;</text>');
});

it('opens web pages in windows of the application, those with a key once', async () => {
  const windows: {
    url: string;
    focus: ReturnType<typeof vi.fn>;
    close?: () => void;
    navigate?: (url: string) => boolean;
  }[] = [];
  const createWindow = async () => {
    const window: (typeof windows)[number] = { url: '', focus: vi.fn() };
    windows.push(window);
    // The spread copies url once, so loadUrl writes to the recorded object instead; focus is the
    // same mock in both.
    return {
      ...window,
      loadUrl: async (url: string) => {
        window.url = url;
      },
      isMinimized: async () => false,
      isVisible: () => true,
      show: async () => undefined,
      destroy: async () => window.close?.(),
      on(name: string, listener: () => boolean) {
        // Only the latest listener for closing is kept. For a link with a key that is the one that
        // forgets the key, as it is added after the window has opened.
        if (name === 'closed') window.close = listener;
        if (name === 'navigate') window.navigate = listener;
      },
    } as unknown as HostWindow;
  };
  const app = { quit: vi.fn(), relaunch: vi.fn() };
  const openLink = vi.fn();
  const { fragment, closeLinks } = createAppFragment({ app, createWindow, openLink });
  const { api } = fragment;
  const event = { sender: {} as BridgePage };
  const accountId = 'ann@x.example';
  const help = {
    accountId,
    singletonKey: 'help',
    initialTitle: 'Help',
    initialUrl: 'https://x.example/',
  };

  // The first call stores its promise under the key before it waits for anything, so the second
  // finds it, waits for the same window and focuses it.
  await Promise.all([api.openLinkInApp(event, help), api.openLinkInApp(event, help)]);
  await api.openLinkInApp(event, { accountId, title: 'Files', url: 'file:///etc/passwd' });
  expect(windows.map(({ url }) => url)).toEqual(['https://x.example/']);
  expect(windows[0]?.focus).toHaveBeenCalledTimes(1);
  // Ordinary navigation stays in the window; only the mail address is handed on to openLink.
  for (const url of ['https://x.example/more', 'mailto:help@x.example'])
    windows[0]?.navigate?.(url);
  expect(openLink.mock.calls).toEqual([['mailto:help@x.example']]);
  // Closing the window also forgets its key, so the same link opens a second window instead of
  // focusing the first.
  await closeLinks();
  await api.openLinkInApp(event, help);
  expect(windows).toHaveLength(2);

  // Not awaited on purpose: closeLinks has to run while the window is still being created. The
  // link is then only marked as closed, and the window is destroyed once it exists, before it
  // loads anything, which leaves its url empty.
  const opening = api.openLinkInApp(event, {
    accountId,
    title: 'Source',
    url: 'https://x.example/source',
  });
  await closeLinks();
  await opening;
  expect(windows.map(({ url }) => url)).toEqual(['https://x.example/', 'https://x.example/', '']);

  // Mails of two accounts can have the same id, and so the same key.
  await api.openLinkInApp(event, help);
  await api.openLinkInApp(event, { ...help, accountId: 'ben@x.example' });
  // The fake's destroy looks up close on the recorded object at the time of the call, so a spy
  // placed there now still sees it.
  const [ann, ben] = windows.slice(-2).map((window) => vi.spyOn(window, 'close'));
  await closeLinks('ben@x.example');
  expect([ann?.mock.calls.length, ben?.mock.calls.length]).toEqual([0, 1]);
});

it.each([
  ['https://x.example/?key=1', true],
  ['https://own.example\\@x.example/', true],
  ['pallwick:chat', true],
  ['file:///etc/passwd', false],
  ['mailto:ann@x.example', false],
  ['no address', false],
])('hands %s to the system: %s', async (url, isOpened) => {
  const openExternal = vi.fn(async () => undefined);
  await openInBrowser({ openExternal }, url);
  // What is expected is the parsed form, not the text as given, so the system gets the address in
  // the same reading as the parser's.
  expect(openExternal.mock.calls).toEqual(isOpened ? [[URL.parse(url)?.href]] : []);
});
