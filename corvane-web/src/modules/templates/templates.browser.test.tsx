/*
 * Drives templates in a browser as a user would, from the menus of a compose window through the
 * template window, against a test backend that can hold, fail and count requests. Results are
 * checked at the far end where possible: what the backend stores, what another user finds, what a
 * recipient gets. Many tests close the first client and start a second on the same backend, to see
 * which unsaved input comes back. They wait for `whenFormsKept` before closing, since input not
 * yet kept would be lost and the test would depend on timing.
 */
import { sampleEmail, type TestBackend, unwrap } from 'corvane-testing/browser';
import {
  delayView,
  endDuring,
  findAccessibilityFaults,
  whenFormsKept,
} from 'corvane-testing/feature';
import { t } from 'i18next';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openReplyComposeTab } from '#web/modules/compose/index.ts';
import {
  bodyEditor,
  button,
  findReceived,
  jonas,
  mei,
  poll,
  recipientInput,
  renderWindow,
  sendButton,
  startWriting,
  subject,
  subjectInput,
} from '#web/modules/compose/testing/composeWindow.ts';
import { richEditor } from '#web/modules/editor/index.ts';

// In tests antd gives all its elements one id, so dialogs can't be told apart by name.
const dialogWith = (title: string) =>
  page.getByRole('dialog').filter({ has: page.getByText(title) });
const templateWindow = dialogWith('Templates');
/**
 * Matches the full name, since names otherwise match in part: 'Remove' would also find 'Remove
 * Finance'.
 */
const inWindow = (name: string) => templateWindow.getByRole('button', { name, exact: true });
const nameInput = templateWindow.getByRole('textbox', { name: 'Name' });
const templateText = templateWindow.getByRole('textbox', { name: 'Template text' });
/**
 * An inline picture that needs no server. Its width of 9 is checked later to tell a loaded picture
 * from a mere tag.
 */
