import { colleagueEmail, connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { mouse, pointIn } from 'corvane-testing/device';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  renderMailTab,
  row,
  rows,
  subjects,
  viewport,
  waitFor,
} from '../list/testing/renderMailTab.tsx';
import { item, readNavigation, rowOf } from '../navigation/testing/renderSidebar.tsx';

const list = (name: string) => page.getByRole('region', { name, exact: true });
const button = (name: string) => page.getByRole('button', { name, exact: true });

it.each([
  ['/mail/nonsense/unread/abcde', '/mail/inbox/unread'],
  ['/mail/sentitems/sideways?sort=size&order=asc', '/mail/sentitems/all'],
  ['/mail/folder-404/unread', '/mail/inbox/all'],
  ['/mail/tag-404/all', '/mail/inbox/all'],
  ['/mail/pst-7-folder-1/all', '/mail/inbox/all'],
])('repairs %s', async (url, pathname) => {
  const { history } = await renderMainWindow({ url });
  await waitFor(() => history.location.pathname).toBe(pathname);
});

it('requests the list that was shown last once after a restart, for the view too', async () => {
  const backend = await connectTestBackend();
  const options = { backend, url: '/mail/sentitems/all' };
  const { close } = await renderMainWindow(options);
  await waitFor(() => rows().length).toBeGreaterThan(0);
  close();

  const countRequests = () =>
    backend
      .callsOf('requestClient.request')
      .filter((args) => JSON.stringify(args).includes('"MailQueryMailList"')).length;
  const before = countRequests();
  await renderMainWindow(options);
  await waitFor(() => rows().length).toBeGreaterThan(0);
  expect(countRequests() - before).toBe(1);
});

it('goes to the inbox when another client deletes the shown folder', async () => {
  const tab = await renderMailTab({ mails: 0 });
  await expect.element(page.getByText('No mail here')).toBeVisible();
  await tab.backend.requestAs(sampleEmail, 'NavigateRemoveFolder', { folderId: tab.folderId });
  await waitFor(tab.getState).toEqual({ navInfo: 'inbox', mailListFilterMode: 'all' });
});

it('stays on its folder when the folders cannot be loaded', async () => {
  const tab = await renderMailTab({ mails: 1 });
  const navigation = tab.sdk.mailSDK.getNavigationRM();
  const error = { code: 'http:500', reason: 'The service is down.' };
  navigation.setValue({ ...navigation.originValue, folders: undefined, tags: undefined, error });
  await expect.element(list('Tests')).not.toBeInTheDocument();
  expect(tab.getState().navInfo).toBe(`folder-${tab.folderId}`);
});

it("shows a loaded mail together with its row's selection", async () => {
  const { receive, sdk } = await renderMailTab({ mails: 1 });
  const ids = await Promise.all(
    ['One', 'Two'].map((body) => receive(`Mail ${body}`, { body: `<p>${body}</p>` })),
  );
  const open = (id = '') => document.querySelector<HTMLElement>(`[data-mail-id="${id}"]`)?.click();
  const bodyOf = (id = '') =>
    document.querySelector<HTMLIFrameElement>(`[data-mail-card="${id}"] iframe`)?.contentDocument
      ?.body.textContent;
  await waitFor(subjects).toEqual(expect.arrayContaining(['Mail One', 'Mail Two']));

  open(ids[0]);
  await waitFor(() => bodyOf(ids[0])).toBe('One');
  // The neighbours of an open mail load by themselves.
  await waitFor(() => sdk.mailSDK.getCachedMailDetail(ids[1] ?? '')).toBeDefined();
  open(ids[1]);
  // No frame can be painted before these are over.
  for (let microtask = 0; microtask < 50; microtask++) await null;
  expect(bodyOf(ids[1])).toBe('Two');
});

it('goes on to the next mail after a press on the header that ends over the text', async () => {
  const { receive } = await renderMailTab({ mails: 1 });
  await receive('Letter', { body: '<p>The text</p>' });
  await row('Letter').click();
  const heading = (name: string) => page.getByRole('heading', { name });
  const findText = () => document.querySelector<HTMLElement>('[data-mail-card] iframe');
  await waitFor(() => findText()?.offsetHeight).toBeGreaterThan(0);
  await mouse.drag(pointIn(heading('Letter').element()), pointIn(findText()));
  viewport().element().focus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(heading('Mail 0')).toBeVisible();
});

it('lists the mail of the account that the route names', async () => {
  const accounts = [sampleEmail, colleagueEmail];
  const backend = await connectTestBackend({ accounts });
  const from = { email: 'pilot@harbour.example' };
  await backend.control.receiveMail({ email: colleagueEmail, from, subject: 'For the colleague' });
  await renderMainWindow({ backend, accounts, url: `/mail/@${colleagueEmail}/inbox/all` });
  await waitFor(subjects).toContain('For the colleague');
});

