// biome-ignore-all lint/suspicious/noTemplateCurlyInString: that is how a merge writes variables.
import { type TestBackend, unwrap } from 'corvane-testing/browser';
import { findAccessibilityFaults } from 'corvane-testing/feature';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  bodyEditor,
  button,
  composePage,
  dialog,
  editorUnderTest,
  findMails,
  folders,
  jonas,
  mei,
  poll,
  renderWindow,
  sendButton,
  subjectInput,
  whenBodyFocused,
} from '#web/modules/compose/testing/composeWindow.ts';
import { mailMergeTab } from './index.ts';
import { buildXlsx, loadXlsx } from './sheet/xlsx.ts';

await mailMergeTab.preload();
const xlsx = unwrap(await loadXlsx());

const header = ['Email address', 'Name', 'Personal files'];
const sheetOf = (...rows: string[][]) => buildXlsx(xlsx, [header, ...rows]);
const textFile = (name: string, content = name) => new File([content], name);
const field = (name: string) =>
  composePage().getByRole('group', { name: 'Fields' }).getByRole('button', { name, exact: true });
const received = (backend: TestBackend, { email }: { email: string }, about: string) =>
  findMails(backend, { email, about });

function drop(...files: File[]) {
  const dataTransfer = new DataTransfer();
  for (const file of files) dataTransfer.items.add(file);
  const area = dialog().getByRole('status').element();
  area.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }));
}

async function start() {
  const window = await renderWindow();
  await button('Mail merge').click();
  await whenBodyFocused();
  const mergeTabs = () =>
    window.tabController.tabInfos.filter(({ moduleType }) => moduleType === 'mail-merge');
  return { ...window, mergeTabs, whenClosed: () => poll(mergeTabs).toEqual([]) };
}

async function openSheetDialog({ turnFilesOn = false } = {}) {
  await composePage().getByRole('group', { name: 'To' }).getByRole('button').click();
  await expect.element(button('Choose a file')).toBeVisible();
  if (turnFilesOn)
    await dialog()
      .getByText(/their own files/)
      .click();
}

async function acceptSheet() {
  await button('Use this sheet').click();
  await button('Write the mail').click();
  await whenBodyFocused();
}

async function addSheet(sheet: File, options?: { turnFilesOn: boolean }) {
  await openSheetDialog(options);
  drop(sheet);
  await acceptSheet();
}

const confirmSend = () => dialog().getByRole('button', { name: 'Send', exact: true }).click();

async function finishMatching({ isIncomplete = false } = {}) {
  await button('Next').click();
  if (isIncomplete) await button('Continue').click();
  await button('Attach these files').click();
}

