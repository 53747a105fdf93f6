import { ok, serializeResult } from 'corvane-err-utils';
import { colleagueEmail, sampleEmail } from 'corvane-testing/browser';
import { renderFeature, renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  button,
  choose,
  dialog,
  failNext,
  gone,
  pickRadio,
  poll,
  renderSettings,
  save,
  shown,
  switchAccount,
  text,
  textbox,
  toggle,
} from '../testing/renderSettings.tsx';
import { renderCells, SettingsPage, SettingsTable, SettingsVirtualTable } from './index.ts';

it('offers no save for a form that is unchanged, or changed back', async () => {
  await renderSettings('anti-spam');
  await expect.element(button('Save')).toBeDisabled();
  await toggle('Daily report').click();
  await expect.element(button('Save')).toBeEnabled();
  await toggle('Daily report').click();
  await expect.element(button('Save')).toBeDisabled();
});

it.each(['Save', 'Cancel'])('returns the focus to the edited field after %s', async (name) => {
  await renderSettings('anti-spam');
  await toggle('Daily report').click();
  await button(name).click();
  await expect.element(button(name)).toBeDisabled();
  await expect.element(toggle('Daily report')).toHaveFocus();
});

it('goes on in a text whose page could not be saved, and then was', async () => {
  const { backend } = await renderSettings('auto-reply');
  await toggle('Reply automatically').click();
  const reply = textbox('Reply');
  await reply.fill('Away.');
  await failNext(backend, 'SettingGeneralSetAutoReply');
  await button('Save').click();
  await shown(text(/error code/));
  await expect.element(reply).toHaveFocus();
  await userEvent.keyboard(' Call');
  await button('Save').click();
  await expect.element(button('Save')).toBeDisabled();
  await expect.element(reply).toHaveFocus();
  await userEvent.keyboard(' Mei.');
  await expect.element(reply).toHaveValue('Away. Call Mei.');
});

it('cannot save after a failed load, until a retry succeeds', async () => {
  await renderSettings('anti-spam', {
    prepare: (backend) => failNext(backend, 'SettingsAntiSpamGetAntiSpamSettings'),
  });
  await shown(page.getByRole('alert'));
  await gone(button('Save'));
  await button('Retry').click();
  await shown(button('Save'));
});

it('locks the fields during a save, and keeps the input when it is refused', async () => {
  const { backend, control } = await renderSettings('anti-spam');
  const request = 'SettingsAntiSpamSetAntiSpamSettings';
  await failNext(backend, request);
  await control.hold({ request });
  await choose('Filter strength', 'Strict');
  await button('Save').click();
  await expect.element(toggle('Daily report')).toBeDisabled();
  await control.release({ request });
  await shown(text(/error code/));

  await save();
  const { data } = await backend.requestAs(sampleEmail, 'SettingsAntiSpamGetAntiSpamSettings', {});
  expect(data).toMatchObject({ antiSpamLevel: '2', actionForSpam: 'reserve' });
});

it('keeps the form and its input when what is stored fails to load for a save', async () => {
  const { backend } = await renderSettings('anti-spam');
  await toggle('Daily report').click();
  await failNext(backend, 'SettingsAntiSpamGetAntiSpamSettings');
  await button('Save').click();
  await shown(text(/error code/));
  await save();
});

