/*
 * Uses the application as a desktop user would, with real clicks and keys on a virtual screen, and
 * checks that the browser beneath it does not show through. startInternet stands in for the
 * network and records requests, so a test can tell what tried to leave. writeMailFile and
 * showFrame bring foreign markup into a window, once as a mail and once as a bare frame. Many
 * checks are that something did not happen; the tests therefore first wait for a later, visible
 * effect, such as a copied text or a log entry.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { gunzipSync } from 'node:zlib';
import { colleagueEmail } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import { callBridge, readLog, screenOf, scriptDialogs } from './desktop/support.ts';
import { setUpTestDesktop, signIn, watchBrowser } from './support/desktop.ts';
import { inboxRows, waitForMail } from './support/mainWindow.ts';
import { until } from './support/startApplication.ts';

// The tray, notifications and updates are in ./desktop.

const desktop = setUpTestDesktop({ screenSize: '1440x900' });
const screen = screenOf(desktop);
const poll = <T>(read: () => T) => expect.poll(read);
const email = 'clara.whitfield@northmere.example';

/** Plays the whole internet as the browser's proxy, and records what is requested from it. */
async function startInternet(html = '') {
  const requested: string[] = [];
  const proxy = createServer((request, response) => {
    requested.push(request.url ?? '');
    // Leads a web page from an ordinary address to an internal one, which the browser would follow
    // without a click.
    if (request.url?.endsWith('/redirect'))
      response.writeHead(302, { location: 'corvanedesktop://fromWeb/redirect' });
    else response.setHeader('content-type', 'text/html');
    response.end(html);
  }).on('connect', (request, socket) => {
    // A browser asks a proxy to connect before it loads an https address. The host and port are
    // recorded and the connection is cut, so such a page does not load but the attempt is seen.
    requested.push(request.url ?? '');
    socket.destroy();
  });
  // Port 0 lets the system choose a free one, which can be read from the address once the server
  // is listening.
  await once(proxy.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void proxy.close());
  const url = `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`;
  return { url, requested, environment: { http_proxy: url, https_proxy: url } };
}

async function writeMailFile(html: string): Promise<string> {
  // The search for traces in the browser's files looks for this name, so the two have to change
  // together.
  const path = join(desktop.home, 'private-plans.eml');
  await writeFile(
    path,
    `From: tomas@hollin.example\r\nSubject: Plans\r\nContent-Type: text/html\r\n\r\n${html}`,
  );
  return path;
}

/** Covers the page with a frame of unsanitised markup or, for "web", of the page at a URL. */
async function showFrame(page: Page, html: string, how: 'srcdoc' | 'write' | 'web' = 'srcdoc') {
  await page.evaluate(
    async ([html, how]) => {
      // At most one such frame exists at a time, which callers rely on when they take the page's
      // second frame for it.
      document.querySelector('#raw')?.remove();
      const frame = Object.assign(document.createElement('iframe'), { id: 'raw' });
      frame.style.cssText =
        'position: fixed; inset: 0; width: 100%; height: 100%; z-index: 9999; background: #fff';
      // Writing into the frame from outside needs the page's own origin. The other two kinds go
      // without it and may open popups instead, so that their links can try to.
      frame.sandbox.value = how === 'write' ? 'allow-same-origin' : 'allow-popups';
      if (how === 'srcdoc') frame.srcdoc = html;
      if (how === 'web') frame.src = html;
      // Listens before the frame is added, because an empty frame can finish loading while it is
      // being appended.
      const loaded = new Promise((resolve) => frame.addEventListener('load', resolve));
      document.body.append(frame);
      await loaded;
      if (how === 'write') {
        frame.contentDocument?.write(html);
        frame.contentDocument?.close();
      }
      // A callback runs before its frame is painted. Waiting for the one after it lets the new
      // markup reach the screen before a real click is aimed at it.
      await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    },
    [html, how] as const,
  );
}

