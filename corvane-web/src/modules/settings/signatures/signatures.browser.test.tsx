/*
 * Tests the settings page for signatures in a real browser, and the image conversion beneath it on
 * plain strings. The page tests render the settings against a test backend, act through the
 * helpers of `renderSettings`, and then check both what is shown and what the backend or the SDK
 * holds. Tests of a sudden end render a second time on the backend of the first, so that stored
 * signatures carry over. Tests of a slow editor hold back its code until they release it.
 */
import { err, ok } from 'corvane-err-utils';
import { SignatureDefaultType } from 'corvane-interface';
import { sampleEmail, unwrap } from 'corvane-testing/browser';
import {
  delayView,
  endDuring,
  findAccessibilityFaults,
  whenFormsKept,
} from 'corvane-testing/feature';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { richEditor } from '#web/modules/editor/index.ts';
import {
  button,
  checkbox,
  dialog,
  failNext,
  gone,
  poll,
  renderSettings,
  row,
  shown,
  text,
  textbox,
} from '../testing/renderSettings.tsx';
import {
  resolveSignatureImages,
  restoreSignatureImageSources,
  validateSignatureImage,
} from './signatureImages.ts';

const editor = () => page.getByRole('textbox', { name: 'Signature' });
/**
 * Stands in for the check of the accessor: sources under `/own` belong to the account, and
 * `/foreign` does not.
 */
const isEmbeddedAttachmentSrc = (src: string) => src.startsWith('/own');

it('inlines each of the account’s images once, and restores those that the user left', async () => {
  const resolveImage = vi.fn(async (src: string) => ok(`data:${src}`));
  const html = '<img src="/own1"><img src="/own1"><img src="/own2"><img src="/foreign">';
  const prepared = unwrap(
    await resolveSignatureImages({ html, isEmbeddedAttachmentSrc, resolveImage }),
  );
  // Four images have three distinct sources, and two of those are the account's own, hence two
  // calls.
  expect(resolveImage).toHaveBeenCalledTimes(2);
  expect(prepared.html).toBe(html.replaceAll('/own', 'data:/own'));
  // The user has replaced the second image. `data:new` is not in the map, so restoring leaves it
  // as it is, while both uses of `/own1` get their stored URL back.
  const edited = prepared.html.replace('data:/own2', 'data:new');
  expect(restoreSignatureImageSources(edited, prepared.imageSources)).toBe(
    html.replace('/own2', 'data:new'),
  );
});

it('fails as a whole with the first failing image, and leaves other markup untouched', async () => {
  // Each failure carries its source as the code, which shows below whose error came through.
  const resolveImage = async (src: string) => err({ code: src, reason: '' });
  const resolve = (html: string) =>
    resolveSignatureImages({ html, isEmbeddedAttachmentSrc, resolveImage });
  expect((await resolve('<img src="/own1"><img src="/own2">')).value).toMatchObject({
    code: '/own1',
  });
  expect(unwrap(await resolve('<P>Hi<IMG src=/foreign>')).html).toBe('<P>Hi<IMG src=/foreign>');
});

it('refuses a resource that is no image, and stops when cancelled', async () => {
  const signInPage = 'data:text/html,<p>Sign in</p>';
  const decoded = await validateSignatureImage(signInPage, new AbortController().signal);
  expect(decoded.value).toMatchObject({ code: 'signature-image-decode-failed' });
  // The signal is aborted before the call, so the answer comes without an attempt to decode.
  const cancelled = await validateSignatureImage(signInPage, AbortSignal.abort());
  expect(cancelled.value).toMatchObject({ code: 'signature-conversion-aborted' });
});

it('shows the personal signatures when those of the organisation fail to load', async () => {
  await renderSettings('signature', {
    prepare: (backend) => failNext(backend, 'GetBusinessSignatureList'),
  });
  await shown(button('Retry'));
  await shown(row('Full'));
  const organisationRow = row('Northmere');
  // Checked after a personal signature is visible, since a list that has not loaded would lack
  // this row, too.
  await expect.element(organisationRow).not.toBeInTheDocument();
  // `failNext` refuses a single request unless told otherwise, so this second attempt succeeds.
  await button('Retry').click();
  await shown(organisationRow);
  await gone(button('Retry'));
});

