import { chmod, mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { setUpTestDesktop, signIn, watchBrowser } from './support/desktop.ts';
import { until } from './support/startApplication.ts';

const desktop = setUpTestDesktop();

const mailFile = (subject: string) =>
  [
    'From: Tomás <tomas@hollin.example>',
    'To: clara.whitfield@northmere.example',
    `Subject: ${subject}`,
    'Date: Mon, 2 Mar 2026 09:30:00 +0000',
    'MIME-Version: 1.0',
    'Content-Type: text/html; charset=utf-8',
    '',
    `<p>Here is <a href="https://hollin.example/plan">${subject}</a>.</p><script>parent.document.title = 'taken'</script>`,
  ].join('\r\n');

it('opens mail files that came before the sign-in after it, in their order', async () => {
  const folder = join(desktop.home, 'My mails');
  await mkdir(folder);
  for (const name of ['first', 'second']) {
    await writeFile(join(folder, `${name}.eml`), mailFile(`the ${name} plan`));
  }
  const { environment, opened } = await watchBrowser(desktop);
  const application = desktop.start({ arguments: [join(folder, 'first.eml')], environment });
  await application.page('loginV2');
  // A file manager starts the application in the file's own folder.
  const later = desktop.start({ arguments: ['second.eml'], workingDirectory: folder });
  expect(await later.exited).toBe(0);

  const homePage = await signIn(application);
  const previews = await until('two previews', () => {
    const pages = homePage.context().pages();
    const found = pages.filter((page) => page.url().includes('/previewEml.html'));
    return found.length === 2 && found;
  });
  const shown = await Promise.all(
    previews.map(async (page) => ({
      title: await page.getByRole('heading').innerText(),
      openedAt: await page.evaluate(() => performance.timeOrigin),
    })),
  );
  const inOrder = shown.toSorted((one, other) => one.openedAt - other.openedAt);
  expect(inOrder.map(({ title }) => title)).toEqual(['the first plan', 'the second plan']);
  const [preview] = previews as [Page];
  await preview.getByText('Tomás <tomas@hollin.example>').waitFor();
  await preview.frameLocator('iframe').getByRole('link').click();
  await preview.getByRole('button', { name: 'Open link' }).click();
  expect(await opened()).toBe('https://hollin.example/plan');
  expect(await preview.title()).not.toBe('taken');
});

it('takes a mailto link of a second start to the home page, also before there is one', async () => {
  const link = 'mailto:ann@hollin.example?subject=R%26D&cc=bo+lists@hollin.example';
  const application = desktop.start({ arguments: [link] });
  const homePage = await signIn(application);
  const newMail = homePage.getByRole('region', { name: 'New mail' });
  await newMail.locator('[data-mailbox="bo+lists@hollin.example"]').waitFor();
  expect(await newMail.getByRole('textbox', { name: 'Subject' }).inputValue()).toBe('R&D');

  const later = desktop.start({ arguments: ['MAILTO:tomas@hollin.example'] });
  expect(await later.exited).toBe(0);
  await newMail.locator('[data-mailbox="tomas@hollin.example"]').waitFor();
});

it('puts a damaged account list aside with all that belongs to it, and starts again', async () => {
  const first = desktop.start();
  await signIn(first);
  await first.kill();
  const damaged = join(desktop.dataRoot, 'account.db');
  await writeFile(damaged, 'x'.repeat(8192));
  await rm(`${damaged}-copy`);
  // Zeros are what a journal holds that has done its work; the database would heed any other.
  await writeFile(`${damaged}-journal`, Buffer.alloc(512));

  const program = join(desktop.home, 'answer');
  // Without a program to ask with, it must not stay around unseen.
  const mute = desktop.start({ environment: { HOST_DIALOG_PROGRAM: program } });
  expect(await mute.exited).toBe(1);
  await writeFile(program, `#!/bin/sh\necho "$2" >> '${desktop.home}/asked'\necho 0`);
  await chmod(program, 0o755);
  const second = desktop.start({ environment: { HOST_DIALOG_PROGRAM: program } });
  const loginPage = await second.page('loginV2');
  expect(await readFile(join(desktop.home, 'asked'), 'utf8')).toContain('error code: ');
  const backups = (await readdir(desktop.dataRoot)).filter((name) => name.includes('.bak.'));
  expect(backups.map((name) => name.replace(/\d+/, '1')).toSorted()).toEqual([
    'account.db.bak.1',
    'account.db.bak.1-journal',
  ]);
  await loginPage.getByRole('button', { name: 'Close' }).click();
  await second.exited;
});
