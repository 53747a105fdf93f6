import { sampleEmail, type TestBackend } from 'corvane-testing/browser';
import { whenFormsKept } from 'corvane-testing/feature';
import { expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  button,
  pickRadio,
  renderSettings,
  save,
  shown,
  text,
  textbox,
  toggle,
} from '../testing/renderSettings.tsx';
import { toAutoReplyForm, toAutoReplySettings } from './autoReplyForm.ts';

it('proposes a week from the next half hour, on the clock of the account’s zone', () => {
  const timeZone = { timeZone: 'Europe/Berlin', utcOffsetMinutes: 60 };
  const off = {
    enabled: false,
    autoReplyBegin: 0,
    autoReplyEnd: 0,
    autoReplyContent: ' ',
    onlyReplyToContacts: false,
  };
  const form = toAutoReplyForm(off, { timeZone, now: Date.UTC(2027, 6, 1, 22, 10) });
  expect(form).toMatchObject({
    autoReplyBeginDate: '2027-07-02',
    autoReplyBeginTime: '00:30',
    autoReplyEndDate: '2027-07-09',
  });
  expect(toAutoReplySettings(form, { timeZone, defaultText: 'Away' })).toMatchObject({
    autoReplyBegin: Date.UTC(2027, 6, 1, 22, 30),
    autoReplyContent: 'Away',
  });
  // In this week, the clocks change.
  expect(toAutoReplyForm(off, { timeZone, now: Date.UTC(2027, 2, 25, 8, 10) })).toMatchObject({
    autoReplyBeginTime: '09:30',
    autoReplyEndDate: '2027-04-01',
    autoReplyEndTime: '09:30',
  });
});

it('names the account’s time zone where the computer’s clock shows another time', async () => {
  const { sdk } = await renderSettings('auto-reply');
  await shown(text('Reply automatically'));
  expect(text(/^Time zone: /).query()).toBeNull();
  sdk.globalConfigSDK.updateUserSetting({ timeZoneIdV2: 'Pacific/Chatham' });
  await shown(text('Time zone: Pacific/Chatham'));
});

it('shows a reply whose period is over as off', () => {
  const over = {
    enabled: true,
    autoReplyContent: 'Away',
    onlyReplyToContacts: false,
    autoReplyBegin: Date.UTC(2027, 5, 1),
    autoReplyEnd: Date.UTC(2027, 5, 8),
  };
  const timeZone = { timeZone: 'Europe/Berlin', utcOffsetMinutes: 60 };
  const form = toAutoReplyForm(over, { timeZone, now: Date.UTC(2027, 6, 1, 22, 10) });
  expect(form).toMatchObject({ enabled: false, autoReplyEndDate: '2027-07-09' });
});

async function enterStartDate(date: string) {
  await textbox('Start date').fill(date);
  await userEvent.keyboard('{Enter}');
}

it('replies during the period, and no longer once it is switched off', async () => {
  const { control, receiveFrom } = await renderSettings('auto-reply');
  await toggle('Reply automatically').click();
  await textbox('Reply').fill(' Back on Monday ');
  await enterStartDate('2999-01-01');
  await button('Save').click();
  await shown(text(/must end after it starts/));
  await enterStartDate('2020-01-01');
  await button('Save').click();
  await expect.element(button('Save')).toBeDisabled();
  await receiveFrom('omar@harbour.example');

  await toggle('Reply automatically').click();
  await button('Save').click();
  await expect.element(button('Save')).toBeDisabled();
  await receiveFrom('ines@harbour.example');
  expect(await control.readOutsideMails({})).toMatchObject([
    { to: 'omar@harbour.example', body: 'Back on Monday' },
  ]);
});

it('keeps what another device has changed since the page was opened', async () => {
  const stored = {
    enabled: true,
    autoReplyBegin: Date.now(),
    autoReplyEnd: Date.now() + 86_400_000,
    onlyReplyToContacts: false,
  };
  const storeReply = (backend: TestBackend, autoReplyContent: string) =>
    backend.requestAs(sampleEmail, 'SettingGeneralSetAutoReply', {
      requestJson: JSON.stringify({ ...stored, autoReplyContent }),
    });
  const { backend } = await renderSettings('auto-reply', {
    prepare: (service) => storeReply(service, 'Back on Monday'),
  });
  await expect.element(textbox('Reply')).toHaveValue('Back on Monday');
  await storeReply(backend, 'Back on Friday');

  await pickRadio('My contacts only');
  await save();
  await expect.element(textbox('Reply')).toHaveValue('Back on Friday');
  const { data } = await backend.requestAs(sampleEmail, 'SettingGeneralGetAutoReply', {});
  expect(data).toMatchObject({ autoReplyContent: 'Back on Friday', onlyReplyToContacts: true });
});

it('brings back a reply whose page ended without warning, until it is saved', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { sdk, backend, close } = await renderSettings('auto-reply');
  await toggle('Reply automatically').click();
  await textbox('Reply').fill('Back on Monday');
  await whenFormsKept(sdk, [{ enabled: true, autoReplyContent: 'Back on Monday' }]);
  close();

  const next = await renderSettings('auto-reply', { backend });
  await expect.element(textbox('Reply')).toHaveValue('Back on Monday');
  await whenFormsKept(next.sdk, [{ autoReplyContent: 'Back on Monday' }]);
  await button('Save').click();
  await expect.element(button('Save')).toBeDisabled();
  await whenFormsKept(next.sdk, []);
  await textbox('Reply').fill('Never mind');
  await whenFormsKept(next.sdk, [{ autoReplyContent: 'Never mind' }]);
  await button('Cancel').click();
  await whenFormsKept(next.sdk, []);
});
