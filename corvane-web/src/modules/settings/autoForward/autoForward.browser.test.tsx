import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { passVerification } from '../security/testing/passVerification.ts';
import {
  button,
  dialog,
  failNext,
  gone,
  poll,
  renderSettings,
  row,
  shown,
  text,
  toggle,
} from '../testing/renderSettings.tsx';

const target = 'clara@home.example';
const targetInput = () => page.getByRole('textbox', { name: 'Forward to' });

it('adds an address only after the identity check, and forwards only after its owner agrees', async () => {
  const { control, receiveFrom } = await renderSettings('autoForward');
  const readMails = async () =>
    (await control.readOutsideMails({})).filter(({ to }) => to === target);
  const countForwarded = async () =>
    (await readMails()).filter(({ subject }) => subject === 'Berth 12').length;
  await button('Add an address').click();
  await button('Close', dialog()).click();
  await gone(dialog());

  await button('Add an address').click();
  await passVerification();
  await targetInput().fill(target);
  await button('Add', dialog()).click();
  await gone(targetInput());
  await receiveFrom('omar@harbour.example');
  expect(await countForwarded()).toBe(0);

  await button('Send request', row(target)).click();
  await button('OK', dialog()).click();
  const link = /href="([^"]+)"/.exec((await readMails()).at(-1)?.body ?? '')?.[1] ?? '';
  await fetch(link.replaceAll('&amp;', '&'), { mode: 'no-cors' });
  await receiveFrom('omar@harbour.example');
  expect(await countForwarded()).toBe(1);
});

it('takes a refused switch back, and deletes only after a confirmation', async () => {
  const { backend, countRequests } = await renderSettings('autoForward');
  const stored = 'c.whitfield@postbox.example';
  const request = 'SettingGeneralSetAutoForwardSettings';
  await failNext(backend, request);
  await toggle(stored).click();
  await shown(text(/error code/));
  await expect.element(toggle(stored)).not.toBeChecked();

  await button('Remove').click();
  await button('Cancel', dialog()).click();
  await gone(dialog());
  await button('Remove').click();
  await button('Remove', dialog()).click();
  await gone(row(stored));
  await poll(() => countRequests(request)).toBe(2);
});

it('offers no change after a failed load, which would wipe the list', async () => {
  await renderSettings('autoForward', {
    prepare: (backend) => failNext(backend, 'SettingGeneralGetAutoForwardSettings'),
  });
  await shown(button('Retry'));
  await gone(button('Add an address'));
});
