/*
 * Pastes a second picture into a stored template, writes a mail from it and reads that mail in the
 * mailbox of the recipient. The pictures are checked at each stage, since one can be lost on
 * saving, on use or on sending.
 */
import { colleagueEmail } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { drawBars } from '../../dev-service/sample/drawPicture.ts';
import { setUpTestDesktop } from './support/desktop.ts';
import { loadReceivedMail } from './support/loadReceivedMail.ts';

const desktop = setUpTestDesktop();

it('adds a picture to a template, and sends a mail from it with both its pictures', async () => {
  const { page } = await desktop.startSignedIn();
  const templates = page.getByRole('dialog', { name: 'Templates' });
  const button = (name: string) => templates.getByRole('button', { name, exact: true });
  await page.getByRole('button', { name: 'New mail' }).first().click();
  await page.getByRole('button', { name: 'Templates', exact: true }).click();
  await page.getByRole('menuitem', { name: 'View all templates' }).click();
  await button('Weekly report').click();
  await templates.getByRole('heading', { name: 'Weekly report' }).waitFor();
  await button('Edit').click();

  const text = templates.getByRole('textbox', { name: 'Template text' });
  await text.getByText('Hello all,').click();
  // Arguments reach the page serialised, so the bytes travel as a plain array and become a file
  // there.
  await text.evaluate(
    (element, bytes) => {
      const clipboardData = new DataTransfer();
      clipboardData.items.add(new File([new Uint8Array(bytes)], 'a.png', { type: 'image/png' }));
      // The event has to bubble to reach handlers further up, and to be cancelable so that they
      // can replace the default paste.
      const init = { clipboardData, bubbles: true, cancelable: true };
      element.dispatchEvent(new ClipboardEvent('paste', init));
    },
    [...drawBars([0.2, 0.4])],
  );
  // The template had one picture already, so index 1 is the pasted one. Saving earlier could miss
  // it.
  await text.locator('img').nth(1).waitFor();
  await button('Save').click();
  await button('Use template').click();

  const body = page.getByRole('textbox', { name: 'Message body' });
  // The natural width stays 0 until a picture has loaded, and for a broken one.
  const countLoaded = (images: HTMLImageElement[]) => images.filter((it) => it.naturalWidth).length;
  await expect.poll(() => body.locator('img').evaluateAll(countLoaded)).toBe(2);
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await page.getByText('Mail sent').waitFor();

  const { body: html } = await loadReceivedMail(
    desktop,
    colleagueEmail,
    'Operations, weekly report',
  );
  expect(html?.match(/src="\/attachment\/[^"]*e=jonas/g)).toHaveLength(2);
});
