import { connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { mouse, pointIn } from 'corvane-testing/device';
import { findAccessibilityFaults, renderFeature, renderMainWindow } from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { composeTabConfig, getPageMemory } from '#web/modules/compose/index.ts';
import { bodyEditor, jonas } from '#web/modules/compose/testing/composeWindow.ts';
import { WebMainView } from '../layout/WebMainView.tsx';
import {
  ComposeTabDragIndicator,
  type TabDragIndicatorProps,
} from './dragOut/TabDragIndicators.tsx';
import { createUrlModifier } from './initTabControllerV2.ts';
import { TabsView } from './TabsView.tsx';

const tab = (name: string) => page.getByRole('tab', { name, exact: true });
const getTabNames = () =>
  page
    .getByRole('tab')
    .elements()
    .map(({ textContent }) => textContent);

it('works by keyboard alone, and axe-core finds nothing', async () => {
  const { history } = await renderMainWindow();
  await expect.poll(getTabNames).toEqual(['Mail', 'Calendar', 'People']);
  expect(await findAccessibilityFaults()).toEqual([]);

  tab('Mail').element().focus();
  await userEvent.keyboard('{Delete}{ArrowLeft}');
  await expect.element(tab('People')).toHaveFocus();
  await userEvent.keyboard('{Control>}n{/Control}{Delete}');
  await expect.element(tab('Mail')).toHaveFocus();
  expect(getTabNames()).toEqual(['Mail', 'Calendar']);

  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}');
  await expect.element(page.getByRole('menuitem', { name: 'Mail' })).toHaveFocus();
  expect(await findAccessibilityFaults()).toEqual([]);
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(page.getByRole('menuitem', { name: /^Drive/ })).toHaveFocus();
  await userEvent.keyboard('p');
  await expect.poll(getTabNames).toEqual(['Mail', 'Calendar', 'Drive']);
  expect(history.location.pathname).toBe('/mail/inbox/all');

  await userEvent.keyboard('{Escape}{Control>}n{/Control}');
  await expect.element(tab('New mail')).toHaveAttribute('aria-selected', 'true');
});

it('returns the focus to beside a clicked button, or to one reached by keys, when the tab in front closes', async () => {
  await renderMainWindow({ url: '/calendar' });
  const newEvent = page.getByRole('button', { name: 'New event' });
  const title = page.getByRole('textbox', { name: 'Title' });
  const cancel = page.getByRole('button', { name: 'Cancel' });
  await newEvent.click();
  await expect.element(title).toHaveFocus();
  await userEvent.keyboard('Berth 12');
  await cancel.click();
  await page.getByRole('button', { name: 'Discard' }).click();
  // It would open the next event.
  await userEvent.keyboard(' ');
  await expect.element(title).not.toBeInTheDocument();
  await expect.poll(() => document.activeElement).not.toBe(document.body);
  await userEvent.keyboard('{Tab}');
  await expect.element(newEvent).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(title).toHaveFocus();
  await cancel.click();
  await expect.element(newEvent).toHaveFocus();
});

it('goes on where the user was after a click on a tab, also on the one in front', async () => {
  await renderMainWindow();
  await page.getByRole('cell').nth(1).click();
  const { activeElement: list } = document;
  await userEvent.keyboard('{Control>}n{/Control}');
  const subject = page.getByRole('textbox', { name: 'Subject' });
  await subject.click();
  await userEvent.keyboard('Berth');
  await tab('Mail').click();
  await expect.poll(() => document.activeElement).toBe(list);
  await tab('Berth').click();
  await userEvent.keyboard(' 1');
  await page.getByRole('tab', { name: 'Berth 1', exact: true }).click();
  await userEvent.keyboard('2{Delete}');
  await expect.element(subject).toHaveValue('Berth 12');

  await tab('Mail').click();
  await page.getByRole('button', { name: 'New mail', exact: true }).click();
  await expect.element(tab('New mail')).toHaveAttribute('aria-selected', 'true');
  await tab('Mail').click();
  // A space would press the button again.
  expect(document.activeElement?.matches('button, :focus-visible')).toBe(false);
});