it('shows an unprivileged user an application and no browser, and keeps no history of them', async () => {
  const internet = await startInternet();
  // Root becomes a user without capabilities who can still read this checkout, wherever it lies.
  const launcher =
    process.getuid?.() === 0 ? ['unshare', '--map-user=1000', '--map-group=1000'] : [];
  const mailFile = await writeMailFile('<p>Hello</p>');
  const application = desktop.start({
    launcher,
    environment: internet.environment,
    arguments: [mailFile],
  });
  const page = await signIn(application);
  await (await application.page('previewEml')).getByText('Plans').first().waitFor();

  const browser = await page.context().browser()?.newBrowserCDPSession();
  const { processInfo = [] } = (await browser?.send('SystemInfo.getProcessInfo')) ?? {};
  const renderer = processInfo.find(({ type }) => type === 'renderer');
  // Without a renderer in the list the path would not exist and reading it would fail, so the
  // check cannot pass for want of a process.
  expect(await readFile(`/proc/${renderer?.id}/cmdline`, 'utf8')).not.toContain('--no-sandbox');
  // A warning bar would take its height from the page; the screen is lower than the window wants.
  await poll(() => page.evaluate(() => [innerHeight, outerHeight, screenY])).toEqual([900, 900, 0]);
  for (const window of await screen.windows()) {
    const readIcon = () => screen.run('xprop', '-id', window, '-notype', '32c', '_NET_WM_ICON');
    // The property holds a width, a height and one value per pixel for each icon. Two icons of 32
    // and 128 pixels a side make 4 + 1,024 + 16,384 = 17,412 values.
    await poll(async () => (await readIcon()).split(', ').length).toBe(4 + 32 ** 2 + 128 ** 2);
  }

  /** The files in which the browser has kept what the user has read, or who that is. */
  async function findTraces(): Promise<string> {
    const traces: string[] = [];
    for (const file of await readdir(join(desktop.dataRoot, 'browser'), {
      recursive: true,
      withFileTypes: true,
    })) {
      const path = join(file.parentPath, file.name);
      // Latin-1 gives one character per byte, so binary files can be searched too. Text stored
      // with two bytes per character has a NUL after each plain letter; with these removed,
      // "c\0l\0" reads "cl" and is found as well.
      const content = file.isFile() ? await readFile(path, 'latin1').catch(() => '') : '';
      if (/private-plans|clara\.whitfield/.test(content.replaceAll('\0', ''))) traces.push(path);
    }
    return traces.join('\n');
  }
  // The open tabs are on the disk, under the user's address.
  await poll(findTraces).toContain('Local Storage');
  // Logging out can close the page that asked for it before the answer is back, so an error here
  // is no failure.
  await callBridge(page, 'accountManager', 'logoutAccount', email).catch(() => undefined);
  await application.page('loginV2');
  expect(await application.quit()).toBe(0);
  expect(internet.requested).toEqual([]);
  // Searched after the application has ended, when the browser no longer writes to these files.
  expect(await findTraces()).toBe('');
});

it("replaces the browser's shortcuts and context menu, in pages and in frames", async () => {
  const application = desktop.start();
  const page = await application.page('loginV2');
  const field = page.getByRole('textbox');
  await field.fill('ann@hollin.example');
  const window = await screen.focus(await page.title());
  const box = await field.boundingBox();
  // A point inside the field, measured from its top left corner, for clicks that go through the
  // screen instead of through the page.
  const inField = { x: (box?.x ?? 0) + 40, y: (box?.y ?? 0) + 8 };
  /** The browser's menus, bubbles and dialogs are windows of their own. */
  const countWindows = async () =>
    (await screen.xdotool('search', '--onlyvisible', '--name', '.*')).split('\n').length;
  const windowCount = await countWindows();

  /** Opens the context menu and picks an entry with the keyboard. */
  async function choose(at: typeof inField, steps: number, frame = page.mainFrame()) {
    await screen.click(window, at, 3);
    // The application's own menu is an element directly below the root. The count of windows after
    // it shows that the browser has not opened a menu as well.
    await frame.locator('html > div').waitFor({ state: 'attached' });
    expect(await countWindows()).toBe(windowCount);
    await screen.xdotool('key', ...Array(steps).fill('Down'), 'Return');
  }
  await screen.click(window, inField);
  await screen.xdotool('key', 'ctrl+a');
  // The first entry takes the selected text out of the field. The next steps put it back with the
  // mouse, which shows that it had gone to the clipboard.
  await choose(inField, 1);
  await poll(() => field.inputValue()).toBe('');
  await screen.click(window, inField, 3);
  await page.locator('html > div').waitFor({ state: 'attached' });
  await screen.click(window, { x: inField.x + 30, y: inField.y + 75 });
  await poll(() => field.inputValue()).toBe('ann@hollin.example');

  const shortcuts =
    'F5 ctrl+r ctrl+w F12 ctrl+shift+i ctrl+shift+c ctrl+s ctrl+p ctrl+f ctrl+u ctrl+n F7 shift+Escape alt+Left'.split(
      ' ',
    );
  const paragraph = (text: string) => `<p style="margin: 0; font-size: 40px">${text}</p>`;
  const { url } = await startInternet(paragraph('web'));
  for (const place of ['page', 'srcdoc', 'write', 'web'] as const) {
    if (place !== 'page') await showFrame(page, place === 'web' ? url : paragraph(place), place);
    // The right click opens the menu and the left one beside it closes it again, with the focus
    // now in the page or frame under test.
    await screen.click(window, { x: 200, y: 560 }, 3);
    await screen.click(window, { x: 200, y: 560 });
    await screen.xdotool('key', '--delay', 40, ...shortcuts);
    // The page itself has no text to copy here; what the keys did to it shows after the loop,
    // where the field must still hold its address.
    if (place === 'page') continue;
    // Copying shows that the keys before it have been handled, and that none took the focus.
    await screen.xdotool('key', 'ctrl+a');
    // The main frame comes first in the list, so the second is the one just shown. Its text is the
    // name of the round, so what an earlier round copied cannot pass for it.
    await choose({ x: 30, y: 24 }, 1, page.frames()[1]);
    await poll(() => page.evaluate(() => navigator.clipboard.readText())).toContain(place);
  }
  // A reload would have emptied the field, and closing or opening a window would change one of the
  // two counts below.
  expect(await field.inputValue()).toBe('ann@hollin.example');
  expect(await countWindows()).toBe(windowCount);
  expect(page.context().pages()).toHaveLength(1);
});