it('sends only the failed part again after a partial failure', async () => {
  const { backend, countRequests, getUserSetting } = await renderSettings('display-setting');
  await pickRadio('Compact');
  await toggle('Preview text').click();
  await failNext(backend, 'SettingsV2UpdateSettings');
  await button('Save').click();
  await shown(text(/Some changes couldn't be saved/));
  expect(getUserSetting().showSummary).toBe(false);

  await backend.control.reset({});
  await save();
  await gone(text(/Some changes couldn't be saved/));
  expect(await countRequests('SettingsV2UpdateSettings')).toBe(1);
  expect(await countRequests('SettingGeneralUpdateSettings')).toBe(0);
});

it('waits for a running save before it leaves the page, and asks if that is refused', async () => {
  const { control, backend } = await renderSettings('translation');
  const openPage = (name: string) =>
    page.getByRole('navigation', { name: 'Settings pages' }).getByRole('button', { name }).click();
  const isShown = (name: string) =>
    expect.element(page.getByRole('heading', { name })).toBeVisible();
  await pickRadio('Off');
  await control.hold({ request: 'SettingsV2UpdateSettings' });
  await failNext(backend, 'SettingsV2UpdateSettings');
  await button('Save').click();
  await openPage('Display');
  await shown(text('Saving…'));
  await control.release({ request: 'SettingsV2UpdateSettings' });
  await button('Keep editing', dialog()).click();
  await isShown('Translation');
  await expect.element(page.getByRole('radio', { name: 'Off' })).toBeChecked();

  await control.hold({ request: 'SettingsV2UpdateSettings' });
  await button('Save').click();
  await openPage('Display');
  await shown(text('Saving…'));
  await control.release({ request: 'SettingsV2UpdateSettings' });
  await isShown('Display');
  await gone(text('Saving…'));
});

it('carries no edit over to another account, and saves for that account only', async () => {
  const { backend } = await renderSettings('translation', {
    accounts: [sampleEmail, colleagueEmail],
  });
  await pickRadio('Off');
  await switchAccount(colleagueEmail, 'Discard');
  await expect.element(page.getByRole('radio', { name: 'On' })).toBeChecked();
  await expect.element(button('Save')).toBeDisabled();
  await choose('Translate into', /German|Deutsch/);
  await save();

  const keys = ['translatorHintDisabled', 'translatorDefaultTargetLang'];
  const read = async (email: string) =>
    (await backend.requestAs(email, 'SettingsV2GetSettings', { keys })).settings;
  expect(await read(colleagueEmail)).toEqual({ translatorDefaultTargetLang: 'de' });
  expect(await read(sampleEmail)).toEqual({});
});

it.each([undefined, colleagueEmail])(
  'leaves an account that can no longer be used, but not while it has edits (opened for %s)',
  async (accountId) => {
    const accounts = [sampleEmail, colleagueEmail, 'mei.tanaka@northmere.example'];
    const state = new URLSearchParams({ menuId: 'translation', ...(accountId && { accountId }) });
    const { backend } = await renderMainWindow({ accounts, url: `/settings?${state}` });
    if (!accountId) await switchAccount(colleagueEmail);
    await shown(page.getByTitle(colleagueEmail));
    await pickRadio('Off');
    backend.handle('accountManager.getAccountList', () =>
      serializeResult(
        ok(
          accounts.map((email, displayOrder) => ({
            accountId: email,
            email,
            displayName: '',
            avatarAddr: '',
            displayOrder,
            status: email === colleagueEmail ? 'reauth_required' : 'ready',
          })),
        ),
      ),
    );
    backend.emit('accountManager', 'accountListChanged');
    await button('Switch account').click();
    await shown(page.getByRole('menuitem', { name: sampleEmail }));
    await gone(page.getByRole('menuitem', { name: colleagueEmail }));
    await userEvent.keyboard('{Escape}');
    await expect.element(page.getByRole('radio', { name: 'Off' })).toBeChecked();
    await button('Cancel').click();
    await shown(page.getByRole('region', { name: 'Translation' }).getByTitle(sampleEmail));
  },
);

it('sticks the footer to the bottom only while the page overflows', async () => {
  const view = (height: number) => (
    <div style={{ height: 400 }}>
      <SettingsPage title="Page" content={<div style={{ height }} />} footer="Footer" />
    </div>
  );
  const isSticky = () => document.querySelector('[data-sticky]')?.getAttribute('data-sticky');
  const { rerender } = await renderFeature(view(100));
  expect(isSticky()).toBe('false');
  rerender(view(900));
  await poll(isSticky).toBe('true');
});

it.each([300, 700])('shows names, titles and buttons in a table of %d pixels', async (width) => {
  const column = (key: string, cellWidth?: number) => ({
    key,
    title: key,
    width: cellWidth,
    render: () => `${key} of the row`,
  });
  await renderFeature(
    <div style={{ width }}>
      <SettingsTable
        rowKey={String}
        dataSource={['row']}
        columns={[
          column('Name'),
          column('Status', 300),
          { ...column('Actions', 300), hasActions: true },
        ]}
      />
    </div>,
  );
  const name = page.getByRole('rowheader', { name: 'Name of the row' });
  await poll(() => name.element().clientWidth).toBeGreaterThan(100);
  const frame = page.getByRole('table').element().parentElement as HTMLElement;
  expect(frame.scrollWidth).toBe(frame.clientWidth);
  await shown(page.getByRole('cell', { name: 'Actions of the row' }));
  await expect.element(page.getByRole('columnheader', { name: 'Status' })).toBeInTheDocument();
});

it('renders a window of a long table, and no empty state while it loads', async () => {
  const columns = [{ key: 'name', title: 'Name', render: (name: string) => name }];
  const view = (data: string[], loading: boolean) => (
    <div style={{ height: 400, display: 'flex' }}>
      <SettingsVirtualTable
        data={data}
        loading={loading}
        columnCount={1}
        emptyContent="No entries"
        itemContent={(index, name) => renderCells(columns, name, index)}
      />
    </div>
  );
  const { rerender } = await renderFeature(view([], true));
  await shown(page.getByRole('status'));
  await gone(text('No entries'));
  rerender(view([], false));
  await shown(text('No entries'));
  rerender(
    view(
      Array.from({ length: 5000 }, (_, index) => `Entry ${index}`),
      false,
    ),
  );
  await shown(text('Entry 0'));
  expect(page.getByRole('row').all().length).toBeLessThan(30);
});
