/*
 * Runs the application against a played panel, scripted dialogs and a watched browser, and checks
 * its life in the tray and its notifications. The tests act through the page's bridge, the tray
 * and real key events, then judge by the windows on screen, the panel's records and the exit code.
 * Closed windows keep their page, so bridge calls go on working while nothing is shown. Both tests
 * build on the state left by their earlier steps.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { setUpTestDesktop, watchBrowser } from '../support/desktop.ts';
import { startPanel } from './startPanel.ts';
import { callBridge, screenOf, scriptDialogs } from './support.ts';

const desktop = setUpTestDesktop();
const screen = screenOf(desktop);
/**
 * Takes the reading function, not a value, so that the expectation reads again until it holds or
 * time runs out.
 */
const poll = <T>(read: () => T) => expect.poll(read);
const email = 'clara.whitfield@northmere.example';

it('hides in the tray while there is one, and otherwise asks about drafts and quits', async () => {
  const [panel, dialogs, browser] = await Promise.all([
    startPanel(),
    scriptDialogs(desktop),
    watchBrowser(desktop),
  ]);
  const application = desktop.start({
    environment: { ...panel.environment, ...dialogs.environment, ...browser.environment },
  });
  const page = await application.page('loginV2');
  const title = await page.title();
  await screen.focus(title);
  // The panel starts after the application, as it can at login.
  const tray = await panel.showTray();
  // The item registers some time after the tray appears. `readIcon` sends its call to that item,
  // so it has to wait for this.
  await poll(() => panel.items).toHaveLength(1);
  const icon = await panel.readIcon();
  // The icon name must be the path of an existing file, with two bitmaps beside it. In the
  // tooltip, index 2 is the title and index 3 the text, which the other test reads for the unread
  // count.
  expect([existsSync(icon.IconName), icon.IconPixmap.length, icon.ToolTip[2]]).toEqual([
    true,
    2,
    'CorVane',
  ]);
  const labels = [
    'Preferences',
    'Check for updates…',
    'About',
    '-',
    'Clear cache…',
    'Open logs folder',
    'Open data folder',
    '-',
    'Quit',
  ];
  // The tray menu is the application menu with one entry and a separator in front, so the same
  // `labels` serve for both checks.
  expect(await panel.readLabels()).toEqual(['Open main window', '-', ...labels]);
  const entries = await callBridge<{ label?: string }[]>(page, 'appMenu', 'getEntries');
  expect(entries.map(({ label = '-' }) => label)).toEqual(labels);

  await panel.choose('Open logs folder');
  expect(await browser.opened()).toBe(join(desktop.dataRoot, 'logs'));
  await panel.choose('About');
  await (await application.page('aboutWindow')).getByText(/^Version \d/).waitFor();
  await screen.focus('About CorVane');
  await screen.xdotool('key', 'Escape');
  await poll(screen.windows).toHaveLength(1);
  // The count is taken just before the language changes, so exactly one more update shows that the
  // menu was announced once and not rebuilt repeatedly.
  const updates = panel.countMenuUpdates();
  await callBridge(page, 'preference', 'changeLanguage', 'fr_FR');
  await poll(panel.countMenuUpdates).toBe(updates + 1);
  expect(await panel.readLabels()).toContain('Quitter');

  // With a tray, closing leaves no window on screen but the process lives on: a click on the icon
  // brings the window back.
  await callBridge(page, 'currentWindow', 'close');
  await poll(screen.windows).toEqual([]);
  await panel.clickIcon();
  await screen.focus(title);
  await callBridge(page, 'currentWindow', 'close');
  await poll(screen.windows).toEqual([]);
  // Without a tray a hidden window could no longer be reached, so the application has to show it
  // again by itself when the tray goes.
  await tray.release();
  await screen.focus(title);

  // One unsaved draft makes closing ask first. Button 1 keeps the window; button 0, pressed below
  // for the quit, lets the application end.
  await callBridge(page, 'currentWindow', 'setUnsavedDraftCount', 1);
  await dialogs.press(1);
  await callBridge(page, 'currentWindow', 'close');
  await poll(dialogs.shown).toContain('Des modifications ne sont pas ');
  expect(await screen.windows()).toHaveLength(1);
  await dialogs.press(0);
  // The window may be gone before the call returns.
  await callBridge(page, 'appMenu', 'activate', 'quitApp').catch(() => undefined);
  expect(await application.exited).toBe(0);
  // The browser has shown no icon of its own.
  expect(panel.items).toHaveLength(1);
});

it('announces a new mail and the end of a sign-in once, and opens them on a click', async () => {
  const panel = await startPanel();
  await panel.showTray();
  // The sample's event reminders would be announced as well.
  desktop.service.control.setEvents({ email, events: [] });
  const environment = { ...panel.environment, USE_ACCOUNT_SESSION_V2: 'true' };
  const { page } = await desktop.startSignedIn({ environment });
  await page.getByText('August figures').first().waitFor();
  // The tooltip's text starts with the unread count, and `parseInt` stops at the first character
  // that isn't a digit. A text without a leading number gives NaN, which fails the comparison
  // below, so polling goes on.
  const readUnread = async () => Number.parseInt((await panel.readIcon()).ToolTip[3] ?? '', 10);
  await poll(readUnread).toBeGreaterThan(0);
  const unread = await readUnread();
  await callBridge(page, 'currentWindow', 'close');
  await poll(screen.windows).toEqual([]);

  const from = { name: 'Ann <i>&</i> Bo', email: 'ann@hollin.example' };
  // The name and subject contain markup characters. The panel announces `body-markup`, so they
  // must arrive escaped in the notification, while the tab further down shows the subject as it
  // was written.
  desktop.service.control.receiveMail({ email, from, subject: '<b>1 < 2</b>' });
  await poll(readUnread).toBe(unread + 1);
  await poll(() => panel.notifications).toEqual([
    { title: 'CorVane', body: 'Ann &lt;i&gt;&amp;&lt;/i&gt; Bo: &lt;b&gt;1 &lt; 2&lt;/b&gt;' },
  ]);
  panel.clickNotification(0);
  await page.getByRole('tab', { name: '<b>1 < 2</b>', selected: true }).waitFor();
  await poll(screen.windows).toHaveLength(1);
  // Counted after the click and the opened tab, so that a second announcement of the same mail
  // would have had time to show up.
  expect(panel.notifications).toHaveLength(1);
  expect(panel.items).toHaveLength(1);

  await callBridge(page, 'currentWindow', 'close');
  await poll(screen.windows).toEqual([]);
  desktop.service.control.revokeTokens({ email });
  // The refresh is asked for here so that the application meets the revoked tokens now and not at
  // some later request.
  await callBridge(page, 'accessTokenManager', 'refreshAccessToken', email);
  const body = `Your sign-in has expired. Sign in again as ${email}.`;
  // `slice(1)` skips the mail's notification; the list must then hold this one entry and no
  // repeat.
  await poll(() => panel.notifications.slice(1)).toEqual([{ title: 'CorVane', body }]);
  panel.clickNotification(1);
  await poll(screen.windows).toHaveLength(1);
  await page.getByText('Your sign-in has expired.').first().waitFor();
  expect(panel.notifications).toHaveLength(2);
});
