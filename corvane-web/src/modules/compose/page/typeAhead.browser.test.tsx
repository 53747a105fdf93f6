import { sampleEmail } from 'corvane-testing/browser';
import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { inputMethod } from '#web/modules/editor/testing/renderEditor.tsx';
import { openMailDetailTab } from '#web/modules/mail/index.ts';
import {
  bodyEditor,
  composePage,
  findMails,
  folders,
  getOpenComposer,
  jonas,
  poll,
  recipientInput,
  renderWindow,
  subject,
} from '../testing/composeWindow.ts';

/** Chooses a command of a mail from Jonas. The mail that it opens waits for `release`. */
async function openSlowly(
  command: string,
  request: 'MailGetReplyAllReceipients' | 'MailForwardMail',
) {
  const window = await renderWindow();
  const { control } = window.backend;
  await control.hold({ request });
  await control.receiveMail({ email: sampleEmail, from: jonas, subject });
  await page.getByText(subject, { exact: true }).first().click({ button: 'right' });
  await page.getByRole('menuitem', { name: command, exact: true }).click();
  return { ...window, release: () => control.release({ request }) };
}

const search = () => page.getByPlaceholder('Search mail, people and files');
const readLines = () =>
  [...(bodyEditor().query()?.querySelectorAll('div') ?? [])].map(({ textContent }) => textContent);

describe('what is typed while a mail opens', () => {
  it('begins a reply', async () => {
    const { release } = await openSlowly('Reply all', 'MailGetReplyAllReceipients');
    await userEvent.keyboard('Dear Jonax{Backspace}s,{Enter}yes');
    await expect.element(composePage()).toHaveAttribute('aria-busy', 'true');
    await release();
    await poll(readLines).toEqual(expect.arrayContaining(['Dear Jonas,', 'yes']));
    await userEvent.keyboard(', gladly.');
    await poll(readLines).toEqual(expect.arrayContaining(['Dear Jonas,', 'yes, gladly.']));
  });

  it('begins a reply in a pop-up window', async () => {
    const { backend, sdk, composeTabs } = await renderWindow();
    const mailId = await backend.control.receiveMail({ email: sampleEmail, from: jonas, subject });
    openMailDetailTab({ type: 'mail', mailId, accountId: sdk.accountId });
    await backend.control.hold({ request: 'MailGetReplyAllReceipients' });
    await page
      .getByRole('tabpanel')
      .getByRole('button', { name: 'Reply all', exact: true })
      .first()
      .click();
    await userEvent.keyboard('Dear Jonas');
    await backend.control.release({ request: 'MailGetReplyAllReceipients' });
    await poll(readLines).toContain('Dear Jonas');
    expect(composeTabs()).toEqual([]);
  });

  it('begins a reply through an input method', async () => {
    const { release } = await openSlowly('Reply all', 'MailGetReplyAllReceipients');
    await expect.element(composePage()).toBeVisible();
    await poll(() => document.activeElement?.tagName).toBe('TEXTAREA');
    await inputMethod.compose('ni');
    await inputMethod.commit('你');
    await userEvent.keyboard('!');
    await inputMethod.compose('hao');
    await release();
    await poll(readLines).toContain('你!hao');
  });

  it('addresses a forward', async () => {
    const { release } = await openSlowly('Forward as attachment', 'MailForwardMail');
    await userEvent.keyboard(`${jonas.email}{Enter}mei@`);
    await release();
    await expect.element(recipientInput('To')).toHaveFocus();
    await userEvent.keyboard('hollin.example;');
    await poll(() => getOpenComposer().value.mailData.toRecipients).toMatchObject([
      { email: jonas.email },
      { email: 'mei@hollin.example' },
    ]);
  });

  it('stays in its mail when the user goes on with something else', async () => {
    const { release, composeTabs } = await openSlowly('Reply all', 'MailGetReplyAllReceipients');
    await userEvent.keyboard('Dear');
    await search().click();
    await userEvent.keyboard('crane');
    await release();
    await poll(readLines).toContain('Dear');
    await userEvent.keyboard('s');
    await expect.element(search()).toHaveValue('cranes');
    expect(composeTabs()).toHaveLength(1);
  });

  it('is in a draft when the user closes the mail before it has opened', async () => {
    const { backend, release, whenClosed } = await openSlowly(
      'Reply all',
      'MailGetReplyAllReceipients',
    );
    await userEvent.keyboard('Dear Jonas');
    await userEvent.click(
      page.getByRole('tab', { selected: true }).element().nextElementSibling as Element,
    );
    await whenClosed();
    await release();
    const about = `Re: ${subject}`;
    await poll(
      async () => (await findMails(backend, { folderId: folders.drafts, about }))[0]?.body,
    ).toContain('Dear Jonas');
  });
});