it('brings back a signature whose dialog ended without warning, until it is saved', async () => {
  // Nothing here advances the faked intervals, so work that relies on `setInterval` does not run,
  // while `setTimeout` keeps real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  // Runs after a failure as well, so that the faked intervals do not leak into the next test.
  onTestFinished(() => void vi.useRealTimers());
  const { sdk, backend, close } = await renderSettings('signature');
  await button('Create a signature').click();
  await textbox('Name').fill('Harbour');
  await editor().click();
  await userEvent.keyboard('Fair winds');
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/html', '<table><tbody><tr><td>Pier 2</td></tr></tbody></table>');
  // The event has to bubble to reach a listener on an ancestor, and to be cancelable for
  // `preventDefault` to have an effect.
  const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  editor().element().dispatchEvent(paste);
  // Waits until the form is kept before the client is closed, as closing earlier could lose the
  // last input. The `s` flag lets the pattern span line breaks.
  await whenFormsKept(sdk, [
    { subject: 'Harbour', htmlContent: expect.stringMatching(/Fair winds.*Pier 2/s) },
  ]);
  close();

  const next = await renderSettings('signature', { backend });
  await button('Create a signature').click();
  await expect.element(textbox('Name')).toHaveValue('Harbour');
  await expect.element(editor()).toMatchTextContent('Fair winds');
  await button('Save', dialog()).click();
  await shown(row('Harbour'));
  // A successful save must also drop the kept form, or it would come back in the next dialog.
  await whenFormsKept(next.sdk, []);
  const { dataList } = await backend.requestAs(
    sampleEmail,
    'SettingGeneralGetSignatureExtList',
    {},
  );
  const saved = dataList?.find(({ subject }) => subject === 'Harbour')?.content;
  expect(saved).toContain('Pier 2');
  // The page also has the box in which a wide table scrolls.
  expect(saved).not.toContain('corvane-table-scroll');
});

// The field that is not edited has to end as the other device wrote it. An edited name gives
// “Harbour” with “Changed elsewhere”, an edited text gives “Brief” with “Fair winds”.
it.each([
  { edited: 'name', name: 'Harbour', text: 'Changed elsewhere' },
  { edited: 'text', name: 'Brief', text: 'Fair winds' },
])(
  'brings back only the $edited that was edited of a signature, which another device has changed since',
  async ({ edited, name, text: keptText }) => {
    const { sdk, backend, close } = await renderSettings('signature');
    await button('Edit', row('Short')).click();
    await expect.element(editor()).toMatchTextContent('Best');
    if (edited === 'name') await textbox('Name').fill(name);
    else await editor().fill(keptText);
    const htmlContent = expect.stringContaining(keptText);
    // Holds just the edited field. The other one is left out, so that it can be taken from the
    // stored signature later.
    const kept = edited === 'name' ? { subject: name } : { htmlContent };
    await whenFormsKept(sdk, [kept]);
    close();

    const readSignatures = async () =>
      (await backend.requestAs(sampleEmail, 'SettingGeneralGetSignatureExtList', {})).dataList;
    // Looked up while the signature is still called “Short”. The request below renames it to
    // “Brief”, so the last check finds it by this id.
    const id = (await readSignatures())?.find(({ subject }) => subject === 'Short')?.id;
    const content = '<p>Changed elsewhere</p>';
    // Goes straight to the backend after the client has closed, as a save from another device
    // would.
    await backend.requestAs(sampleEmail, 'SettingGeneralSaveSignatureExt', {
      signature: JSON.stringify({ id, subject: 'Brief', html: true, content }),
      defaultTypesChecked: '[]',
    });

    const next = await renderSettings('signature', { backend });
    await button('Edit', row('Brief')).click();
    await expect.element(textbox('Name')).toHaveValue(name);
    await expect.element(editor()).toMatchTextContent(keptText);
    // The restored form can end without warning, too.
    await checkbox('Use for new mail').click();
    // The new choice has to join the field kept before the restart, not replace it.
    await whenFormsKept(next.sdk, [{ ...kept, defaultApplyToType: { isNewDefault: true } }]);
    await button('Save', dialog()).click();
    await whenFormsKept(next.sdk, []);
    const saved = (await readSignatures())?.find((signature) => signature.id === id);
    expect(saved).toMatchObject({ subject: name, content: htmlContent });
  },
);