it('goes on there also when the mouse has slipped off the tab before its release', async () => {
  await renderMainWindow();
  await page.getByRole('cell').nth(1).click();
  const { activeElement: list } = document;
  await tab('Calendar').click();
  const point = pointIn(tab('Mail').element());
  await mouse.drag(point, { ...point, y: point.y + 60 });
  await expect.poll(() => document.activeElement).toBe(list);
});

it('goes on in a mail whose page has loaded in the background', async () => {
  const { sdk } = await renderMainWindow();
  composeTabConfig.openTab({ props: { composer: sdk.mailSDK.createComposeNewMailRM() } });
  await expect.poll(() => document.querySelector('[contenteditable="true"]')).not.toBeNull();
  await tab('New mail').click();
  await userEvent.keyboard('ann');
  await expect.element(page.getByRole('combobox', { name: 'To' })).toHaveValue('ann');
});

it('goes on behind the text of a mail that was restored behind another tab', async () => {
  const { sdk } = await renderMainWindow();
  const body = { contentType: 'html', content: '<div>The wall</div><div>has moved</div>' } as const;
  const composer = sdk.mailSDK.createComposeNewMailRM({ to: [jonas], subject: 'Berth', body });
  getPageMemory(composer).caretOffset = Number.POSITIVE_INFINITY;
  await userEvent.keyboard('{Control>}n{/Control}');
  const subject = page.getByRole('textbox', { name: 'Subject' });
  await subject.click();
  // Its editor doesn't take the focus from there.
  composeTabConfig.openTab({ props: { composer } });
  await expect.poll(() => document.body.textContent).toContain('has moved');
  await expect.element(subject).toHaveFocus();
  await tab('Berth').click();
  await userEvent.keyboard('.{ArrowLeft}');
  await tab('Mail').click();
  await tab('Berth').click();
  await userEvent.keyboard('!');
  await expect.element(bodyEditor()).toMatchTextContent('has moved!.');
});

it('goes on above the signature of a plain-text mail that was restored', async () => {
  const { sdk } = await renderMainWindow();
  const body = {
    contentType: 'text',
    content: 'The wall\n\nhas moved\n\n\nBest,\nClara\n',
  } as const;
  const composer = sdk.mailSDK.createComposeNewMailRM({ to: [jonas], subject: 'Berth', body });
  getPageMemory(composer).caretOffset = Number.POSITIVE_INFINITY;
  composeTabConfig.openTab({ props: { composer } });
  await tab('Berth').click();
  const text = page.getByRole('textbox', { name: 'Message body' });
  await expect.element(text).toHaveFocus();
  await userEvent.keyboard('!');
  await expect.element(text).toHaveValue('The wall\n\nhas moved!\n\n\nBest,\nClara\n');
});

it('goes on in a contact that is being written, whose fields fade in with their tab', async () => {
  await renderMainWindow({ url: '/people' });
  await page.getByRole('button', { name: 'New contact' }).click();
  const firstName = page.getByLabelText('First name');
  await expect.element(firstName).toHaveFocus();
  await userEvent.keyboard('Ann');
  await tab('Mail').click();
  const point = pointIn(tab('People').element());
  await mouse.down(point);
  await expect.element(firstName).toBeVisible();
  await mouse.up(point);
  await userEvent.keyboard('a{Tab}{Shift>}{Tab}{/Shift}');
  await expect.element(firstName).toHaveValue('Anna');
  await expect.element(firstName).toHaveFocus();
});

it('goes on in such a contact at once, after a short click and when the tab in front closes', async () => {
  await renderMainWindow({ url: '/people' });
  await page.getByRole('button', { name: 'New contact' }).click();
  const firstName = page.getByLabelText('First name');
  await expect.element(firstName).toHaveFocus();
  await userEvent.keyboard('An');
  await tab('Calendar').click();
  await userEvent.click(tab('Calendar').element().nextElementSibling as Element);
  await userEvent.keyboard('n');
  await expect.element(firstName).toHaveValue('Ann');

  await tab('Mail').click();
  // On a busy machine, no frame comes between the press and the click.
  for (const type of ['mousedown', 'click'])
    tab('People')
      .element()
      .dispatchEvent(new MouseEvent(type, { bubbles: true, detail: 1 }));
  await userEvent.keyboard('a');
  await expect.element(firstName).toHaveValue('Anna');
});