it('keeps web pages out of mail frames, and mails and web pages away from internal routes', async () => {
  const internet = await startInternet(`<title>Hollin</title>
    <img src="corvanedesktop://fromWeb/image">
    <img src="https://corvanedesktop.localhost/fromWeb/mapped"><iframe src="https://corvanedesktop.localhost/fromWeb/frame"></iframe>`);
  const { environment, opened } = await watchBrowser(desktop);
  // The browser starts these programs for such links at a moment that no test can wait for.
  const CHROMIUM_PATH = join(desktop.home, 'chromium');
  const openers = 'xdg-email mailto:a@b.example; xdg-open corvanedesktop://fromMail/opener';
  const browser = process.env.CHROMIUM_PATH ?? 'chromium';
  await writeFile(
    CHROMIUM_PATH,
    `#!/bin/sh\ncase "$*" in *debugging-pipe*) ${openers} ;; esac\nexec ${browser} "$@"`,
    { mode: 0o755 },
  );
  // The link is 300 pixels high so that a click at a fixed point hits it, and it targets its own
  // frame, which has to keep its content all the same.
  const link = (href: string) =>
    `<a target="_self" href="${href}" style="display: block; height: 300px">Open</a>`;
  const { application, page } = await desktop.startSignedIn({
    environment: { ...environment, ...internet.environment, CHROMIUM_PATH },
    arguments: [await writeMailFile(link('https://hollin.example/plan'))],
  });
  // Checked before the test opens a link on purpose, as from then on a record of it is expected.
  expect(await readdir(desktop.home)).not.toContain('opened');
  const preview = await application.page('previewEml');
  // The main window must not appear over the other one between the focus and the click.
  await waitForMail(page);
  await screen.focus(await page.title());
  const window = await screen.focus('private-plans.eml');
  const mailLink = preview.frameLocator('iframe').getByText('Open');
  const box = await mailLink.boundingBox();
  await screen.click(window, { x: (box?.x ?? 0) + 8, y: (box?.y ?? 0) + 8 });
  await preview.getByRole('button', { name: 'Open link' }).click();
  expect(await opened()).toBe('https://hollin.example/plan');
  // The link went to the user's browser, and the mail is still in its frame.
  expect(await mailLink.isVisible()).toBe(true);

  const hostile =
    '<iframe src="https://hollin.example/nested"></iframe><img src="corvanedesktop://fromMail/image">';
  for (const href of ['data:text/html,Fake', 'corvanedesktop://fromMail/link']) {
    await showFrame(preview, link(href) + hostile);
    // Lands on the tall link in the frame that now covers the window. The log entry shows that the
    // click was handled, and the frame must then still hold its link.
    await screen.click(window, { x: 100, y: 100 });
    await poll(() => readLog(desktop)).toContain(`unexpect protocol in "${href}`);
    expect(await preview.frameLocator('#raw').getByText('Open').isVisible()).toBe(true);
  }
  // Tries the same without a click. Nothing on the page tells when this was refused; had it gone
  // through, the proxy would have recorded the host, which the last check would find.
  await preview.evaluate(() => {
    const frame = document.querySelector<HTMLIFrameElement>('#raw')?.contentWindow;
    if (frame) frame.location.href = 'https://hollin.example/scripted';
  });

  const openLink = (url: string) =>
    callBridge(page, 'app', 'openLinkInApp', { accountId: email, title: 'Link', url });
  // The internal address goes first, so it has had its turn by the time the page of the second
  // call is there.
  await openLink('https://corvanedesktop.localhost/fromMail/window');
  await openLink(`${internet.url}/page`);
  const webPage = await until('the web page', () =>
    page
      .context()
      .pages()
      .find((one) => one.url().startsWith(internet.url)),
  );
  await webPage.waitForLoadState();
  // In this mode an answer from another origin would still count as served, so a refusal is not
  // merely the lack of a permission header.
  const fetched = await webPage.evaluate(() =>
    fetch('https://corvanedesktop.localhost/fromWeb/fetch', { mode: 'no-cors' }).then(
      () => 'served',
      () => 'refused',
    ),
  );
  expect(fetched).toBe('refused');
  for (const url of [
    'https://corvanedesktop.localhost/fromWeb/page',
    '/redirect',
    'corvanedesktop://fromWeb/link',
  ]) {
    await webPage.evaluate((url) => location.assign(url), url);
    // Of the three addresses this one alone reaches the server. The others are internal, and leave
    // no request to wait for.
    if (url === '/redirect') await poll(() => internet.requested).toContain('/redirect');
  }

  // The router logs every path that reaches it.
  await page.evaluate(() =>
    fetch('https://corvanedesktop.localhost/fromPage/fetch', { mode: 'no-cors' }).then(() => 1),
  );
  // The page's own request is the last one and must be in the log, which shows that unmatched
  // paths are indeed reported. The paths tried from mails and web pages would stand before it had
  // they got through.
  expect((await readLog(desktop)).match(/(?<=No route matched for path: ).*/g)).toEqual([
    '/fromPage/fetch',
  ]);
  // Requests made straight to the local server carry a bare path such as /page. Those sent through
  // the proxy carry a whole address or a host and port, and there must be none.
  expect(internet.requested.filter((url) => !url.startsWith('/'))).toEqual([]);
});

