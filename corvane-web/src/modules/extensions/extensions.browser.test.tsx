/*
 * Follows the watermarks through the running application with a test backend. A mail is written
 * with the text option chosen and sent to the sender's own address, so the same account can open
 * it. Its body is then read twice, in the detail view and as loaded for print, since both have to
 * show the marked text.
 */
import { connectTestBackend, sampleEmail as email, unwrap } from 'corvane-testing/browser';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import {
  chooseOption,
  findMails,
  poll,
  sendButton,
  startWriting,
} from '#web/modules/compose/testing/composeWindow.ts';
import { openMailDetailTab } from '#web/modules/mail/index.ts';
import { loadMailForPrint } from '#web/printMailPage/index.ts';

it("watermarks the page, and shows and prints a watermarked mail with the service's text", async () => {
  const backend = await connectTestBackend();
  const features = {
    quorvelAllowInvisibleWatermark: 'true',
    quorvelAllowSendMailWithContentWatermark: 'true',
  };
  // Comes before `startWriting`, so the features are already allowed when the window opens.
  await backend.control.setPolicy({ email, features });
  const defaults = { to: [{ email, name: 'Me' }] };
  const { sdk, whenClosed } = await startWriting('Secret', { backend, defaults });
  const findOverlay = () => document.querySelector<HTMLElement>('[data-extension-overlay]');
  await poll(() => findOverlay()?.style.backgroundImage).toContain('data:image/png');

  await chooseOption('Watermark the text');
  await sendButton().click();
  await whenClosed();
  // Waits for the mail to arrive. As exactly one is expected, the first result below can only be
  // this mail.
  await poll(() => findMails(backend, { email })).toHaveLength(1);
  const [{ mailId = '' } = {}] = await findMails(backend, { email });
  openMailDetailTab({ type: 'mail', mailId, accountId: sdk.accountId });
  const readBody = () =>
    page.getByRole('main').element().querySelector('iframe')?.contentDocument?.body?.textContent;
  // The zero-width space can't be seen on the page; it tells the marked body from a plain
  // "Secret". Until the frame has loaded, `readBody` gives no such text and the poll goes on.
  await poll(readBody).toContain('Secret\u200b');

  const config = { needRequestDisplayNameFromContacts: false };
  const printed = unwrap(await loadMailForPrint(sdk.requestClient, { mailId }, config));
  expect(printed.body).toContain('Secret\u200b');
});