it('sends each row its own mail once, and asks about the missing file', async () => {
  const { backend, whenClosed } = await start();
  const markup = '<img src=x><b>Mei</b>';
  const sheet = sheetOf([jonas.email, 'Jonas', 'j.txt'], [mei.email, markup, 'm.txt; gone.txt']);
  // It names files, which says enough.
  await addSheet(sheet);
  await subjectInput().fill('For ');
  await field('Name').click();
  await expect.element(subjectInput()).toHaveFocus();
  await field('Email address').click();
  await expect.element(subjectInput()).toHaveFocus();
  await userEvent.keyboard('{Backspace}!');
  await expect.element(subjectInput()).toHaveValue('For ${Name}!');
  await bodyEditor().click({ position: { x: 40, y: 20 } });
  await userEvent.keyboard('Dear ');
  await field('Name').click();

  await sendButton().click();
  await button('Add the files').click();
  await expect.element(button('Choose files')).toBeVisible();
  drop(textFile('j.txt'), textFile('m.txt'), textFile('.DS_Store'), textFile('empty.txt', ''));
  const failures = dialog().filter({ hasText: "couldn't be uploaded" });
  await expect.element(failures.getByText('empty.txt')).toBeVisible();
  await failures.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(dialog().getByText('gone.txt')).toBeVisible();
  await finishMatching({ isIncomplete: true });
  expect(await findAccessibilityFaults('[aria-label="New mail"]')).toEqual([]);

  await button('Preview').click();
  await dialog().getByRole('button', { name: mei.email, exact: false }).click();
  await expect.element(dialog().getByRole('heading', { name: `For ${markup}!` })).toBeVisible();
  await dialog().getByRole('button', { name: 'm.txt' }).click();
  await expect.element(button('Print')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Print')).not.toBeInTheDocument();
  await dialog().getByRole('button', { name: 'Close' }).click();

  await backend.control.delay({ request: 'MailSendMail', milliseconds: 300 });
  const send = sendButton().element() as HTMLElement;
  send.click();
  send.click();
  await button('Send anyway').click();
  send.click();
  await whenClosed();
  expect(await received(backend, jonas, 'For Jonas!')).toMatchObject([
    { body: expect.stringMatching(/Dear.+Jonas/), attachList: [{ fileName: 'j.txt' }] },
  ]);
  expect(await received(backend, mei, `For ${markup}!`)).toMatchObject([
    { body: expect.stringContaining('&lt;img src=x&gt;'), attachList: [{ fileName: 'm.txt' }] },
  ]);
});

it('inserts fields into the classic editor, too, where the user has worked last', async () => {
  editorUnderTest.isClassic = true;
  localStorage.setItem('desktop-editor-v2-enabled', 'false');
  onTestFinished(() => {
    editorUnderTest.isClassic = false;
    localStorage.removeItem('desktop-editor-v2-enabled');
  });
  await start();
  await addSheet(sheetOf([mei.email, 'Mei', '']));
  await subjectInput().fill('News');
  await bodyEditor().click({ position: { x: 40, y: 20 } });
  await userEvent.keyboard('Dear ');
  await field('Name').click();
  await poll(() => bodyEditor().element().querySelector('[contenteditable=false]')).toBeTruthy();
  await userEvent.keyboard(', good news');
  await poll(() => bodyEditor().element().textContent).toMatch(/^Dear\s\$\{Name\}, good news/);
  await expect.element(subjectInput()).toHaveValue('News');
});

it('offers a sample sheet that the service understands', async () => {
  await start();
  const createUrl = vi.spyOn(URL, 'createObjectURL');
  onTestFinished(() => createUrl.mockRestore());
  await openSheetDialog({ turnFilesOn: true });
  await button('Download a sample').click();
  const findSample = () => createUrl.mock.calls.flat().find((blob) => blob instanceof File);
  await poll(() => findSample()?.name).toBe('Mail merge sample.xlsx');
  drop(findSample() ?? textFile('none'));
  await expect
    .element(dialog().getByRole('alert'))
    .toHaveTextContent('The sheet has no recipients.');
});

it('keeps the focus in the dialog when the next step replaces the focused button', async () => {
  await start();
  await openSheetDialog();
  (button('Choose a file').element() as HTMLElement).focus();
  drop(sheetOf([mei.email, 'Mei', 'a.txt']));
  await expect.element(button('Use this sheet')).toBeVisible();
  await poll(() => dialog().element().contains(document.activeElement)).toBe(true);
});

it('takes no click for the next step that was meant for the one before', async () => {
  const { backend } = await start();
  await openSheetDialog();
  await backend.control.hold({ request: 'MailMergeUploadFile' });
  drop(sheetOf([mei.email, 'Mei', '']));
  const next = button('Next').element();
  const underPointer = new Promise<Element | null>((resolve) => {
    const observer = new MutationObserver(() => {
      if (next.matches(':disabled')) return;
      observer.disconnect();
      const { x, y, width, height } = next.getBoundingClientRect();
      resolve(document.elementFromPoint(x + width / 2, y + height / 2));
    });
    observer.observe(next, { attributes: true });
  });
  await backend.control.release({ request: 'MailMergeUploadFile' });
  expect(next.contains(await underPointer)).toBe(false);
  await acceptSheet();
});

it('opens no preview over the tab that the user has gone to', async () => {
  const { backend } = await start();
  await addSheet(sheetOf([mei.email, 'Mei', '']));
  await subjectInput().fill('News');
  await backend.control.hold({ request: 'MailSaveMail' });
  await button('Preview').click();
  const isBusy = () => document.querySelector('.ant-btn-loading') !== null;
  await poll(isBusy).toBe(true);
  await page.getByRole('tab').first().click();
  await backend.control.release({ request: 'MailSaveMail' });
  await poll(isBusy).toBe(false);
  // A dialog would cover the tabs.
  await page.getByRole('tab', { name: /News/ }).click();
  await button('Preview').click();
  await expect.element(dialog().getByRole('heading', { name: 'News' })).toBeVisible();
  expect((await backend.control.countRequests({})).MailMergePreview).toBe(1);
});

it('asks once before it sends, names the rows with empty fields, and can be taken back', async () => {
  const { backend, sdk, tabController, whenClosed } = await start();
  unwrap(await sdk.settingsSDK.settingsV2.update({ sendDelaySeconds: 30 }));
  await addSheet(sheetOf([jonas.email, 'Jonas'], [mei.email, '']));
  await subjectInput().fill('Dear ');
  await field('Name').click();
  await sendButton().click();
  const question = page.getByRole('dialog', { name: 'Send 2 mails?' });
  await expect.element(question.getByText(`${mei.email}: Name`)).toBeVisible();
  expect(question.element().textContent).not.toContain(jonas.email);
  await question.getByRole('button', { name: 'Cancel' }).click();
  expect((await backend.control.countRequests({})).MailSendMail).toBeUndefined();

  await sendButton().click();
  await confirmSend();
  await whenClosed();
  await button('Undo').click();
  await poll(() => tabController.tabInfos.map(({ moduleType }) => moduleType)).toContain(
    'mail-merge',
  );
  expect(await received(backend, jonas, 'Dear Jonas')).toEqual([]);
});

it('never sends to the people of an older sheet', async () => {
  const { backend, whenClosed } = await start();
  const { control } = backend;
  const requestCount = async (key: string) => (await control.countRequests({}))[key];
  const older = sheetOf([mei.email, 'Mei', 'a.txt']);
  const newer = sheetOf([jonas.email, 'Jonas', 'a.txt']);
  await subjectInput().fill('Payslip');
  await addSheet(older, { turnFilesOn: true });
  await composePage()
    .getByRole('button', { name: /Add personal files/ })
    .click();
  await expect.element(button('Choose files')).toBeVisible();
  drop(textFile('a.txt'));
  await finishMatching();

  // Both the older sheet's matching and another upload of it outlast those of the newer sheet.
  const slowMs = 4000;
  await control.reset({});
  await control.delay({ request: 'MailMergeMatchAttachments', milliseconds: slowMs });
  await addSheet(older);
  await control.delay({ request: 'MailMergeUploadFile', milliseconds: slowMs });
  await openSheetDialog();
  drop(older);
  await poll(() => requestCount('MailMergeUploadFile')).toBe(2);
  await control.reset({});
  drop(newer);
  await expect.element(dialog().getByText(jonas.email)).toBeVisible();
  await acceptSheet();
  await expect.element(composePage().getByText('All recipients have their files')).toBeVisible();

  await control.delay({ request: 'MailMergeCheckSend', milliseconds: slowMs });
  await sendButton().click();
  await confirmSend();
  await whenClosed();
  expect(await received(backend, mei, 'Payslip')).toEqual([]);
  expect(await received(backend, jonas, 'Payslip')).toMatchObject([
    { attachList: [{ fileName: 'a.txt' }] },
  ]);
});

it('explains what is wrong with a sheet, and sends nothing', async () => {
  const { backend } = await start();
  await subjectInput().fill('Hello');
  await sendButton().click();
  await expect.element(button('Choose a file')).toBeVisible();
  const cases = [
    [textFile('notes.xlsx'), 'not a readable'],
    [buildXlsx(xlsx, [['Name'], ['Mei']]), '“Email address” is missing'],
    [sheetOf([jonas.email], ['mei at home']), 'addresses are not valid'],
  ] as const;
  for (const [file, message] of cases) {
    drop(file);
    await expect
      .element(dialog().getByRole('alert').getByText(message, { exact: false }))
      .toBeVisible();
    await expect.element(button('Next')).toBeDisabled();
  }
  await expect.element(dialog().getByText('mei at home')).toBeVisible();
  expect(await findAccessibilityFaults('[role="dialog"]')).toEqual([]);

  drop(sheetOf([jonas.email], ['nobody@northmere.example']));
  await acceptSheet();
  const request = 'MailMergeCheckSend';
  await backend.control.hold({ request });
  await sendButton().click();
  await page.getByRole('tab', { name: 'Mail', exact: true }).click();
  await backend.control.release({ request });
  // The rows wait with their mail.
  await button('Show').click();
  await expect.element(dialog().getByText('nobody@northmere.example')).toBeVisible();
  expect((await backend.control.countRequests({})).MailSendMail).toBeUndefined();
});

it('warns once that a draft has no sheet, and reopens it as a mail merge, with what is typed meanwhile', async () => {
  const { backend, tabController, mergeTabs, whenClosed } = await start();
  await addSheet(sheetOf([jonas.email, 'Jonas']));
  await subjectInput().fill('Merge draft');
  await button('Save draft').click();
  await dialog().getByRole('button', { name: 'Cancel' }).click();
  await button('Save draft').click();
  await poll(() =>
    findMails(backend, { folderId: folders.drafts, about: 'Merge draft' }),
  ).toHaveLength(1);
  await poll(() => mergeTabs()[0]?.state).toEqual({ draftMailId: expect.any(String) });
  tabController.remove(mergeTabs()[0]?.key ?? '');
  await whenClosed();

  await page.getByRole('treeitem', { name: 'Drafts' }).last().click();
  const request = 'MailLoadMail';
  await backend.control.hold({ request });
  await page.getByRole('grid', { name: 'Mail list' }).getByText('Merge draft').click();
  await userEvent.keyboard('Dear all');
  await backend.control.release({ request });
  await expect.element(button('Add recipients from a sheet')).toBeVisible();
  await expect.element(bodyEditor()).toMatchTextContent(/^Dear all(?!.*Dear all)/);
  await poll(() => tabController.tabInfos.map(({ moduleType }) => moduleType)).not.toContain(
    'compose',
  );
});

it('takes a template without its recipients, and previews and sends its picture', async () => {
  const { backend, sdk, whenClosed } = await start();
  unwrap(await sdk.settingsSDK.settingsV2.update({ sendDelaySeconds: 1 }));
  const about = 'Operations, weekly report';
  const receivedBefore = await received(backend, jonas, about);
  await button('Templates').click();
  await page.getByRole('menuitem', { name: 'View all templates' }).click();
  await button('Weekly report').click();
  await button('Use template').click();
  await expect.element(subjectInput()).toHaveValue(about);
  await addSheet(sheetOf([mei.email, 'Mei']));

  await button('Preview').click();
  const picture = () => dialog().query()?.querySelector('iframe')?.contentDocument?.images[0];
  // Only the desktop host serves this scheme, so here the picture can't load.
  await poll(() => picture()?.src).toMatch(/-attachment:.*name=moves\.png/);
  const [draft] = await findMails(backend, { folderId: folders.drafts, about });
  expect(new URL(picture()?.src ?? '').searchParams.get('mailId')).toBe(draft?.mailId);
  await dialog().getByRole('button', { name: 'Close' }).click();

  await sendButton().click();
  await confirmSend();
  await whenClosed();
  await poll(() => received(backend, mei, about)).toHaveLength(1);
  expect(await received(backend, mei, about)).toMatchObject([
    { to: [{ email: mei.email }], body: expect.stringMatching(/n=moves\.png.*e=mei/) },
  ]);
  expect(await received(backend, jonas, about)).toEqual(receivedBefore);
});