it('logs page errors and crashes, reloads without a loop, and packs logs without secrets', async () => {
  const dialogs = await scriptDialogs(desktop);
  await dialogs.press(1);
  const { accessToken, refreshToken } = desktop.service.control.signIn({ email });
  // Each line has 52 characters, so the old log has 208,000 bytes. Random ids hardly compress:
  // even at their bare 122 bits each, 4,000 of them take about 61,000 bytes, so the archive has to
  // be cut to keep to 20,000.
  const noise = Array.from({ length: 4000 }, () => `[info] request ${crypto.randomUUID()}\n`).join(
    '',
  );
  await mkdir(join(desktop.dataRoot, 'logs'), { recursive: true });
  await writeFile(join(desktop.dataRoot, 'logs/main.old.log'), noise);
  const application = desktop.start({ environment: dialogs.environment });
  const page = await application.page('loginV2');

  const message = `GET /a?accessToken=${accessToken} failed: ${JSON.stringify({ refreshToken })}`;
  // The promise is left alone on purpose: nobody handles its rejection, and evaluate does not wait
  // for it and so does not fail.
  await page.evaluate((message) => void Promise.reject(new Error(message)), message);
  // The log on the disk does hold the token. This proves that there is something to remove, and
  // that the removal belongs to the packing.
  await poll(() => readLog(desktop)).toContain(accessToken);
  const archive = await page.evaluate<string>(
    `NorVo.invoke('diagnostics', 'collect', [{ maxBytes: 20000 }]).then(({ files }) => files[0].content.toBase64())`,
  );
  const packed = Buffer.from(archive, 'base64');
  expect(packed.length).toBeLessThanOrEqual(20_000);
  const logs = gunzipSync(packed).toString();
  // The s flag lets the pattern run across lines, so one match shows that the new error and the
  // old log are both in the archive, in this order.
  expect(logs).toMatch(
    /uncaught in window \d+: Error: GET \/a\?accessToken=\[redacted].*main\.old\.log/s,
  );
  for (const token of [accessToken, refreshToken]) expect(logs).not.toContain(token);

  const browser = await page.context().browser()?.newBrowserCDPSession();
  async function crash(times: number) {
    const { processInfo = [] } = (await browser?.send('SystemInfo.getProcessInfo')) ?? {};
    for (const { type, id } of processInfo) if (type === 'renderer') process.kill(id, 'SIGKILL');
    // The count comes from the log and covers all crashes so far. Until the first entry is there
    // the match is null and the poll goes on.
    await poll(async () => (await readLog(desktop)).match(/is gone: killed/g)?.length).toBe(times);
  }
  // After each of the first two crashes the sign-in page has to come back without a dialog. The
  // third ends the application with 0 and a message, which is what keeps it from reloading for
  // ever.
  for (const times of [1, 2]) {
    await crash(times);
    await (await application.page('loginV2')).getByRole('button', { name: 'Continue' }).waitFor();
  }
  expect(await dialogs.shown()).toBe('');
  await crash(3);
  expect(await application.exited).toBe(0);
  expect(await dialogs.shown()).toContain('stopped working several times');
});