it.each([
  { did: 'a click on "Forward"', name: 'Forward' },
  { did: 'a click on "New mail"', name: 'New mail' },
  { did: 'ticking another one', name: 'New mail', isTicked: true },
])('deletes the open mail by key after $did and a click on its tab', async (last) => {
  await renderMainWindow();
  const mails = page.getByRole('grid', { name: 'Mail list' }).getByRole('cell');
  const row = await mails.nth(1).findElement();
  const subject = row.querySelector('.subject')?.textContent ?? '';
  await mails.nth(1).click();
  await expect.element(page.getByRole('article').first()).toBeVisible();
  if (last.isTicked) await mails.nth(2).click({ modifiers: ['Control'] });
  await page.getByRole('button', { name: last.name, exact: true }).first().click();
  await expect.element(tab('Mail')).toHaveAttribute('aria-selected', 'false');
  await tab('Mail').click();
  await userEvent.keyboard('{Delete}');
  await expect.element(mails.getByText(subject, { exact: true })).not.toBeInTheDocument();
});

it('keeps the focus in a tab whose own has gone with a card', async () => {
  await renderMainWindow({ url: '/calendar' });
  await page.getByRole('button', { name: /^Lunch with Omar/ }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Edit event' }).click();
  await expect.element(page.getByRole('textbox', { name: 'Title' })).toHaveFocus();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(page.getByRole('tabpanel')).toHaveFocus();
});

it('takes the focus along to a mail that is opened by key, and from there starts a new one', async () => {
  await renderMainWindow();
  await page.getByRole('cell').first().click();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('tabpanel')).toHaveFocus();
  await userEvent.keyboard('{Control>}n{/Control}');
  await expect.element(tab('New mail')).toHaveAttribute('aria-selected', 'true');
});

it('takes the focus along to a module that is chosen from the menu', async () => {
  await renderMainWindow({ url: '/calendar' });
  page.getByRole('button', { name: 'Apps' }).element().focus();
  await userEvent.keyboard('{Enter}');
  await page.getByRole('menuitem', { name: 'Mail', exact: true }).click();
  const panel = page.getByRole('tabpanel', { name: 'Mail' });
  await expect.poll(() => panel.element().contains(document.activeElement)).toBe(true);
});

it('closes a background tab without focusing it, and keeps hidden views mounted', async () => {
  const { history } = await renderMainWindow({ url: '/drive' });
  await tab('Calendar').click();
  const view = page.getByRole('tabpanel').element();
  await tab('Drive').click();
  expect(view.isConnected && !view.checkVisibility({ visibilityProperty: true })).toBe(true);

  const { length } = history;
  await userEvent.click(tab('Calendar').element().nextElementSibling as Element);
  expect(getTabNames()).toEqual(['Mail', 'Drive', 'People']);
  expect(history.length).toBe(length);
});

it('shows the mail of a link that names its stable id', async () => {
  const backend = await connectTestBackend();
  const from = { name: 'Mei', email: 'mei.tanaka@northmere.example' };
  const mail = { email: sampleEmail, from, subject: 'Linked', body: 'Hello' };
  const id = await backend.control.receiveMail(mail);
  // The service builds a mail's id from its date, its stable id and how often it was moved.
  const stableId = Number.parseInt(id.split('-')[1] ?? '', 36);
  const { tabController } = await renderMainWindow({ backend, url: `/open/mail/${stableId}` });
  await expect
    .poll(() => tabController.tabInfos.find(({ moduleType }) => moduleType === 'mail-detail'))
    .toMatchObject({ props: { type: 'mail', id, accountId: sampleEmail } });
});

it('offers no pins while pinning is switched off', async () => {
  const backend = await connectTestBackend();
  const graySwitches = { gray_enable_pin_tab: 'TRUE' };
  await backend.control.setPolicy({ email: sampleEmail, graySwitches });
  const { sdk } = await renderMainWindow({ backend });
  await sdk.settingsSDK.grayConfig.get();
  await page.getByRole('button', { name: 'Apps' }).click();
  await expect.element(page.getByRole('menuitem', { name: 'Calendar', exact: true })).toBeVisible();
  expect(getTabNames()).toEqual(['Mail']);
});