it('has one signature after a sudden end while it was saved, whose form is changed and saved again', async () => {
  const first = await renderSettings('signature');
  await button('Create a signature').click();
  await textbox('Name').fill('Harbour');
  await editor().click();
  await userEvent.keyboard('Fair winds');
  const save = () => button('Save', dialog()).click();
  // The row found after the next render shows that the backend stored the signature, although the
  // first client ended during the request and its form was still kept.
  await endDuring(first, 'SettingGeneralSaveSignatureExt', save);

  const { sdk } = await renderSettings('signature', { backend: first.backend });
  await shown(row('Harbour'));
  await button('Create a signature').click();
  await expect.element(textbox('Name')).toHaveValue('Harbour');
  await textbox('Name').fill('Harbour office');
  await save();
  await shown(row('Harbour office'));
  // `row` matches part of the text, so “Harbour” also finds “Harbour office”. A single match means
  // that the second save renamed the stored signature and did not create another.
  await poll(() => row('Harbour').elements()).toHaveLength(1);
  await whenFormsKept(sdk, []);
});

it('creates the default for new mail, keeping the input through a refusal', async () => {
  const { sdk, backend } = await renderSettings('signature');
  await button('Create a signature').click();
  await editor().click();
  await userEvent.keyboard('Fair winds');
  await checkbox('Use for new mail').click();
  expect(await findAccessibilityFaults(dialog().element())).toEqual([]);
  // The first Escape asks about the unsaved input instead of closing the dialog, and “Keep
  // editing” returns to it.
  await userEvent.keyboard('{Escape}');
  await shown(text(/Unsaved changes will be lost/));
  await button('Keep editing', dialog()).click();
  await gone(text(/Unsaved changes will be lost/));
  await button('Save').click();
  await shown(text('Give the signature a name.'));

  // The spaces around the name must be gone after saving, as the label looked up below has none
  // inside its quotes.
  await textbox('Name').fill(' Nautical ');
  // Set after the attempt without a name, so that it meets the next press of Save. The press after
  // that succeeds with the same input.
  await failNext(backend, 'SettingGeneralSaveSignatureExt');
  await button('Save').click();
  await shown(text(/Couldn't create a signature/));
  await button('Save').click();
  await expect.element(checkbox('Use “Nautical” for new mail')).toBeChecked();
  // There is one default for new mail, so the new signature takes it from “Full”.
  await expect.element(checkbox('Use “Full” for new mail')).not.toBeChecked();
  const signature = unwrap(
    await sdk.settingsSDK.getDefaultSignatureContent(SignatureDefaultType.New),
  );
  expect(signature?.content).toContain('Fair winds');
});

// The flags are `isNew` and `isBackInName`. They decide whether the dialog starts empty, and where
// the focus is when the editor arrives.
it.each([
  ['who clicks into its place', true, false],
  ['who is back in the name by then', true, true],
  ['who is back in the name of a stored signature by then', false, true],
])('hands an editor that loads late the words of a user %s', async (_, isNew, isBackInName) => {
  // The editor's code is held back until `loadCode` is called. Until then, an element with the
  // role `status` takes its place and the typing meant for it.
  const loadCode = await delayView(richEditor);
  await renderSettings('signature');
  await (isNew ? button('Create a signature') : button('Edit', row('Short'))).click();
  await expect.element(textbox('Name')).toHaveFocus();
  // A stored signature already has this name, so both kinds reach “Shorter” with the “er” typed
  // below.
  if (isNew) await userEvent.keyboard('Short');
  await userEvent.click(dialog().getByRole('status'));
  await userEvent.keyboard('Fair');
  await textbox('Name').click();
  await userEvent.keyboard('er');
  await userEvent.click(dialog().getByRole('status'));
  // Continues the “Fair” typed before the detour to the name, so the editor has to receive “Fair
  // winds” as one text.
  await userEvent.keyboard(' winds');
  if (isBackInName) await textbox('Name').click();
  // It would be saved without these words.
  await expect.element(button('Save', dialog())).toBeDisabled();
  loadCode();
  await expect.element(button('Save', dialog())).toBeEnabled();
  await expect.element(editor()).toMatchTextContent(/^Fair winds/);
  // Shows where the focus is after loading: the mark lands in the name as “Shorter!”, or in the
  // editor after “Fair winds”.
  await userEvent.keyboard('!');
  await expect.element(textbox('Name')).toHaveValue(isBackInName ? 'Shorter!' : 'Shorter');
  await expect.element(editor()).toMatchTextContent(isBackInName ? /^Fair winds/ : /^Fair winds!/);
});

it.each([
  { when: 'during', close: () => button('Cancel', dialog()).click() },
  { when: 'after', close: () => userEvent.keyboard('{Escape}') },
])(
  'asks before it discards words for an editor that loads $when the question',
  async (question) => {
    const loadCode = await delayView(richEditor);
    await renderSettings('signature');
    await button('Create a signature').click();
    await userEvent.click(dialog().getByRole('status'));
    await userEvent.keyboard('Fair winds');
    await question.close();
    await shown(text(/Unsaved changes will be lost/));
    if (question.when === 'during') {
      loadCode();
      await expect.element(editor()).toBeInTheDocument();
    }
    // Escape answers the question by going back to the dialog, so the words must survive it.
    await userEvent.keyboard('{Escape}');
    await gone(text(/Unsaved changes will be lost/));
    // In the “after” case the editor's code is released here, once the question is gone.
    loadCode();
    await expect.element(editor()).toHaveTextContent('Fair winds');
  },
);

it('edits, makes default and deletes a signature; an untouched one is not saved', async () => {
  const { sdk, countRequests } = await renderSettings('signature');
  const readReply = async () =>
    unwrap(await sdk.settingsSDK.getDefaultSignatureContent(SignatureDefaultType.ReplyAndForward))
      ?.content;
  await button('Edit', row('Short')).click();
  await expect.element(editor()).toMatchTextContent('Best');
  await button('Save').click();
  await gone(dialog());
  // Saving without a change closes the dialog and sends no request.
  expect(await countRequests('SettingGeneralSaveSignatureExt')).toBe(0);

  await button('Edit', row('Short')).click();
  await button('HTML source').click();
  await dialog().getByRole('textbox').last().fill('<p>Cheers</p>');
  await button('Save').click();
  await gone(dialog());
  // “Short” is the default for replies, so its new content is found through that default as well.
  expect(await readReply()).toContain('Cheers');

  await checkbox('Use “Full” for replies and forwards').click();
  await expect.poll(readReply).toContain('Kind regards');
  await button('Delete', row('Full')).click();
  await button('Delete', dialog()).click();
  await gone(row('Full'));
  // Deleting the default leaves replies without one. The default does not fall back to “Short”,
  // which had it before.
  expect(await readReply()).toBeUndefined();
});

it('shows at once which signature is the default, and lets the last press count', async () => {
  const { backend, sdk, countRequests } = await renderSettings('signature');
  const request = 'SettingGeneralSetSignatureStatusExt';
  const [full, short] = ['Full', 'Short'].map((name) => checkbox(`Use “${name}” for new mail`));
  // Both locators exist at run time; the check narrows the types of the destructured elements.
  if (!full || !short) throw new Error('No signatures');
  // With the answers held back, the checks up to the release see what the page shows on its own.
  await backend.control.hold({ request });
  await short.click();
  await expect.element(short).toBeChecked();
  await expect.element(full).not.toBeChecked();
  await full.click();
  await expect.element(full).toBeChecked();
  await full.click();
  await expect.element(full).not.toBeChecked();
  await expect.element(short).not.toBeChecked();
  await backend.control.release({ request });
  // The three presses send three requests: “Short” on, “Full” on, “Full” off. The last one counts,
  // so no default remains.
  await poll(() => countRequests(request)).toBe(3);
  const { settingsSDK } = sdk;
  await expect
    .poll(async () =>
      unwrap(await settingsSDK.getDefaultSignatureContent(SignatureDefaultType.New)),
    )
    .toBeUndefined();
  await expect.element(short).not.toBeChecked();
});

it('keeps the list in place while it is refreshed', async () => {
  const { sdk, countRequests } = await renderSettings('signature');
  await shown(checkbox('Use “Full” for new mail'));
  // Keeps the element itself rather than a locator, which would also find a box rendered anew. It
  // stays connected only if the refresh did not replace it.
  const box = checkbox('Use “Full” for new mail').element();
  const countLoads = () => countRequests('SettingGeneralGetSignatureExtList');
  const loads = await countLoads();
  sdk.eventBus.emit('MailIncrementUpdate', { refreshSignatures: true });
  await poll(countLoads).toBe(loads + 1);
  expect(box.isConnected).toBe(true);
});
