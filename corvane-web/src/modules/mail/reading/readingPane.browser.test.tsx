import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { type EitherResult, ok } from 'corvane-err-utils';
import { SendReceiptMode } from 'corvane-interface';
import { connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { findAccessibilityFaults, renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderMailTab, row, waitFor } from '../list/testing/renderMailTab.tsx';
import { standaloneMailTabConfig } from '../routes/index.ts';
import { bothBodyViews } from '../testing/bothBodyViews.ts';
import { listOnService } from '../testing/mailbox.ts';
import { collectRemoteResourceUrls } from './card/collectRemoteResourceUrls.ts';
import { MailDetailV2 } from './MailDetailV2.tsx';
import {
  bodyText,
  button,
  findSample,
  inPane,
  menuItem,
  outsider,
  renderMail,
} from './testing/renderMail.tsx';

const profile = (email: string, name = '') => ({
  email,
  name,
  displayEmail: email,
  displayName: name,
});
const seeText = (text: string | RegExp) => waitFor(() => document.body.textContent).toMatch(text);

it('shows a mail, marks it as read once, and lets the keyboard reach its details and menu', async () => {
  const { backend, mailId } = await renderMail({ subject: '' });
  const isRead = async () =>
    (await listOnService(backend, { folderId: '2' })).find((one) => one.mailId === mailId)?.read;
  await waitFor(bodyText).toBe('Hello');
  expect(page.getByRole('heading').element().textContent).toBe('(no subject)');
  expect(await findAccessibilityFaults()).toEqual([]);
  await waitFor(isRead).toBe(true);

  button('Show details').element().focus();
  await userEvent.keyboard('{Enter}');
  await seeText('Ann Hollin <ann@hollin.example>');
  await waitFor(() => document.activeElement).toBe(button('Hide details').element());

  const sender = page.getByTitle('ann@hollin.example').first().element() as HTMLElement;
  sender.focus();
  await userEvent.keyboard('{Enter}');
  const card = page.getByRole('dialog', { name: 'Ann Hollin' });
  await waitFor(() => document.activeElement?.contains(card.query())).toBe(true);
  // Tab would pass a card that is still empty.
  await expect.element(card.getByRole('button').first()).toBeVisible();
  await userEvent.keyboard('{Tab}{Escape}');
  await waitFor(() => document.activeElement).toBe(sender);

  button('More').element().focus();
  await userEvent.keyboard('{Enter}');
  await waitFor(() => document.activeElement?.closest('[role="menu"]')).toBeTruthy();
  await userEvent.keyboard('{Escape}');
  await waitFor(() => document.activeElement).toBe(button('More').element());

  await button('More').click();
  await menuItem('Mark as unread').click();
  await waitFor(isRead).toBe(false);
  await button('Flag for follow-up').click();
  await seeText('Change saved');
  button('Flag options').element().focus();
  await userEvent.keyboard('{Enter}');
  await menuItem('Cancel follow-up').click();
  await waitFor(() => button('Flag options').query()).toBeNull();
  expect(await isRead()).toBe(false);
});

it('leaves a mail unread while its tab is hidden', async () => {
  const backend = await connectTestBackend();
  await renderMainWindow({ backend });
  const findMail = (subject: string) => findSample(backend, '2', subject);
  const [hidden, shown] = ['August figures', 'Berth 3 closed'];
  const getProps = async (subject: string) =>
    ({ type: 'mail', id: (await findMail(subject)).mailId, accountId: sampleEmail }) as const;

  const tab = standaloneMailTabConfig.openTab({ props: await getProps(hidden) });
  await expect.element(page.getByRole('tab', { name: hidden })).toBeVisible();
  standaloneMailTabConfig.openTab({ props: await getProps(shown) }).focus();
  await waitFor(async () => (await findMail(shown)).read).toBe(true);
  expect((await findMail(hidden)).read).toBe(false);
  tab.focus();
  await waitFor(async () => (await findMail(hidden)).read).toBe(true);
});

it('leaves a mail in a tab marked as unread after a restart', async () => {
  const backend = await connectTestBackend();
  const { close } = await renderMainWindow({ backend });
  const subject = 'August figures';
  const isRead = async () => (await findSample(backend, '2', subject)).read;
  const { mailId: id } = await findSample(backend, '2', subject);
  standaloneMailTabConfig.openTab({ props: { type: 'mail', id, accountId: sampleEmail } }).focus();
  await waitFor(isRead).toBe(true);
  await button('More').click();
  await menuItem('Mark as unread').click();
  await waitFor(isRead).toBe(false);
  close();

  await renderMainWindow({ backend });
  await waitFor(bodyText).toMatch('August was the best month');
  const shownAt = performance.now();
  // Longer than a mail has to be in sight to count as read.
  await waitFor(() => performance.now() - shownAt).toBeGreaterThan(600);
  expect(await isRead()).toBe(false);
});

it('finds the mail of a restored tab after a move, and says that a deleted one is gone', async () => {
  const backend = await connectTestBackend();
  const { close } = await renderMainWindow({ backend });
  const [moved, deleted] = ['August figures', 'Lunch?'];
  const ids: string[] = [];
  for (const subject of [moved, deleted]) {
    const { mailId: id } = await findSample(backend, '2', subject);
    standaloneMailTabConfig
      .openTab({ props: { type: 'mail', id, accountId: sampleEmail } })
      .focus();
    await expect.element(page.getByRole('tab', { name: subject })).toBeVisible();
    ids.push(id);
  }
  close();

  const operate = (index: number, operation: { op: string; argument?: string }) =>
    backend.requestAs(sampleEmail, 'MailOperateMails', {
      mails: `["${ids[index]}"]`,
      ...operation,
    });
  await operate(0, { op: 'move', argument: '103' });
  await operate(1, { op: 'delete_permanent' });
  await renderMainWindow({ backend });
  await seeText('This mail has been moved or deleted');
  await page.getByRole('tab', { name: moved }).click();
  await expect.element(page.getByRole('heading', { name: moved })).toBeVisible();
});

it("keeps the sender's name and domain readable in a narrow pane", async () => {
  const from = {
    name: 'Annabel Hollingworth',
    email: 'annabel.hollingworth@hollin-freight.example',
  };
  const { mailId, rerender } = await renderMail({ from });
  await waitFor(bodyText).toBe('Hello');
  for (const width of [380, 520, 660, 800]) {
    await rerender(
      <div style={{ width, height: 600 }}>
        <MailDetailV2 mailId={mailId} />
      </div>,
    );
    await waitFor(
      () => page.getByRole('region', { name: 'Reading pane' }).element().clientWidth,
    ).toBe(width);
    for (const text of [from.name, '@hollin-freight.example>']) {
      const part = page.getByText(text, { exact: true }).element();
      const room = part.closest('button')?.getBoundingClientRect().right ?? 0;
      expect(part.scrollWidth, `${text} at ${width}`).toBe(part.clientWidth);
      expect(part.getBoundingClientRect().right).toBeLessThanOrEqual(room + 1);
    }
  }
});

it('lists all recipients after a click on the number of the hidden ones', async () => {
  const to = Array.from({ length: 40 }, (_, index) => ({
    name: `Recipient number ${index + 1}`,
    email: `recipient${index + 1}@hollin.example`,
  }));
  await renderMail({ to });
  await button(/^\+\d+ more$/).click();
  await seeText('recipient40@hollin.example');
  await waitFor(() => document.activeElement).toBe(button('Hide details').element());
});

it('tags a mail from its subject line', async () => {
  const { backend, mailId, sdk } = await renderMail({});
  await page.getByRole('button', { name: /tag/i }).dblClick();
  await page.getByText('Safety').dblClick();
  const tagId = sdk.mailSDK.getNavigationRM().value.tags.find(({ name }) => name === 'Safety')?.id;
  await waitFor(async () =>
    (await listOnService(backend, { tagId })).map((one) => one.mailId),
  ).toContain(mailId);
  await waitFor(
    () => page.getByRole('region', { name: 'Reading pane' }).element().textContent,
  ).toContain('Safety');
});

it('marks a mail by a double click, too', async () => {
  await renderMail({});
  await button('Mark as important').dblClick();
  await button('Flag for follow-up').dblClick();
  await expect.element(button('Mark as done')).toBeVisible();
  await expect.element(button('Mark as not important')).toBeVisible();
  await button('More').dblClick();
  await expect.element(page.getByRole('menu')).toBeVisible();
});

it('shows a failed load in place of the body', async () => {
  const { rerender } = await renderMail({});
  rerender(inPane(<MailDetailV2 mailId="2_0:missing" />));
  await waitFor(() => button('Retry').query()).toBeTruthy();
  expect(bodyText()).toBeUndefined();
});

it('ends on the right mail when the arrow key is held, and never mixes two mails', async () => {
  const { receive } = await renderMailTab({ mails: 0 });
  const now = Date.now();
  for (let index = 0; index <= 100; index++) {
    await receive(`Mail ${index}`, {
      body: `<p>Body ${index}</p>`,
      fileNames: [`file ${index}.txt`],
      date: now - index * 1000,
    });
  }
  await row('Mail 0').click();
  await waitFor(bodyText).toBe('Body 0');

  const mixed: string[] = [];
  const seen = new Set<string>();
  let frame = requestAnimationFrame(function inspect() {
    const pane = document.querySelector<HTMLElement>('[aria-label="Reading pane"]');
    const numbers = new Set(
      `${pane?.textContent} ${bodyText()}`.match(/(?<=(?:Mail|Body|file) )\d+/g),
    );
    if (numbers.size > 1) mixed.push([...numbers].join());
    for (const number of numbers) seen.add(number);
    frame = requestAnimationFrame(inspect);
  });
  // Presses at the end of the loaded rows do nothing until the next page is there.
  const getOpenNumber = () =>
    document
      .querySelector('[data-mail-id][aria-current="true"]')
      ?.textContent.match(/Mail (\d+)/)?.[1];
  for (let round = 0; round < 10 && getOpenNumber() !== '100'; round++) {
    await userEvent.keyboard('{ArrowDown>50/}');
    // The open row itself can be a frame late.
    await waitFor(() => bodyText() === `Body ${getOpenNumber()}`).toBe(true);
  }
  expect(bodyText()).toBe('Body 100');
  cancelAnimationFrame(frame);
  expect(mixed).toEqual([]);
  expect(seen.size).toBeGreaterThan(1);
  await seeText('file 100.txt');
});

it('warns of remote content unless both sender addresses are inside the organisation', async () => {
  const { showWith } = await renderMail({
    body: '<p style="BACKGROUND: url(https://pixel.example/a.gif)">Hello</p>',
  });
  const colleague = profile('mei.tanaka@northmere.example');
  const cases = [
    [{ from: colleague }, false],
    [{ from: profile(outsider.email) }, true],
    [{ from: profile(outsider.email), sender: colleague }, true],
    [{ from: colleague, sender: profile(outsider.email) }, true],
    [{ from: profile('not an address') }, true],
    [{ from: profile(outsider.email), body: '<p>Hello</p>' }, false],
  ] as const;
  for (const [fields, isWarned] of cases) {
    showWith(fields);
    await waitFor(bodyText).toBe('Hello');
    expect(document.body.textContent.includes('comes from outside'), JSON.stringify(fields)).toBe(
      isWarned,
    );
    const help = page.getByRole('link', { name: 'Learn more' }).elements();
    expect(help.map((link) => link.getAttribute('target'))).toEqual(isWarned ? ['_blank'] : []);
    expect(document.body.textContent.includes('on behalf of')).toBe('sender' in fields);
  }
});

it.each([
  ['see <https://a.example/x>', false, ['https://a.example/x']],
  [
    '<a href="#top">up</a><img src="/logo.png"><img src="cid:1"><a href="mailto:a@b.example">a</a>',
    true,
    [],
  ],
  [
    `https://c.example/ <p style="background:url('//b.example/p')"><img src="http://a.example/i"></p>`,
    true,
    ['http://a.example/i', '//b.example/p', 'https://c.example/'],
  ],
])('collects the remote URLs of %s', (body, isHtml, urls) => {
  expect(collectRemoteResourceUrls(body, isHtml)).toEqual(urls);
});

it('collects the remote URLs of a hostile style without a hang', () => {
  const style = `background:url(${' '.repeat(100_000)}${'url('.repeat(100_000)}`;
  const body = `<p style="${style}">https://c.example/</p>`;
  expect(collectRemoteResourceUrls(body, true)).toEqual(['https://c.example/']);
});

it('holds a body back until the extension has transformed that very mail', async () => {
  const pending = new Map<string, (body: EitherResult<string | undefined>) => void>();
  const transformMailBody = ({ mailId }: { mailId: string }) =>
    new Promise<EitherResult<string | undefined>>((resolve) => pending.set(mailId, resolve));
  const { backend, mailId, rerender } = await renderMail({}, { features: { transformMailBody } });
  await waitFor(() => pending.size).toBe(1);
  expect(bodyText()).toBeUndefined();

  const nextId = await backend.control.receiveMail({
    email: sampleEmail,
    from: outsider,
    subject: 'Next',
    body: 'Second',
  });
  rerender(inPane(<MailDetailV2 mailId={nextId} />));
  await waitFor(() => pending.size).toBe(2);
  pending.get(nextId)?.(ok('<p>Marked second</p>'));
  pending.get(mailId)?.(ok('<p>Marked first</p>'));
  await waitFor(bodyText).toBe('Marked second');
});

it('offers the conversation as soon as a mail has a reply', async () => {
  const thread = { sessionId: 'berths', subject: 'Berths' };
  const { backend } = await renderMail(thread, { features: { enableLoadSessionOpenApi: true } });
  await expect.element(button('No related mail')).toBeDisabled();
  await backend.control.receiveMail({ ...thread, email: sampleEmail, from: outsider });
  await expect.element(button('View conversation (2 mails)')).toBeEnabled();
});

it('asks in the mail for a read receipt, takes no key for it, and remembers the choice', async () => {
  const backend = await connectTestBackend();
  const { countRequests, sdk, rerender, mailId } = await renderMail(
    { sample: 'Offer for the new spreader', folderId: '2' },
    { backend },
  );
  await expect.element(button('Send receipt')).toBeVisible();
  await waitFor(async () => (await findSample(backend, '2', 'Offer for')).read).toBe(true);
  await userEvent.keyboard(' {Enter}{Escape}');

  await page.getByRole('checkbox').click();
  expect(await countRequests('MailProcessReceipt')).toBe(0);
  const request = 'MailProcessReceipt';
  await backend.control.failNext({ request, failure: { status: 400 } });
  await button('Send receipt').click();
  await expect.element(page.getByText(/That didn't work/)).toBeVisible();
  await button('Send receipt').click();
  await waitFor(
    () => sdk.mailSDK.getMailDetailRM({ mailId }).value.detail?.receipt,
  ).toBeUndefined();
  await waitFor(
    () => sdk.globalConfigSDK.getUserSettingRM().value.userSetting.sendReceiptMode,
  ).toBe(SendReceiptMode.Always);

  const other = await findSample(backend, '2', 'August figures');
  rerender(inPane(<MailDetailV2 mailId={other.mailId} />));
  await waitFor(async () => (await findSample(backend, '2', 'August figures')).read).toBe(true);
  expect(await countRequests('MailProcessReceipt')).toBe(2);
});

it.each([
  ['an opened .eml file', SystemFolderIds.hidden],
  ['spam', SystemFolderIds.spam],
])('sends no receipt for %s', async (_kind, folderId) => {
  const { backend, countRequests, mailId, rerender, sdk } = await renderMail({
    folderId,
    asksForReceipt: true,
  });
  await waitFor(bodyText).toBe('Hello');
  await sdk.globalConfigSDK.updateUserSettingAsync({ sendReceiptMode: SendReceiptMode.Always });
  const received = { email: sampleEmail, from: outsider, subject: 'Quays', asksForReceipt: true };
  const receivedId = await backend.control.receiveMail(received);
  rerender(
    <div style={{ display: 'grid', gridTemplateColumns: '400px 400px', height: 600 }}>
      <MailDetailV2 mailId={mailId} />
      <MailDetailV2 mailId={receivedId} />
    </div>,
  );
  const getReceipt = (id: string) =>
    sdk.mailSDK.getMailDetailRM({ mailId: id }).value.detail?.receipt;
  await waitFor(() => countRequests('MailProcessReceipt')).toBe(1);
  await waitFor(() => getReceipt(receivedId)).toBeUndefined();
  expect(getReceipt(mailId)).toBeDefined();
});

it('explains signatures, undecryptable mail and outdated invitations', async () => {
  const { showWith } = await renderMail({ sample: 'Invitation: Planning', folderId: '2' });
  await seeText(/\d\d:\d\d – \d\d:\d\d/);
  showWith({ clientExtraInfo: { calLatest: false } });
  await seeText('This invitation is out of date');

  showWith({ smime: { signStatus: 'cert-expired' } });
  await seeText(/isn't trusted.*The signer's certificate has expired/);
  showWith({ smime: { signStatus: 'valid', signer: outsider } });
  await page.getByRole('img', { name: 'Valid digital signature' }).hover();
  await seeText('Signed by Ann Hollin(ann@hollin.example)');

  showWith({ smime: { decryptedStatus: 'no-key' } });
  await seeText(/don't have the key.*Retry/);
  expect(bodyText()).toBeUndefined();
  showWith({ decryptionFailureCode: 'mail_crypto_used_password' });
  await seeText(/new one every 30 seconds.*Retry/);
  showWith({ decryptionFailureCode: 'CRYPTO_SM4_DECRYPT_ERROR' });
  await seeText(/changed or damaged/);
  expect(button('Retry').query()).toBeNull();
  showWith({ smime: { decryptedStatus: 'surprise' } });
  await seeText("couldn't be decrypted");
  expect(button('Retry').query()).toBeNull();
});

it.each(bothBodyViews)(
  'loads nothing from the web for spam in the $view view',
  async ({ options }) => {
    await renderMail({ folderId: '3' }, options);
    await waitFor(bodyText).toBe('Hello');
    const frame = document.querySelector<HTMLIFrameElement>('[data-mail-body] iframe');
    const blocked = new Promise<string>((resolve) => {
      frame?.contentDocument?.addEventListener('securitypolicyviolation', ({ blockedURI }) =>
        resolve(blockedURI),
      );
    });
    const picture = '<svg><image href="https://t.example/a"/></svg>';
    frame?.contentDocument?.body.insertAdjacentHTML('beforeend', picture);
    expect(await blocked).toBe('https://t.example/a');
  },
);

it('unblocks the sender of a spam mail and moves it to the inbox', async () => {
  const { sdk, backend } = await renderMail({ folderId: '3' });
  await sdk.settingsSDK.addBlackList(outsider.email);
  await page.getByRole('button', { name: /^Unblock/ }).click();
  await button('Move to inbox').click();
  await waitFor(async () => (await listOnService(backend, { folderId: '2' }))[0]?.subject).toBe(
    'Berths',
  );
});

it('offers quick replies for an approval request, but not for a quoted one', async () => {
  const features = { replyOptionsUseOptionsBaseOnMailContentExperimental: true };
  const { showWith } = await renderMail(
    { body: '<p>Please approve the budget.</p>' },
    { features },
  );
  await waitFor(() => button('OK').query()).toBeTruthy();
  showWith({ body: '<p>Done</p><blockquote>Please approve the budget.</blockquote>', read: true });
  await waitFor(() => button('No related mail').query()).toBeTruthy();
  await expect(
    expect.poll(() => button('OK').query(), { timeout: 400 }).toBeTruthy(),
  ).rejects.toThrow();
});

it('keeps the commands at hand in a long mail, and scrolls back on a click', async () => {
  await renderMail({ body: '<p>Line</p>'.repeat(200), fileNames: ['plan.txt'] });
  await waitFor(bodyText).toContain('Line');
  await button('View').click();
  const stickyHeader = () => document.querySelector<HTMLElement>('[data-sticky-header]');
  await waitFor(() => stickyHeader()?.textContent).toContain('Berths');
  stickyHeader()?.click();
  await waitFor(stickyHeader).toBeNull();
});
