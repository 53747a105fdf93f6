import { colleagueEmail, connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { findAccessibilityFaults, renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { defaultMailTabState, mailTabConfig } from '../mail/index.ts';
import { searchTab } from './index.ts';

await Promise.all([searchTab.preload(), import('./box/suggestions/SuggestionDropdown.tsx')]);

const poll = <Value,>(read: () => Value) => expect.poll(read);
const box = () => page.getByRole('searchbox');
const dropdown = () => page.elementLocator(box().element().closest('search') ?? document.body);
const filters = () => page.getByRole('region', { name: 'Search filters' });
const results = () => page.getByRole('region', { name: 'Results' });
const textsOf = (root: Element | null, selector: string) =>
  [...(root?.querySelectorAll(selector) ?? [])].map(({ textContent }) => textContent);
const subjects = () => textsOf(results().query(), '.subject > .text');
const suggestions = () => textsOf(dropdown().query(), '[data-suggestion]').join('\n');

const ida = { name: 'Ida Lund', email: 'ida@pilots.example' };
const per = { name: 'Per Holm', email: 'per@tugs.example' };

async function start(extraSubjects: string[] = [], accounts = [sampleEmail]) {
  const backend = await connectTestBackend({ accounts });
  const mails = [
    { from: ida, subject: 'Zebra crossing', fileNames: ['zebra-plan.png'] },
    { from: ida, subject: 'Paint order', body: '<p>Six cans for the zebra</p>', folderId: '104' },
    { from: per, subject: 'Zebra mussels' },
    ...extraSubjects.map((subject) => ({ from: per, subject })),
  ];
  for (const [index, mail] of mails.entries()) {
    const date = Date.now() - index * 60_000;
    await backend.control.receiveMail({ email: sampleEmail, body: '<p>Hello</p>', date, ...mail });
  }
  return renderMainWindow({ backend });
}

async function search(keyword: string) {
  await box().fill(keyword);
  await userEvent.keyboard('{Enter}');
}

it('suggests for the current keyword only, and follows the arrow keys', async () => {
  const { backend, tabController } = await start(['Yak wool']);
  await box().fill('zebra');
  await poll(suggestions).toMatch(/Zebra crossing.*Zebra mussels.*zebra-plan\.png/s);
  expect(textsOf(dropdown().element(), 'mark.highlight')).toContain('Zebra');
  expect(await findAccessibilityFaults('search')).toEqual([]);

  await backend.control.hold({ request: 'MailQueryMailList' });
  await box().fill('mussels');
  await poll(suggestions).toContain('“mussels”');
  expect(suggestions()).not.toContain('Zebra');
  const seen: string[] = [];
  await box().fill('yak');
  await backend.control.release({ request: 'MailQueryMailList' });
  await poll(() => seen[seen.push(suggestions()) - 1]).toContain('Yak wool');
  expect(seen.join()).not.toContain('Zebra');

  await userEvent.keyboard('{ArrowUp}');
  const chosen = dropdown().getByRole('option', { name: /Yak wool/ });
  await expect.element(chosen).toHaveAttribute('aria-selected', 'true');
  await userEvent.keyboard('{Enter}');
  await poll(() => tabController.focusedTabKey).toMatch(/^mail-detail/);
  await expect.element(box()).toHaveValue('');
});

it('moves no suggestion from under the pointer when others arrive late', async () => {
  const { backend } = await start(['Ida is late']);
  await backend.control.delay({ request: 'NavigateSearchSuggestion', milliseconds: 800 });
  const tops = new Map<string, Set<number>>();
  const observer = new MutationObserver(() => {
    for (const entry of dropdown().element().querySelectorAll('[data-suggestion]')) {
      const seen = tops.get(entry.id) ?? new Set();
      tops.set(entry.id, seen.add(entry.getBoundingClientRect().top));
    }
  });
  observer.observe(dropdown().element(), { childList: true, subtree: true });
  await box().fill('ida');
  await poll(suggestions).toMatch(/Ida Lund.*Ida is late/s);
  observer.disconnect();
  expect([...tops.values()].filter(({ size }) => size > 1)).toEqual([]);
});

it('gives the focus back to the mail list after Escape', async () => {
  await start();
  const list = page.getByRole('grid', { name: 'Mail list' });
  await list.getByText('Zebra mussels').click();
  await expect.element(list).toHaveFocus();
  await box().click();
  await box().fill('zebra');
  // The first press closes the suggestions.
  await userEvent.keyboard('{Escape}{Escape}');
  await expect.element(list).toHaveFocus();
});

it('takes another word right after a search without hits', async () => {
  await start();
  await search('zebrra');
  await expect.element(results().getByText('Nothing found')).toBeVisible();
  await expect.element(filters().getByRole('textbox', { name: 'Keyword' })).toBeVisible();
  await userEvent.keyboard('mussels{Enter}');
  await poll(subjects).toEqual(['Zebra mussels']);
});

it('finds attachments, people, events and files under their tabs', async () => {
  const { tabController } = await start();
  const cases = [
    ['People', 'jonas', 'Jonas Adeyemi'],
    ['Events', 'crane', 'rane'],
    ['Drive', 'a', '.'],
    ['Attachments', 'zebra', 'zebra-plan.png'],
  ] as const;
  for (const [tab, keyword, expected] of cases) {
    await box().fill(keyword);
    await dropdown().getByRole('button', { name: tab, exact: true }).click();
    await expect.element(box()).toHaveFocus();
    await poll(suggestions).toContain(expected);
  }
  await dropdown().getByText('zebra-plan.png').click();
  await expect.element(page.getByRole('dialog').getByText('zebra-plan.png')).toBeVisible();
  expect(tabController.focusedTabKey).toMatch(/^mail:/);
});

it('ignores the Enter that ends a composition, and remembers real searches', async () => {
  const { tabController } = await start();
  await box().fill('zebra');
  const event = new KeyboardEvent('keydown', { key: 'Enter', keyCode: 229, bubbles: true });
  box().element().dispatchEvent(event);
  expect(tabController.focusedTabKey).toMatch(/^mail:/);
  await userEvent.keyboard('{Enter}');
  await search('  ');
  await userEvent.keyboard('{Control>}{Shift>}f{/Shift}{/Control}');
  await poll(suggestions).toBe('zebra');
});

it('requests the results once, while the tab renders', async () => {
  const { backend } = await start();
  // Only the suggestions search in chosen fields.
  const isForResults = (call: string) =>
    call.includes('"MailQueryMailList"') &&
    call.includes('zebra') &&
    !call.includes('keywordFields');
  const countSearches = () =>
    backend
      .callsOf('requestClient.request')
      .map((args) => JSON.stringify(args))
      .filter(isForResults).length;
  await box().fill('zebra');
  await poll(suggestions).toContain('Zebra crossing');
  // A list that has loaded follows the mails that were just received with requests of its own.
  await backend.control.hold({ request: 'MailQueryMailList' });
  await userEvent.keyboard('{Enter}');
  await expect.element(filters().getByRole('textbox', { name: 'Keyword' })).toBeVisible();
  await expect.element(results().getByRole('status')).toBeInTheDocument();
  expect(countSearches()).toBe(1);
  await backend.control.release({ request: 'MailQueryMailList' });
  await poll(subjects).toHaveLength(3);
});

it('narrows step by step, marks the hits, and goes back one step at a time', async () => {
  const { history } = await start();
  const all = ['Zebra crossing', 'Paint order', 'Zebra mussels'];
  await search('zebra');
  await poll(subjects).toEqual(all);
  expect(textsOf(results().element(), 'mark')).toEqual(['Zebra', 'zebra', 'Zebra']);
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByRole('heading', { name: 'Zebra crossing' })).toBeVisible();

  await filters().getByRole('button', { name: 'Ida Lund 2' }).click();
  await poll(subjects).toEqual(all.slice(0, 2));
  // In the form and among the filters.
  await poll(() => filters().getByText('Ida Lund', { exact: true }).elements()).toHaveLength(2);
  await filters().getByRole('button', { name: 'Inbox 1' }).click();
  await poll(subjects).toEqual(['Zebra crossing']);
  await results().getByText('Zebra crossing').click();
  await expect.element(page.getByRole('heading', { name: 'Zebra crossing' })).toBeVisible();
  expect(await findAccessibilityFaults('[aria-label="Search filters"]')).toEqual([]);

  history.go(-1);
  await poll(subjects).toEqual(all.slice(0, 2));
  history.go(-1);
  await poll(subjects).toEqual(all);

  await filters().getByText('Body').click();
  await poll(subjects).toEqual(['Zebra crossing', 'Zebra mussels']);
  await filters().getByText('Subject').click();
  await poll(subjects).toEqual(['Zebra crossing']);
  await filters().getByText('Attachment', { exact: true }).click();
  await expect.element(page.getByText(/Choose at least one place/)).toBeVisible();
  await expect.element(filters().getByRole('checkbox', { name: 'Attachment' })).toBeChecked();

  // The next search of the search box covers all fields again, and a filter keeps to them.
  await search('zebra');
  await poll(subjects).toEqual(all);
  await filters().getByRole('combobox', { name: 'Attachments' }).click();
  await page.getByRole('option', { name: 'No attachments' }).click();
  await poll(subjects).toEqual(['Paint order', 'Zebra mussels']);
});

it('treats any keyword as plain text', async () => {
  const keywords = ['" OR subject:"', 'C:\\100%_(', '<img src=x>', '.*', '🚢 港口'];
  await start(keywords.map((keyword) => `A ${keyword} Z`));
  for (const keyword of keywords) {
    await search(keyword);
    await poll(subjects).toEqual([`A ${keyword} Z`]);
    expect(textsOf(results().element(), 'mark')).toEqual([keyword]);
    await expect.element(page.getByRole('tab', { name: `Search: ${keyword}` })).toBeVisible();
  }
});

it('searches from the dialog by a fragment of the sender', async () => {
  await start();
  await box().fill('zebra');
  await page.getByRole('button', { name: 'Advanced search' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('combobox', { name: 'From' }).click();
  await userEvent.keyboard('tugs');
  await page.getByRole('option', { name: /tugs/ }).first().click();
  await dialog.getByRole('button', { name: 'Search', exact: true }).click();
  await poll(subjects).toEqual(['Zebra mussels']);
  await poll(() => results().element().contains(document.activeElement)).toBe(true);
});

it('shows a failed search with a retry', async () => {
  const { backend } = await start();
  await search('mussels');
  await poll(subjects).toHaveLength(1);
  // More than one, as the inbox behind the search may ask for its mail, too.
  const failure = { status: 400 };
  await backend.control.failNext({ request: 'MailQueryMailList', failure, times: 9 });
  await filters().getByRole('textbox', { name: 'Keyword' }).fill('paint order');
  await userEvent.keyboard('{Enter}');
  const retry = results().getByRole('button', { name: 'Retry' });
  await expect.element(retry).toBeVisible();
  await backend.control.reset({});
  await poll(() => {
    // A push of the service can have loaded the list again by now.
    const button = retry.query();
    if (button instanceof HTMLElement) button.click();
    return subjects();
  }).toEqual(['Paint order']);
});

it('lists all attachments from the sidebar, and forwards one', async () => {
  const { tabController } = await start();
  await page.getByRole('treeitem', { name: 'Attachments' }).click();
  const files = page.getByRole('region', { name: 'Attachments' });
  await files.getByText('zebra-plan.png').click();
  await expect.element(page.getByRole('heading', { name: 'Zebra crossing' })).toBeVisible();
  await filters().getByRole('textbox', { name: 'Keyword' }).fill('zebra');
  await userEvent.keyboard('{Enter}');
  await poll(() => textsOf(files.query(), 'strong')).toEqual(['zebra-plan.png']);
  await files.getByText('zebra-plan.png').hover();
  await files.getByRole('button', { name: 'Forward' }).click();
  await poll(() => tabController.focusedTabKey).toMatch(/^compose/);
});

it('shares found attachments by the rules of the reading pane', async () => {
  const { backend } = await start();
  const confidentiality = { confidentialMode: true, operationForbidden: true };
  const receive = (mail: object) =>
    backend.control.receiveMail({ email: sampleEmail, from: ida, subject: 'Files', ...mail });
  await receive({ fileNames: ['secret-plan.png'], confidentiality });
  await receive({ fileNames: ['spam-plan.png'], folderId: '3' });
  await page.getByRole('treeitem', { name: 'Attachments' }).click();
  const files = page.getByRole('region', { name: 'Attachments' });

  await files.getByText('secret-plan.png').hover();
  await files.getByRole('button', { name: 'Preview' }).first().click();
  const preview = page.getByRole('dialog', { name: 'File preview' });
  await expect.element(preview).toBeVisible();
  for (const name of ['Download', 'Forward']) {
    expect(preview.getByRole('button', { name }).query()).toBeNull();
  }
  await userEvent.keyboard('{Escape}');
  const rowOf = (name: string) =>
    page.elementLocator(
      files.getByText(name).element().closest('button')?.parentElement ?? document.body,
    );
  expect(textsOf(rowOf('secret-plan.png').element(), 'button[title="Forward"]')).toEqual([]);

  await filters().getByRole('textbox', { name: 'Keyword' }).fill('spam');
  await userEvent.keyboard('{Enter}');
  await poll(() => textsOf(files.query(), 'strong')).toEqual(['spam-plan.png']);
  await files.getByText('spam-plan.png').hover();
  await files.getByRole('button', { name: 'Download' }).click();
  await expect.element(page.getByText(/spam/i).last()).toBeVisible();
  expect(backend.callsOf('downloadFile.downloadAttachment')).toEqual([]);
});

it('searches and writes from the account on the screen', async () => {
  const { backend, tabController } = await start([], [sampleEmail, colleagueEmail]);
  await backend.control.receiveMail({ email: colleagueEmail, from: per, subject: 'Zebra finch' });
  mailTabConfig.showTab({ state: { ...defaultMailTabState, accountId: colleagueEmail } });
  await expect.element(page.getByText('Zebra finch').first()).toBeVisible();
  await page.getByText('Zebra finch').first().click();
  await userEvent.keyboard('{Control>}n{/Control}');
  const findCompose = () => tabController.tabInfos.find(({ key }) => key.startsWith('compose'));
  await poll(() => findCompose()?.props).toMatchObject({ accountId: colleagueEmail });

  await box().fill('zebra');
  await poll(suggestions).toContain('Zebra finch');
  expect(suggestions()).not.toContain('Zebra crossing');
  // The drive tab could show the other account's files only.
  await expect.element(page.getByRole('button', { name: 'Drive' })).not.toBeInTheDocument();
  await userEvent.keyboard('{Enter}');
  await poll(subjects).toEqual(['Zebra finch']);

  await box().fill('finch');
  await page.getByRole('button', { name: 'Advanced search' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('button', { name: 'Search', exact: true }).click();
  await expect.element(page.getByRole('tab', { name: 'Search: finch' })).toBeVisible();
  await poll(subjects).toEqual(['Zebra finch']);
});

it('searches the chosen account, without the folder of the other one', async () => {
  const { backend, history } = await start([], [sampleEmail, colleagueEmail]);
  await backend.control.receiveMail({ email: colleagueEmail, from: per, subject: 'Zebra finch' });
  await search('zebra');
  const folders = filters().getByRole('group', { name: 'By folder' });
  await folders.getByRole('button', { name: / 1$/ }).click();
  await poll(subjects).toEqual(['Paint order']);

  await filters().getByRole('combobox', { name: 'Account' }).click();
  await page.getByTitle(colleagueEmail).last().click();
  await poll(subjects).toEqual(['Zebra finch']);
  await results().getByText('Zebra finch').click();
  await expect.element(page.getByRole('heading', { name: 'Zebra finch' })).toBeVisible();
  history.go(-1);
  await poll(subjects).toEqual(['Paint order']);
});

it('selects all hits of all pages and nothing else, and drags only ticked rows', async () => {
  const { backend, sdk } = await start(Array.from({ length: 12 }, (_, index) => `Zebra ${index}`));
  await sdk.settingsSDK.settingsV2.update({ mailListPageSizeV2: 10 });
  const countIn = async (folderId: string) => {
    const query = { query: JSON.stringify({ folderId }), offset: 0, length: 1 };
    return (await backend.requestAs(sampleEmail, 'MailQueryMailList', query)).total ?? 0;
  };
  const inboxCount = await countIn('2');
  const row = (subject: string) => results().getByText(subject, { exact: true });
  function canDrag(subject: string) {
    const init = { dataTransfer: new DataTransfer(), bubbles: true, cancelable: true };
    const element = row(subject).element();
    const isDragged = element.dispatchEvent(new DragEvent('dragstart', init));
    element.dispatchEvent(new DragEvent('dragend', init));
    return isDragged;
  }

  await search('zebra');
  await poll(subjects).toContain('Zebra mussels');
  expect(canDrag('Paint order')).toBe(true);
  await row('Zebra crossing').click({ modifiers: ['Control'] });
  expect([canDrag('Zebra crossing'), canDrag('Paint order')]).toEqual([true, false]);

  await userEvent.keyboard('{Control>}a{/Control}');
  await row('Zebra mussels').click();
  await expect.element(page.getByText('14 selected')).toBeVisible();
  await userEvent.keyboard('{Delete}');
  await poll(() => countIn('2')).toBe(inboxCount - 13);
  await expect.element(filters().getByRole('button', { name: 'Deleted 14' })).toBeVisible();
  await filters().getByRole('button', { name: 'Inbox 1', exact: true }).click();
  await poll(subjects).toEqual(['Zebra mussels']);
});

it('searches the mail from and to a suggested correspondent', async () => {
  const { tabController } = await start();
  const state = () =>
    tabController.tabInfos.find(({ moduleType }) => moduleType === 'search')?.state;
  await box().fill('jonas');
  await dropdown()
    .getByRole('button', { name: /from Jonas/ })
    .click();
  await poll(state).toMatchObject({ fromList: colleagueEmail, usedFilterKeys: 'fromList' });
  await box().fill('jonas');
  await dropdown()
    .getByRole('button', { name: /to Jonas/ })
    .click();
  await poll(state).toMatchObject({ toList: colleagueEmail, usedFilterKeys: 'folderId,toList' });
  await poll(() => subjects().length).toBeGreaterThan(0);
});