it('opens a compose for an open link, and falls back to the portal of a group', async () => {
  const first = await renderMainWindow({
    url: '/open/compose?mailto=mailto:a@b.example%3Fsubject=Hi',
  });
  await expect.element(tab('Hi')).toHaveAttribute('aria-selected', 'true');
  first.close();

  const { tabController } = await renderMainWindow({
    backend: first.backend,
    url: '/group/a%25b@x.com/nope',
  });
  expect(getTabNames()).not.toContain('Hi');
  expect(tabController.tabInfos.at(-1)?.state).toEqual({
    groupEmail: 'a%b@x.com',
    navType: 'portal',
  });
});

it("keeps the page's own parameters after those of a tab", () => {
  const modify = createUrlModifier('https://x.example/?oss-mode=1&v=2&other=3', ['v', 'oss-mode']);
  expect(modify?.({ pathname: '', search: '?z=a@b&a=1', hash: '' }).search).toBe(
    '?z=a%40b&a=1&v=2&oss-mode=1',
  );
});

it.each(['v2-pallwick', 'v2-vertical-tabs'] as const)(
  'lays the web view out in the %s mode',
  async (moduleLayoutMode) => {
    const { tabController, rerender } = await renderFeature(null, {
      features: { moduleLayoutMode, disableDrive: true },
    });
    rerender(<WebMainView tabController={tabController} tabPinnedStatusApi={undefined} />);
    await page.getByRole('button', { name: 'Apps' }).click();
    expect(page.getByRole('menuitem', { name: 'Drive' }).query()).toBeNull();
    await page.getByRole('menuitem', { name: 'People' }).click();

    const [mail, people] = ['Mail', 'People'].map((name) =>
      tab(name).element().getBoundingClientRect(),
    );
    expect(mail?.left === people?.left).toBe(moduleLayoutMode === 'v2-vertical-tabs');
  },
);

it('drags a tab out only when it is dropped away from the bar', async () => {
  const { tabController, rerender } = await renderFeature(null);
  const indicated = new Set<boolean>();
  const onDragOut = vi.fn();
  const Indicator = (props: TabDragIndicatorProps) => {
    indicated.add(props.isOut);
    return <ComposeTabDragIndicator {...props} />;
  };
  const { tabInfos, focusedTabKey, focus, remove } = tabController;
  rerender(
    <TabsView
      tabInfos={tabInfos}
      focusedTabKey={focusedTabKey}
      focus={focus}
      remove={remove}
      getDraggable={() => ({ onDragOut, Indicator })}
    />,
  );
  const dragTo = (x: number, y: number) =>
    userEvent.dragAndDrop(tab('Mail'), page.getByRole('tabpanel'), {
      targetPosition: { x, y },
      steps: 4,
    });

  await tab('Mail').click();
  expect(indicated.size).toBe(0);
  await dragTo(400, 30);
  expect([[...indicated], onDragOut.mock.calls.length]).toEqual([[false], 0]);
  await dragTo(400, 300);
  expect([[...indicated], onDragOut.mock.calls.length]).toEqual([[false, true], 1]);
  await expect.poll(() => document.querySelector('[data-tab-drag]')).toBeNull();
});

it.each(['New mail', 'Mail merge'])(
  'shows the mail again that was being written when the page had to reload: %s',
  async (kind) => {
    const first = await renderMainWindow();
    const { backend, history, sdk } = first;
    // The service doesn't have the mail yet, so the URL can't name its draft.
    await backend.control.hold({ request: 'MailSaveMail' });
    await page.getByRole('button', { name: kind }).first().click();
    const subject = page.getByRole('textbox', { name: 'Subject' });
    await subject.fill('Crane 7 stands still');
    const backups = await sdk.deps.getDraftStorage();
    await expect.poll(async () => (await backups.list()).value).toHaveLength(1);
    first.close();

    await renderMainWindow({ backend, history });
    await expect.element(subject).toHaveValue('Crane 7 stands still');
    expect(getTabNames()).toEqual(['Mail', 'Calendar', 'People', 'Crane 7 stands still']);
  },
);