it('offers a slow attachment to a user who is in another program by now', async () => {
  const { environment, opened } = await watchBrowser(desktop);
  const { control } = desktop.service;
  const request = '/v1/attachment';
  // Holds the attachment back before the application starts, so the download cannot finish before
  // the user has moved to the other program.
  control.hold({ request });
  control.receiveMail({
    email,
    from: { email: 'pilot@harbour.example' },
    subject: 'Soundings',
    fileNames: ['plan.txt'],
  });
  const { page } = await desktop.startSignedIn({ environment });
  await waitForMail(page);
  await screen.focus(await page.title());
  // The test's own connection gives the page the focus for good.
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setFocusEmulationEnabled', { enabled: false });
  await inboxRows(page).filter({ hasText: 'Soundings' }).click();
  await page.getByRole('button', { name: 'More attachment actions' }).click();
  await page.getByRole('menuitem', { name: 'Download and open' }).click();

  // A separate program on the same display, which prints the entered text when Return is pressed
  // and then ends.
  const notes = spawn('zenity', ['--entry', '--title', 'Notes'], {
    env: { ...process.env, DISPLAY: desktop.display },
  });
  onTestFinished(() => void notes.kill());
  const written = text(notes.stdout);
  await screen.focus('Notes');
  await screen.xdotool('type', '--delay', 60, 'Dear Ida, the soundings are on their way');
  control.release({ request });
  const open = page.getByRole('button', { name: 'Open', exact: true });
  await open.waitFor();
  // Typed after the button has appeared. Had the application taken the focus for it, these keys
  // would have gone there: the note would lack its exclamation mark and would not end.
  await screen.xdotool('key', 'exclam', 'Return');
  expect(await written).toBe('Dear Ida, the soundings are on their way!\n');
  await open.click();
  // The file is opened by the click on the button and not by the end of the download, so the wait
  // for its name comes last.
  expect(await opened()).toMatch(/plan\.txt$/);
});

it('closes the web pages of an account that is removed, and leaves those of the others', async () => {
  const internet = await startInternet();
  const accounts = [email, colleagueEmail];
  const { page } = await desktop.startSignedIn({ accounts, environment: internet.environment });
  await waitForMail(page);
  // Keeps the pages served by the test's server and cuts its address off, so that each page is
  // left as a slash and the account it was opened for.
  const listPages = () =>
    page
      .context()
      .pages()
      .map((one) => one.url())
      .filter((url) => url.startsWith(internet.url))
      .map((url) => url.slice(internet.url.length));
  for (const accountId of accounts) {
    const url = `${internet.url}/${accountId}`;
    await callBridge(page, 'app', 'openLinkInApp', { accountId, title: accountId, url });
  }
  // Both lists are sorted, since the order in which the pages appear is of no concern here.
  await poll(() => listPages().toSorted()).toEqual(accounts.map((one) => `/${one}`).toSorted());
  await callBridge(page, 'accountManager', 'logoutAccount', colleagueEmail);
  // The page of the remaining account must survive, so an empty list fails just as two pages do.
  await poll(listPages).toEqual([`/${email}`]);
});