it('stays with an imported mailbox while the list of them cannot be loaded', async () => {
  const backend = await connectTestBackend();
  backend.handle('pstDataSource.getMailboxList', () => Promise.reject(new Error('gone')));
  const { history } = await renderMainWindow({ backend, url: '/mail/pst-7-folder-1/all' });
  await expect.element(page.getByText("Couldn't load the imported mailbox “7”")).toBeVisible();
  expect(history.location.pathname).toBe('/mail/pst-7-folder-1/all');
});

it('reaches a subfolder of the inbox from the collapsed sidebar', async () => {
  const backend = await connectTestBackend();
  await backend.requestAs(sampleEmail, 'NavigateCreateFolder', { name: 'Pilots', parentId: '2' });
  await renderMainWindow({ backend });
  await button('Collapse the sidebar').click();
  await button('Folders').click();
  await page
    .getByRole('tooltip')
    .getByPlaceholder(/^Search|^Find/)
    .fill('Pil');
  await page.getByRole('menuitem', { name: 'Inbox/Pilots' }).click();
  await expect.element(list('Pilots')).toBeVisible();
});

it('scrolls to a nested folder that was chosen elsewhere, until the user folds it away', async () => {
  const backend = await connectTestBackend();
  await backend.control.fillFolders({ email: sampleEmail, groups: 40, foldersPerGroup: 1 });
  const { folders } = await readNavigation(backend);
  const id = folders.find(({ name }) => name === 'Folder 40.1')?.id;
  await renderMainWindow({ backend, url: `/mail/folder-${id}/all` });
  await expect.element(item('Folder 40.1')).toBeInViewport();

  await userEvent.click(rowOf('Group 40').querySelector('[data-expand-toggle]') ?? rowOf('Sent'));
  await expect.element(item('Folder 40.1')).not.toBeInTheDocument();
  await button('Collapse the sidebar').click();
  await button('Expand the sidebar').click();
  await expect.element(item('Group 40')).toHaveAttribute('aria-expanded', 'false');
});

it('keeps the folder of a POP account apart, and reaches it from the collapsed sidebar', async () => {
  const backend = await connectTestBackend();
  const popAccountInfo = JSON.stringify({
    popAccount: 'clara@postbox.example',
    popPassword: 'secret',
    popServer: 'pop.example',
    automatic: '1',
    keepBackup: '1',
    transMethod: '1',
    sendType: '0',
    samePWDAsPopAccount: '1',
    transMethodSmtp: '1',
  });
  await backend.requestAs(sampleEmail, 'SettingGeneralAddPopAccount', { popAccountInfo });
  await renderMainWindow({ backend });
  const section = page.getByRole('treeitem', { name: 'Other mailboxes' });
  await expect.element(section.getByText('clara@postbox.example')).toBeVisible();
  await button('Collapse the sidebar').click();
  await button('Folders').click();
  await page.getByRole('menuitem', { name: 'clara@postbox.example' }).click();
  await expect.element(list('clara@postbox.example')).toBeVisible();
});

it('opens a folder by its first letter and a space', async () => {
  await renderMailTab({ mails: 0 });
  page.getByRole('treeitem', { name: 'Inbox' }).first().element().focus();
  await userEvent.keyboard('s ');
  await expect.element(list('Sent')).toBeVisible();
});

it('collapses the sidebar to icons that still reach every folder', async () => {
  await renderMailTab({ mails: 0, route: { navInfo: 'sentitems' } });
  await button('Collapse the sidebar').click();
  await expect.element(button('Expand the sidebar')).toHaveFocus();
  await button('Folders').click();
  await page.getByRole('tooltip').getByText('Tests').click();
  await expect.element(list('Tests')).toBeVisible();
  await button('Inbox').click();
  await expect.element(list('Inbox')).toBeVisible();
});

it('reaches the other accounts from the collapsed sidebar, and names their lists', async () => {
  const accounts = [sampleEmail, colleagueEmail];
  const backend = await connectTestBackend({ accounts });
  const from = { email: 'pilot@harbour.example' };
  await backend.control.receiveMail({ email: colleagueEmail, from, subject: 'For the colleague' });
  await renderMainWindow({ backend, accounts });
  await expect.element(list('Inbox')).toBeVisible();
  await button('Collapse the sidebar').click();
  await button(colleagueEmail).click();
  await page.getByRole('tooltip').getByText('Inbox').first().click();
  await waitFor(subjects).toContain('For the colleague');
  const otherList = list(`Inbox, ${colleagueEmail}`);
  await expect.element(otherList.getByText(colleagueEmail, { exact: true })).toBeVisible();
  await expect.element(button(colleagueEmail)).toHaveAttribute('aria-current', 'true');
  await expect.element(button('Inbox')).toHaveAttribute('aria-current', 'false');
});