const svg = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><circle r="9"/></svg>',
)}`;

/**
 * The item is looked up on the whole page, not inside the button that opens the menu.
 */
async function choose(menu: string, item: string | RegExp) {
  await button(menu).click();
  await page.getByRole('menuitem', { name: item }).click();
}

/**
 * Asks the backend itself, so the count doesn't depend on what the client has cached.
 */
async function countCopies(backend: TestBackend) {
  const query = { query: JSON.stringify({ folderId: '8' }), offset: 0, length: 50 };
  return (await backend.requestAs(sampleEmail, 'MailQueryMailList', query)).dataList?.length;
}

/**
 * Searches as the given user, so it also shows whether a public template is visible to that
 * person. Gives the id of the first hit, or undefined when there is none; a keyword may be just a
 * part of the name, such as 'Weekly'.
 */
async function findTemplate(
  backend: TestBackend,
  email: string,
  keyword: string,
  isPublic = false,
) {
  const type = isPublic ? 'domainShared' : 'personal';
  const query = { type, keyword, offset: 0, limit: 9 } as const;
  return (await backend.requestAs(email, 'SearchMailTemplates', query)).templates?.[0]?.id;
}

await page.viewport(1280, 720);

// A fresh reply holds nothing but the signature and the quote, so no typed words are at stake and
// the template goes in at once.
it('applies a recent template to a fresh reply without asking, above signature and quote', async () => {
  const { backend, sdk } = await renderWindow();
  const original = { email: sampleEmail, from: jonas, subject: 'Tug', body: 'Is a tug booked?' };
  const mailId = await backend.control.receiveMail(original);
  openReplyComposeTab(sdk, {
    mailId,
    replyAll: false,
    t,
    useEnglishPrefix: false,
    formatTime: String,
  });
  // Focus shows that the editor is ready; choosing earlier would test a half-loaded reply.
  await expect.element(bodyEditor()).toHaveFocus();
  await choose('Templates', 'Thanks, will check');
  // The `^` demands the template text at the very top, and the `s` flag lets `.` run across line
  // breaks down to the signature.
  await expect.element(bodyEditor()).toMatchTextContent(/^Thank you for your message.*Clara/s);
  expect(await countCopies(backend)).toBe(1);

  await sendButton().click();
  await poll(() => findReceived(backend, 'Re: Tug')).toMatchObject([
    { body: expect.stringMatching(/Thank you for.*Clara.*Is a tug booked/s) },
  ]);
  // The copy made for applying lives as long as the mail is being written. It is polled for, as it
  // may disappear only some time after the send.
  await poll(() => countCopies(backend)).toBe(0);
});

// The same steps run twice. Cancel must leave body, subject and files untouched, and the second
// round shows that the question comes again and that Apply replaces all three.
it('asks before replacing typed text, and brings the files along', async () => {
  const { backend, composer } = await startWriting('My own words', { defaults: { subject: '' } });
  async function useVisitorInstructions() {
    await choose('Templates', 'View all templates');
    await templateWindow.getByRole('tab', { name: 'Public templates' }).click();
    await expect.element(templateWindow.getByText(/^Everyone in your organisation/)).toBeVisible();
    // `query()` doesn't wait, so it comes after the text of the public tab is visible; earlier, it
    // could pass on a list that is still empty.
    expect(inWindow('Payment reminder').query()).toBeNull();
    await inWindow('Use template').click();
  }
  await useVisitorInstructions();
  await dialogWith('Apply this template?').getByRole('button', { name: 'Cancel' }).click();
  await expect.element(bodyEditor()).toMatchTextContent('My own words');
  await expect.element(subjectInput()).toHaveValue('');
  expect(composer.value.attachments).toEqual([]);

  await useVisitorInstructions();
  await dialogWith('Apply this template?').getByRole('button', { name: 'Apply' }).click();
  await expect.element(subjectInput()).toHaveValue('Your visit to Northmere');
  await sendButton().click();
  // `toMatchObject` on an array also checks its length, so exactly one mail with exactly one file
  // must arrive.
  await poll(() => findReceived(backend, 'Your visit to Northmere')).toMatchObject([
    { attachList: [{ fileName: 'Site rules.pdf' }], body: expect.not.stringContaining('My own') },
  ]);
});

// Body and subject are empty here, so it is the recipients alone that call for the question.
it('names the recipients whom a template replaces, also where each gets a mail of their own', async () => {
  const { composer } = await startWriting('', { defaults: { to: [jonas], subject: '' } });
  // With separate sending on, the recipients are read from Bcc, and the template's recipient has
  // to end up there as well.
  composer.setSeparatedSend(true);
  composer.setBcc([jonas, mei]);
  await choose('Templates', 'Berth request');
  const question = dialogWith('Apply this template?');
  await expect.element(question).toMatchTextContent(/Daniel Osei instead of Jonas.*, Mei/);
  await question.getByRole('button', { name: 'Apply' }).click();
  await expect.element(subjectInput()).toHaveValue('Berth request');
  expect(composer.value.mailData.bccRecipients).toMatchObject([{ name: 'Daniel Osei' }]);
});

it('keeps what is typed while a template loads', async () => {
  const { backend } = await startWriting('My own words');
  // Holding the request opens a gap between choosing the template and its arrival, in which the
  // test can type.
  await backend.control.hold({ request: 'CopyMailTemplateToMail' });
  await button('Templates').click();
  // Enter goes to the focused element, so the key must wait until the menu item has focus.
  await expect.element(page.getByRole('menuitem', { name: 'Thanks, will check' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(bodyEditor()).toHaveFocus();
  await userEvent.keyboard(' go on');
  await backend.control.release({ request: 'CopyMailTemplateToMail' });
  await dialogWith('Apply this template?').getByRole('button', { name: 'Cancel' }).click();
  // The first element is the typed paragraph without the signature. `\s` also accepts a no-break
  // space, which editors may insert for a typed space.
  expect(bodyEditor().element().firstElementChild?.textContent).toMatch(/^My own words\sgo on$/);
});

// The name starts as the subject of the mail, and the typed words are added to it: 'Berth 12 on
// Friday' plus 'Crane plan'. The anchored match on the text fails if even one key lands there
// instead.
it('keeps what is typed for the name of a new template out of the mail', async () => {
  await startWriting('My own words');
  await choose('Save as template', /personal template/);
  await expect.element(nameInput).toHaveFocus();
  await userEvent.keyboard('Crane plan');
  await expect.element(nameInput).toHaveValue('Berth 12 on FridayCrane plan');
  await expect.element(templateText).toMatchTextContent(/^My own words$/);
});

// Follows one picture through two saves and a sent mail. The first save makes the template from
// the mail, the second edits it, and just one upload may take place in total.
it('saves a mail as a template, uploads its picture once, and sends it on', async () => {
  const content = `<div>See the dot <img src="${svg}"></div>`;
  const { backend, sdk } = await startWriting('', {
    defaults: { body: { contentType: 'html', content } },
  });
  await choose('Save as template', /personal template/);
  await nameInput.fill('Dot');
  await expect.element(templateText).toMatchTextContent('See the dot');
  await inWindow('Save').click();
  await expect.element(templateWindow).not.toBeInTheDocument();

  await choose('Templates', 'View all templates');
  await inWindow('Dot').click();
  await inWindow('Edit').click();
  // A natural width of 9 means that the stored picture really loaded in the editor; an `img`
  // element alone would be there for a broken one too.
  await poll(() => templateText.query()?.querySelector('img')?.naturalWidth).toBe(9);
  await templateWindow.getByRole('combobox', { name: 'Cc', exact: true }).click();
  // The comma completes the address, so it becomes a recipient instead of remaining unfinished
  // text.
  await userEvent.keyboard(`${mei.email},`);
  await templateWindow.getByRole('checkbox').click();
  await inWindow('Save').click();
  await expect.element(templateWindow.getByText('To each')).toBeVisible();
  await expect.element(inWindow('Use template')).toBeVisible();
  expect((await backend.control.countRequests({})).CreateUploadAttachmentSession).toBe(1);
  const id = (await findTemplate(backend, sampleEmail, 'Dot')) ?? '';
  // Ticking the box for separate mails moves everyone to Bcc: Jonas from the mail and Mei from Cc,
  // with To left empty. The `cid:` source shows that the body refers to the picture instead of
  // containing it.
  expect(unwrap(await sdk.templateSDK.getTemplateDetail({ id })).message).toMatchObject({
    to: [],
    bcc: [{ email: jonas.email }, { email: mei.email }],
    body: expect.stringContaining('src="cid:'),
  });

  await inWindow('Use template').click();
  await dialogWith('Apply this template?').getByRole('button', { name: 'Apply' }).click();
  await expect.element(page.getByRole('combobox', { name: 'To each' })).toBeVisible();
  await sendButton().click();
  await poll(() => findReceived(backend)).toMatchObject([
    { body: expect.stringMatching(/downloadex\?n=image\.svg.*e=jonas/) },
  ]);
});

// The kept form is tied to no mail, so the next new personal template picks it up. Discard must
// delete it as well, or it would return each time.
it('brings back a template whose window ended without warning, until it is discarded', async () => {
  const { backend, sdk, close } = await startWriting('');
  await choose('Templates', 'View all templates');
  await inWindow('New template').click();
  await nameInput.fill('Month end');
  await templateText.click();
  await userEvent.keyboard('The figures are attached.');
  const content = expect.stringContaining('attached.');
  await whenFormsKept(sdk, [{ templateName: 'Month end', content }]);
  close();

  const next = await startWriting('', { backend });
  await choose('Templates', 'View all templates');
  await inWindow('New template').click();
  await expect.element(nameInput).toHaveValue('Month end');
  await expect.element(templateText).toMatchTextContent('The figures are attached.');
  await inWindow('Close').click();
  await dialogWith('Discard your changes?').getByRole('button', { name: 'Discard' }).click();
  await whenFormsKept(next.sdk, []);
});

// The address is typed without a closing comma and must be kept all the same.
it('keeps a recipient who is being typed, and the last words before “Next”', async () => {
  const { sdk } = await startWriting('');
  await choose('Templates', 'View all templates');
  await templateWindow.getByRole('tab', { name: 'Public templates' }).click();
  await inWindow('New template').click();
  await nameInput.fill('Month end');
  await templateWindow.getByRole('combobox', { name: 'To', exact: true }).click();
  await userEvent.keyboard(mei.email);
  const recipientList = { to: [{ email: mei.email }] };
  await whenFormsKept(sdk, [{ templateName: 'Month end', recipientList }]);

  // Next follows the typing at once, so the last change has to be kept even though the editing
  // page gives way to the permission page.
  await templateWindow.getByRole('textbox', { name: 'Subject' }).fill('Figures');
  await inWindow('Next').click();
  await expect.element(templateWindow.getByText('Chosen people and departments')).toBeVisible();
  await whenFormsKept(sdk, [{ subject: 'Figures', recipientList }]);
});

// Half an address is kept like other input, but it must not be stored in a template. The second
// client therefore shows it again and refuses to save until it is gone.
it('names half an address that comes back after a sudden end, and is not saved with it', async () => {
  const { backend, sdk, close } = await startWriting('');
  await choose('Templates', 'View all templates');
  await inWindow('New template').click();
  await nameInput.fill('Month end');
  await templateWindow.getByRole('combobox', { name: 'Cc', exact: true }).click();
  await userEvent.keyboard('mei@');
  await whenFormsKept(sdk, [{ recipientList: { cc: [{ email: 'mei@' }] } }]);
  close();

  await startWriting('', { backend });
  await choose('Templates', 'View all templates');
  await inWindow('New template').click();
  await inWindow('Save').click();
  await expect.element(page.getByText("“mei@” isn't an email address")).toBeVisible();
  // The counts have no entry for a request that was never sent, hence undefined and not 0.
  expect((await backend.control.countRequests({})).PublishMailTemplate).toBeUndefined();
  await templateWindow.getByRole('combobox', { name: 'Cc', exact: true }).click();
  // The two Backspaces remove the half address, after which the same Save goes through.
  await userEvent.keyboard('{Backspace}{Backspace}');
  await inWindow('Save').click();
  await expect.element(inWindow('Use template')).toBeVisible();
});

// The domain label ends in a hyphen, which makes the address malformed. As the stored template
// already had it, it must not block an edit of the name, and that has to hold after a restart too.
it('is saved with an odd address that it has had before, also from a backup', async () => {
  const to = [{ email: 'ann@intra-.example', name: '' }];
  const { backend, sdk, close } = await startWriting('');
  // Goes through the SDK, not the form, so that the odd address gets into a template in the first
  // place. A template becomes usable in two steps: a draft is created, then published.
  const draft = { type: 'personal', name: 'Month end', message: { to } } as const;
  const created = unwrap(await sdk.templateSDK.createTemplateDraftByContent(draft));
  unwrap(await sdk.templateSDK.publishTemplateDraft({ id: created.id ?? '' }));
  const edit = async () => {
    await choose('Templates', 'View all templates');
    await templateWindow.getByText('Month end').first().click();
    await inWindow('Edit').click();
  };
  await edit();
  await nameInput.fill('Quarter end');
  await whenFormsKept(sdk, [{ templateName: 'Quarter end' }]);
  close();

  await startWriting('', { backend });
  await edit();
  await expect.element(nameInput).toHaveValue('Quarter end');
  await inWindow('Save').click();
  await poll(() => findTemplate(backend, sampleEmail, 'Quarter end')).toBeDefined();
});

// Each case names the body that must win. A backup that lists its edited fields restores just the
// name, so the text comes from the other device. An older one lacks that list, so its whole
// content counts and 'Hello all' stays.
it.each([
  { backup: 'a backup', text: 'Changed elsewhere' },
  { backup: 'an older backup, which doesn’t tell what was edited', text: 'Hello all' },
])('goes on with a stored template that another device has changed, from $backup', async (kept) => {
  const { backend, sdk, close } = await startWriting('');
  const { templateSDK } = sdk;
  const edit = async () => {
    await choose('Templates', 'View all templates');
    await inWindow('Weekly report').click();
    await inWindow('Edit').click();
  };
  await edit();
  await nameInput.fill('Month end');
  await whenFormsKept(sdk, [{ templateName: 'Month end' }]);
  close();

  const templateId = (await findTemplate(backend, sampleEmail, 'Weekly report')) ?? '';
  // Turns the backup into an older one: `JSON.stringify` leaves out keys whose value is undefined,
  // so `editedFields` vanishes from the stored form.
  if (kept.backup !== 'a backup') {
    const storage = await sdk.deps.getFormBackupStorage();
    const backup = unwrap(await storage.get(`template:${templateId}`));
    const form = JSON.stringify({ ...JSON.parse(backup.form), editedFields: undefined });
    unwrap(await storage.set({ ...backup, form }));
  }
  // Plays the other device by changing and publishing the template through the SDK, after the
  // backup was made.
  const { id = '' } = unwrap(await templateSDK.createTemplateDraftByTemplateId({ templateId }));
  const message = { subject: 'Figures', to: [mei], body: '<p>Changed elsewhere</p>' };
  unwrap(await templateSDK.updateTemplate({ id, name: 'Weekly report', message }));
  unwrap(await templateSDK.publishTemplateDraft({ id }));

  // A second client opens the form and ends without saving. By then the backup must list its
  // edited fields, also where it began as an older one, and the third client must still reach the
  // same result.
  const second = await startWriting('', { backend });
  await edit();
  await expect.element(nameInput).toHaveValue('Month end');
  await whenFormsKept(second.sdk, [{ editedFields: expect.any(Array) }]);
  second.close();

  const next = await startWriting('', { backend });
  await edit();
  await expect.element(nameInput).toHaveValue('Month end');
  await expect.element(templateText).toMatchTextContent(kept.text);
  await inWindow('Save').click();
  await whenFormsKept(next.sdk, []);
  const saved = (await findTemplate(backend, sampleEmail, 'Month end')) ?? '';
  const { message: stored } = unwrap(await templateSDK.getTemplateDetail({ id: saved }));
  expect(stored.body).toContain(kept.text);
  // Subject and recipient were not edited here, so in the first case they follow the other device.
  // The older backup can't tell, so nothing is claimed about them.
  if (kept.backup === 'a backup') expect(stored).toMatchObject({ subject: 'Figures', to: [mei] });
});

// Delays the code of the editor, so that there is time to type before it exists. The delay has to
// be set up before the window opens.
it('is saved with the words that were typed while its editor loaded', async () => {
  const loadCode = await delayView(richEditor);
  const { backend, sdk } = await startWriting('');
  await choose('Templates', 'View all templates');
  await inWindow('New template').click();
  await nameInput.fill('Month end');
  // The loading indicator stands where the editor will be, and takes the click and the keys in its
  // place.
  await userEvent.click(templateWindow.getByRole('status'));
  await userEvent.keyboard('Fair winds');
  // Saving must wait for the editor, or the template would be stored without the words typed so
  // far.
  await expect.element(inWindow('Save')).toBeDisabled();
  loadCode();
  await inWindow('Save').click();
  await expect.element(inWindow('Use template')).toBeVisible();
  const id = (await findTemplate(backend, sampleEmail, 'Month end')) ?? '';
  expect(unwrap(await sdk.templateSDK.getTemplateDetail({ id })).message.body).toContain('Fair');
});

// Two mails are each made into a template, and the kept form of one must not show up in the other.
// The second starts with its own subject, 'Tug', as its name.
it('brings back what was typed into a template made from a mail, past that of another', async () => {
  const { backend, sdk, close } = await startWriting('The figures are attached.');
  await choose('Save as template', /personal template/);
  await nameInput.fill('Month end');
  await whenFormsKept(sdk, [{ templateName: 'Month end' }]);
  close();

  const next = await startWriting('Hello', { backend, defaults: { subject: 'Tug' } });
  await choose('Save as template', /personal template/);
  await expect.element(nameInput).toHaveValue('Tug');
  await nameInput.fill('Tug booked');
  await inWindow('Close').click();
  await dialogWith('Discard your changes?').getByRole('button', { name: 'Discard' }).click();
  // Discarding the form of the second mail leaves the first one's in place.
  await whenFormsKept(next.sdk, [{ templateName: 'Month end' }]);

  // Goes back to the first mail and changes its text, subject and recipient. In the template form
  // only the name was typed, so it alone comes from the backup; the rest must follow the mail as
  // it is now.
  await page.getByRole('tab', { name: subject }).click();
  await bodyEditor().click();
  // Control and Home put the caret at the start, so the words land before the existing text.
  await userEvent.keyboard('{Control>}{Home}{/Control}Dear Mei, ');
  await subjectInput().fill('Figures');
  await recipientInput('To').click();
  await userEvent.keyboard(`{Backspace}{Backspace}${mei.email},`);
  await choose('Save as template', /personal template/);
  await expect.element(nameInput).toHaveValue('Month end');
  await inWindow('Save').click();
  await whenFormsKept(next.sdk, []);
  const id = (await findTemplate(backend, sampleEmail, 'Month end')) ?? '';
  expect(unwrap(await next.sdk.templateSDK.getTemplateDetail({ id })).message).toMatchObject({
    subject: 'Figures',
    to: [{ email: mei.email }],
    body: expect.stringContaining('Dear Mei'),
  });
});

// Here it is the text and a recipient that were edited in the template form, so these must come
// from the backup and not from the mail.
it('brings back the text and the unfinished recipient of a template made from a mail', async () => {
  const { backend, sdk, close } = await startWriting('The figures are attached.');
  await choose('Save as template', /personal template/);
  await templateText.click();
  await userEvent.keyboard('{Control>}{Home}{/Control}Good morning! ');
  await templateWindow.getByRole('combobox', { name: 'Cc', exact: true }).click();
  await userEvent.keyboard(mei.email);
  await whenFormsKept(sdk, [{ recipientList: { cc: [{ email: mei.email }] } }]);
  close();

  // Opens the window without starting a new mail, so the one tab that comes back is the mail from
  // before.
  const { composeTabs } = await renderWindow({ backend });
  await poll(() => composeTabs()).toHaveLength(1);
  await page.getByRole('tab', { name: subject }).click();
  await choose('Save as template', /personal template/);
  await expect.element(templateText).toMatchTextContent('Good morning!');
  // Accepts either form, as the recipient may be shown by name or by address.
  await expect.element(templateWindow.getByText(/Mei Tanaka|mei.tanaka/)).toBeVisible();
});

// The template was begun from a mail, but the next client goes to New template instead. The kept
// form must be offered there, though only for personal templates: the public form starts empty.
it('brings back a template made from a mail in the next new one of its type, with the files', async () => {
  const { backend, sdk, composer, close } = await startWriting('See the plan.');
  composer.appendAttachment(new File(['plan'], 'Plan.txt'));
  // Waits until the attachment check passes, so that the template is made with a file that is
  // ready.
  await poll(() => composer.checkFileAttachments().isOk()).toBe(true);
  await choose('Save as template', /personal template/);
  await nameInput.fill('Month end');
  await whenFormsKept(sdk, [{ templateName: 'Month end' }]);
  close();

  const next = await startWriting('', { backend });
  await choose('Templates', 'View all templates');
  await templateWindow.getByRole('tab', { name: 'Public templates' }).click();
  await inWindow('New template').click();
  await expect.element(nameInput).toHaveValue('');
  await inWindow('Back').click();
  await templateWindow.getByRole('tab', { name: 'Personal templates' }).click();
  await inWindow('New template').click();
  await expect.element(nameInput).toHaveValue('Month end');
  await expect.element(templateText).toMatchTextContent('See the plan.');
  await expect.element(templateWindow.getByText('Plan.txt')).toBeVisible();
  await inWindow('Save').click();
  await expect.element(inWindow('Use template')).toBeVisible();
  await whenFormsKept(next.sdk, []);
});

// The backend carries out the request, but its answer reaches the client broken. The client sees a
// failure although the template exists, and the next save must change that one and not create
// another.
it('creates one template although the response got lost, with what was changed since', async () => {
  const { backend } = await startWriting('');
  await choose('Templates', 'View all templates');
  await inWindow('New template').click();
  await nameInput.fill('Month end');
  await backend.control.failNext({ request: 'PublishMailTemplate', failure: 'halfJson' });
  await inWindow('Save').click();
  await poll(() => findTemplate(backend, sampleEmail, 'Month end')).toBeDefined();
  const created = await findTemplate(backend, sampleEmail, 'Month end');

  await expect.element(inWindow('Save')).toBeEnabled();
  await nameInput.fill('Quarter end');
  await inWindow('Save').click();
  await expect.element(inWindow('Use template')).toBeVisible();
  // The same id under the new name proves an update; a second template would have an id of its
  // own.
  expect(await findTemplate(backend, sampleEmail, 'Quarter end')).toBe(created);
  expect(await findTemplate(backend, sampleEmail, 'Month end')).toBeUndefined();
});

// Here the client ends while the publish request is under way, so it can't learn the outcome. The
// restored form belongs to the same mail, and saving it again must update the template that was
// already published.
it('creates one template from a mail although the client ended while it was published', async () => {
  const { backend, close } = await startWriting('The figures are attached.');
  await choose('Save as template', /personal template/);
  await expect.element(nameInput).toHaveValue(subject);
  // Returns with the first client gone, but the backend may still be working, so the template is
  // polled for.
  await endDuring({ backend, close }, 'PublishMailTemplate', () => inWindow('Save').click());
  await poll(() => findTemplate(backend, sampleEmail, subject)).toBeDefined();
  const created = await findTemplate(backend, sampleEmail, subject);

  const { composeTabs, sdk } = await renderWindow({ backend });
  await poll(() => composeTabs()).toHaveLength(1);
  await page.getByRole('tab', { name: subject }).click();
  await choose('Save as template', /personal template/);
  await nameInput.fill('Month end');
  await inWindow('Save').click();
  await expect.element(templateWindow).not.toBeInTheDocument();
  // The template has a new name by now, but its mail keeps the subject, and the search finds it by
  // that. The full list is compared, so a second template would fail the test.
  const query = { type: 'personal', keyword: subject, offset: 0, limit: 9 } as const;
  const { templates } = await backend.requestAs(sampleEmail, 'SearchMailTemplates', query);
  expect(templates).toMatchObject([{ id: created, name: 'Month end' }]);
  await whenFormsKept(sdk, []);
});

// Unlike a form that belongs to a mail, this one comes back under New template, where the user may
// well mean another template. The changed name must therefore create a second one and leave the
// first as it was.
it('leaves a template alone that was published before a sudden end, when another is typed over it', async () => {
  const { backend, close } = await startWriting('');
  await choose('Templates', 'View all templates');
  await inWindow('New template').click();
  await nameInput.fill('Month end');
  await endDuring({ backend, close }, 'PublishMailTemplate', () => inWindow('Save').click());
  await poll(() => findTemplate(backend, sampleEmail, 'Month end')).toBeDefined();

  await startWriting('', { backend });
  await choose('Templates', 'View all templates');
  await inWindow('New template').click();
  await expect.element(nameInput).toHaveValue('Month end');
  await nameInput.fill('Quarter end');
  await inWindow('Save').click();
  await expect.element(inWindow('Use template')).toBeVisible();
  expect(await findTemplate(backend, sampleEmail, 'Quarter end')).toBeDefined();
  expect(await findTemplate(backend, sampleEmail, 'Month end')).toBeDefined();
});

// The form may still refer to a template that has been deleted meanwhile. Saving must then create
// a new one, and the file has to come along although it had already been stored with the deleted
// one.
it('saves a mail with a file as a template again, although the one before a sudden end was deleted', async () => {
  const { backend, composer, close } = await startWriting('See the plan.');
  composer.appendAttachment(new File(['plan'], 'Plan.txt'));
  await poll(() => composer.checkFileAttachments().isOk()).toBe(true);
  await choose('Save as template', /personal template/);
  await expect.element(nameInput).toHaveValue(subject);
  await endDuring({ backend, close }, 'PublishMailTemplate', () => inWindow('Save').click());
  await poll(() => findTemplate(backend, sampleEmail, subject)).toBeDefined();
  const id = (await findTemplate(backend, sampleEmail, subject)) ?? '';
  // Deletes through the backend, so the client isn't told.
  await backend.requestAs(sampleEmail, 'DeleteMailTemplate', { id });

  const { composeTabs, sdk } = await renderWindow({ backend });
  await poll(() => composeTabs()).toHaveLength(1);
  await page.getByRole('tab', { name: subject }).click();
  await choose('Save as template', /personal template/);
  await inWindow('Save').click();
  await expect.element(templateWindow).not.toBeInTheDocument();
  const next = (await findTemplate(backend, sampleEmail, subject)) ?? '';
  const files = unwrap(await sdk.templateSDK.getTemplateAttachments({ id: next }));
  expect(files).toHaveLength(1);
});

// The same deletion, but within one running client: the lost answer leaves the form open, and its
// next save must create the template anew instead of failing on the missing one.
it('can be saved after a lost response, although its template was deleted since', async () => {
  const { backend } = await startWriting('');
  await choose('Templates', 'View all templates');
  await inWindow('New template').click();
  await nameInput.fill('Month end');
  await backend.control.failNext({ request: 'PublishMailTemplate', failure: 'halfJson' });
  await inWindow('Save').click();
  // Save becomes available again only once the failed attempt is over, so the template can be
  // looked up after that.
  await expect.element(inWindow('Save')).toBeEnabled();
  const id = (await findTemplate(backend, sampleEmail, 'Month end')) ?? '';
  await backend.requestAs(sampleEmail, 'DeleteMailTemplate', { id });
  await inWindow('Save').click();
  await expect.element(inWindow('Use template')).toBeVisible();
  expect(await findTemplate(backend, sampleEmail, 'Month end')).toBeDefined();
});

// The subject comes to 30 times 6, or 180 characters, and serves as the first name of the
// template. The unfinished 'ann@' came with the mail and wasn't typed into the form, so it is
// dropped without a message and only Mei is stored.
it('saves a mail with a long subject and an unfinished address as a template', async () => {
  const cc = [{ email: 'ann@', name: '' }, mei];
  const { backend, sdk } = await startWriting('Hello', {
    defaults: { subject: 'Berth '.repeat(30), cc },
  });
  await choose('Save as template', /personal template/);
  await expect.element(templateText).toMatchTextContent('Hello');
  await inWindow('Save').click();
  await expect.element(templateWindow).not.toBeInTheDocument();
  const id = (await findTemplate(backend, sampleEmail, 'Berth')) ?? '';
  expect(unwrap(await sdk.templateSDK.getTemplateDetail({ id })).message.cc).toMatchObject([mei]);
});

// The body tries to run code in two ways: an image that can't load and has an error handler, and a
// script element. Both would set a flag on the top window, so it is noticed even if the code runs
// inside a frame.
it('keeps scripts out of the preview, the editor and the mail; a closed mail leaves no copy', async () => {
  const { backend, sdk, closeComposeTab } = await startWriting('');
  const body = '<p>Hostile<img src="x:" onerror="top.isOwned = 1"><script>top.isOwned = 1</script>';
  const { templateSDK } = sdk;
  const draft = { type: 'personal', name: 'A trap', message: { body } } as const;
  const { id = '' } = unwrap(await templateSDK.createTemplateDraftByContent(draft));
  unwrap(await templateSDK.publishTemplateDraft({ id }));

  await choose('Templates', 'View all templates');
  await inWindow('Edit').click();
  await expect.element(templateText).toMatchTextContent('Hostile');
  // Looks for the code in the markup itself, since it could be present without having run yet.
  expect(templateText.element().innerHTML).not.toContain('isOwned');
  await inWindow('Back').click();
  await inWindow('Use template').click();
  await expect.element(bodyEditor()).toMatchTextContent('Hostile');
  expect(bodyEditor().element().innerHTML).not.toContain('isOwned');
  expect(Reflect.get(window.top ?? window, 'isOwned')).toBeUndefined();

  // Not awaited, because closing asks a question first and the next line has to answer it.
  void closeComposeTab();
  await button("Don't save").click();
  // The template was applied but the mail never sent, so its copy has to go when the mail is
  // closed.
  await poll(() => countCopies(backend)).toBe(0);
});

// Follows the list through a search, a failed load and a deletion.
it('searches, offers only Delete when images fail, and moves on after deleting', async () => {
  const { backend } = await startWriting('');
  await choose('Templates', 'View all templates');
  await inWindow('Weekly report').click();
  await expect.element(templateWindow.getByText('Operations, weekly report')).toBeVisible();
  expect(await findAccessibilityFaults(templateWindow.element())).toEqual([]);
  await templateWindow.getByRole('textbox', { name: 'Search templates' }).fill('thanks');
  await expect.element(inWindow('Berth request')).not.toBeInTheDocument();
  await templateWindow.getByRole('textbox', { name: 'Search templates' }).fill('');
  await expect.element(templateWindow.getByText('Daniel Osei')).toBeVisible();

  const request = 'GetMailTemplateAttachmentDownloadUrl';
  // Makes the next request for a picture fail, which is the one for Weekly report. The failure has
  // to be set before the click that sends it.
  await backend.control.failNext({ request, failure: { status: 400 } });
  await inWindow('Weekly report').click();
  await expect.element(inWindow('Retry')).toBeVisible();
  // Editing without the pictures could save the template without them, so Edit is missing.
  // Deleting needs no content and stays possible.
  expect(inWindow('Edit').query()).toBeNull();
  await inWindow('Delete template').click();
  await dialogWith('Delete the template “Weekly report”?')
    .getByRole('button', { name: 'Delete' })
    .click();
  // After the deletion another template is shown, recognised by its heading, since the list has an
  // entry of the same name.
  await expect
    .element(templateWindow.getByRole('heading', { name: 'Thanks, will check' }))
    .toBeVisible();
  expect(await findTemplate(backend, sampleEmail, 'Weekly')).toBeUndefined();
});

// Normally a deletion moves on to another template. If the user has already chosen one while the
// request was held, the late answer must not take them away from it.
it('keeps the template that was chosen while the one before was being deleted', async () => {
  const { backend } = await startWriting('');
  const request = 'DeleteMailTemplate';
  await choose('Templates', 'View all templates');
  await inWindow('Weekly report').click();
  await expect.element(templateWindow.getByText('Operations, weekly report')).toBeVisible();
  await backend.control.hold({ request });
  await inWindow('Delete template').click();
  await dialogWith('Delete the template “Weekly report”?')
    .getByRole('button', { name: 'Delete' })
    .click();
  const chosen = templateWindow.getByRole('heading', { name: 'Berth request' });
  await inWindow('Berth request').click();
  await expect.element(chosen).toBeVisible();
  await backend.control.release({ request });
  await expect.element(inWindow('Weekly report')).not.toBeInTheDocument();
  await expect.element(chosen).toBeVisible();
});

// Goes through the whole life of a public template: typed, shared with Finance, then reduced to
// its owner. On the way, each turn back must keep what was entered.
it('shares a new public template with one department, and later with nobody', async () => {
  const { backend } = await startWriting('');
  await choose('Templates', 'View all templates');
  await templateWindow.getByRole('tab', { name: 'Public templates' }).click();
  await inWindow('New template').click();
  await nameInput.fill('Month end');
  await inWindow('Close').click();
  await dialogWith('Discard your changes?').getByRole('button', { name: 'Keep editing' }).click();
  await inWindow('Next').click();
  // The permission page has two Back buttons, one in the header and one in the footer; `last()`
  // takes the footer's.
  await inWindow('Back').last().click();
  await expect.element(nameInput).toHaveValue('Month end');
  await inWindow('Next').click();

  await templateWindow.getByText('Chosen people and departments').click();
  const ownEntry = templateWindow.getByRole('checkbox', { name: /\(you\)/ });
  await expect.element(ownEntry).toBeChecked();
  await expect.element(ownEntry).toBeDisabled();
  await inWindow('Add people or departments').click();
  const finance = page.getByRole('treeitem').filter({ hasText: 'Finance' });
  // The department is hovered before its add button is used.
  await finance.hover();
  await finance.getByRole('button', { name: 'Add the department', exact: true }).click();
  await button('OK').click();
  await expect.element(inWindow('Remove Finance')).toBeVisible();
  await inWindow('Back').last().click();
  // The page was left and opened again, so Finance can only come from the choice that the parent
  // has kept.
  await inWindow('Next').click();
  await expect.element(inWindow('Remove Finance')).toBeVisible();
  expect(await findAccessibilityFaults(templateWindow.element())).toEqual([]);
  await inWindow('Save').click();
  await expect.element(templateWindow.getByText(/^Chosen people.*can use it/)).toBeVisible();
  // Mei finds the template and Jonas doesn't, so the backend itself applies the scope.
  expect(await findTemplate(backend, mei.email, 'Month end', true)).toBeDefined();
  expect(await findTemplate(backend, jonas.email, 'Month end', true)).toBeUndefined();
  expect((await backend.control.countRequests({})).CreateMailTemplate).toBe(1);

  await inWindow('Change').click();
  await inWindow('Remove Finance').click();
  await dialogWith('Remove from the list?').getByRole('button', { name: 'Remove' }).click();
  await inWindow('Back').first().click();
  await dialogWith('Discard your changes?').getByRole('button', { name: 'Keep editing' }).click();
  const request = 'UpdateMailTemplateScope';
  await backend.control.hold({ request });
  await inWindow('Save').click();
  // What is chosen now would miss the request.
  const everyone = templateWindow.getByRole('radio', { includeHidden: true }).first();
  // Looks upwards from a radio button for an inert ancestor. Inert elements drop out of the
  // accessibility tree, which is why the locator includes hidden ones.
  await expect.poll(() => everyone.element().closest('[inert]')).not.toBeNull();
  await backend.control.release({ request });
  // With Finance gone, the partial choice holds only the user. It is saved as a single uid and
  // therefore shown as owner only.
  await expect.element(templateWindow.getByText(/^Only you can use it/)).toBeVisible();
  expect(await findTemplate(backend, mei.email, 'Month end', true)).toBeUndefined();
});

// The copy is looked up as Jonas, who can see it only if it is public and shared with everyone,
// the default for a new template.
it('copies a personal template with its picture to the public ones, and keeps the original', async () => {
  const { backend } = await startWriting('');
  const personalId = await findTemplate(backend, sampleEmail, 'Weekly report');
  await choose('Templates', 'View all templates');
  await inWindow('Weekly report').click();
  await expect.element(templateWindow.getByText('Operations, weekly report')).toBeVisible();
  await inWindow('Copy to the public templates').click();
  await inWindow('Next').click();
  await inWindow('Save').click();
  const findPublic = () => findTemplate(backend, jonas.email, 'Weekly report', true);
  await expect.poll(findPublic).toBeDefined();
  await expect.element(templateWindow.getByText(/^Everyone in your organisation/)).toBeVisible();

  const id = (await findPublic()) ?? '';
  // The picture must be listed as an attachment of the copy itself, not just be mentioned in its
  // body.
  expect(await backend.requestAs(jonas.email, 'ListMailTemplateAttachments', { id })).toMatchObject(
    {
      attachments: [{ name: 'moves.png' }],
    },
  );
  // An unchanged id means that the personal template was neither moved nor replaced.
  expect(await findTemplate(backend, sampleEmail, 'Weekly report')).toBe(personalId);
});
