/*
 * Tests in a browser how the body of a mail is shown and used: links and the questions before
 * them, a delegation button, a confidential mail, and long or plain texts. renderMail shows a mail
 * with a test backend, which can hold requests and record calls, so a test can check what was sent
 * and when. Tests with bothBodyViews run once for each view. The helpers for image names and empty
 * articles are called directly.
 */
import { colleagueEmail, connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { button, outsider, renderMail } from '../reading/testing/renderMail.tsx';
import { bothBodyViews } from '../testing/bothBodyViews.ts';
import { resolveBodyImageFileName } from './images/resolveBodyImageFileName.ts';
import { MailBody } from './MailBody.tsx';
import { unwrapEmptyNestedQuintelArticles } from './unwrapEmptyArticles.ts';

/**
 * The body is in a frame of its own, where locators of the page don't reach.
 */
const inBody = () => page.frameLocator(page.getByTitle('Mail body'));

it.each(bothBodyViews)(
  'in the $view view, opens links of the organisation at once, and others after a warning',
  async ({ options }) => {
    // The second host begins with the organisation's domain but belongs to evil.example, so a
    // comparison of only the start of the host would fail here.
    const body =
      '<a href="https://www.northmere.example/a">Own</a> <a href="https://northmere.example.evil.example/">Other</a>';
    const { backend } = await renderMail({ body }, options);
    // Answers the call without opening a browser; callsOf still lists it.
    backend.handle('shell.openInBrowser', () => undefined);
    const opened = () => backend.callsOf('shell.openInBrowser').flat();

    await inBody().getByText('Own').click();
    await expect.poll(opened).toEqual(['https://www.northmere.example/a']);
    await inBody().getByText('Other').click();
    await expect.element(page.getByRole('dialog', { name: 'Open this link?' })).toBeVisible();
    // Still only the first link: the second must wait for the answer to the question.
    expect(opened()).toHaveLength(1);
    await button('Open link').click();
    await expect.poll(opened).toContain('https://northmere.example.evil.example/');
  },
);

it('lets no key open a link whose check ends late', async () => {
  const backend = await connectTestBackend();
  const features = { enableUrlThreatPolicy: 'true' };
  await backend.control.setPolicy({ email: sampleEmail, features });
  const body = '<a href="https://parcel-notice.example/">A</a> <a href="https://x.example/">B</a>';
  await renderMail({ body }, { backend });
  backend.handle('shell.openInBrowser', () => undefined);

  // The two links lead to different questions, and the keys must do no harm in either.
  for (const [link, question] of [
    ['A', 'This link looks unsafe'],
    ['B', 'Open this link?'],
  ] as const) {
    // Held before the click, so the question can't appear until the user has typed on.
    await backend.control.hold({ request: 'ValidateUrl' });
    await inBody().getByText(link).click();
    // The user goes on before the service responds.
    await userEvent.keyboard('x');
    await backend.control.release({ request: 'ValidateUrl' });
    const dialog = page.getByRole('dialog', { name: question });
    // With the focus on Cancel, a Space or Enter meant for something else closes the question and
    // opens nothing.
    await expect.element(dialog.getByRole('button', { name: 'Cancel' })).toHaveFocus();
    await userEvent.keyboard(' {Enter}{Escape}');
    await expect.element(dialog).not.toBeInTheDocument();
  }
  expect(await backend.callsOf('shell.openInBrowser')).toEqual([]);
});

it.each([
  ['a system account', { email: 'postmaster@northmere.example' }],
  ['a stranger', outsider],
])('runs the delegation button of %s only after a question', async (_name, from) => {
  const backend = await connectTestBackend();
  // The address goes into an HTML attribute, so its ampersand is written as an entity, which the
  // parser turns back.
  const href = `${backend.serviceUrl}/corvane/internalLinks/operateDelegate?applyId=${colleagueEmail}&amp;action=agreed`;
  // The _owner attribute names another mailbox than applyId in the address. The question must name
  // the one from applyId.
  const body = `<a id="delegateConfirmationAccept" _owner="other@x.example" href="${href}">Accept</a>`;
  const { countRequests } = await renderMail({ from, body }, { backend });

  await inBody().getByText('Accept').click();
  const question = page.getByRole('dialog', { name: 'Accept access to another mailbox?' });
  const text = new RegExp(`use the mailbox of ${colleagueEmail}.* is from ${from.email}`);
  await expect.element(question.getByText(text)).toBeVisible();
  // No request before Continue and exactly one after it shows that the answer to the question, not
  // the click in the mail, accepts the access.
  expect(await countRequests('AccountAcceptSelfServiceDelegate')).toBe(0);
  await question.getByRole('button', { name: 'Continue' }).click();
  await expect.element(page.getByText('Accepted')).toBeVisible();
  expect(await countRequests('AccountAcceptSelfServiceDelegate')).toBe(1);
});

it.each(bothBodyViews)(
  'in the $view view, opens a confidential mail with the right password only',
  async ({ options }) => {
    await renderMail({ sample: 'Confidential', folderId: '2' }, options);
    const field = page.frameLocator(page.getByTitle('Mail body')).getByRole('textbox');
    // Takes the keys as well, so that the wrong password is confirmed after a Tab out of the field
    // and the right one by Enter within it.
    const submit = async (password: string, keys: string) => {
      await field.fill(password);
      await userEvent.keyboard(keys);
    };
    await submit('wrong', '{Tab}{Enter}');
    await expect.element(page.getByText(/password/i).last()).toBeVisible();
    await submit('quayside', '{Enter}');
    // Without a frame the expression gives undefined, which toBeNull rejects. The poll therefore
    // ends only when a frame is there and holds no input.
    await expect
      .poll(() => document.querySelector('iframe')?.contentDocument?.querySelector('input'))
      .toBeNull();
  },
);

// A name that ends in another type keeps that ending but gets an image's after it: "run.exe" in a
// JPEG becomes "run.exe.jpg". Spaces around the alt text go, and %20 in an address becomes a
// space.
it.each([
  ['/attachment/download?n=report.png', '', 'report.png'],
  ['https://x.example/a/my%20chart.jpg', 'alt', 'my chart.jpg'],
  ['data:image/png;base64,AA', ' chart ', 'chart.png'],
  ['data:image/jpeg;base64,AA', 'run.exe', 'run.exe.jpg'],
  ['data:image/png.desktop;base64,AA', 'run', 'run.png'],
  ['https://x.example/a?n=setup.exe', '', 'setup.exe.png'],
])('names the image %s with alt "%s" %s', (src, alt, name) => {
  expect(resolveBodyImageFileName({ src, alt, baseUrl: 'https://x.example' })).toBe(name);
});

it('flattens deep empty article wrappers, and keeps their content', () => {
  // The 200 wrappers are never closed, so the helper has to cope with unbalanced tags.
  const html = `${'<article class="quintel-article">'.repeat(200)}<p>Text</p>`;
  const unwrapped = unwrapEmptyNestedQuintelArticles(html);
  expect(unwrapped).toContain('<p>Text</p>');
  // If no article were left, match would give null and the comparison would fail on undefined, so
  // some wrapper has to remain.
  expect(unwrapped.match(/<article/g)?.length).toBeLessThan(100);
});

it('shows the whole text of a mail that is too complex for HTML, and lays out only what is in view', async () => {
  const lines = Array.from({ length: 40_000 }, (_, line) => `Line ${line} of the log`);
  // Combines 4,000 nested elements with 40,000 lines. The link comes last, so its appearance shows
  // that the text is there to its end.
  const body = `${'<div>'.repeat(4000)}${lines.join('<br>')}<br>See https://northmere.example/end`;
  await renderMail({ body });
  const text = () => document.querySelector<HTMLElement>('[data-mail-body="text"]');
  const lastLink = () => text()?.querySelector('a');
  await expect.poll(() => lastLink()?.textContent).toBe('https://northmere.example/end');
  // Each br becomes one line break and the nested elements add none, which makes 40,001 lines with
  // the last one.
  expect(text()?.textContent.split('\n')).toEqual([...lines, `See ${lastLink()?.textContent}`]);
  // With this option, checkVisibility gives false for content that content-visibility: auto skips.
  // The link is in the document, but not laid out.
  expect(lastLink()?.checkVisibility({ contentVisibilityAuto: true })).toBe(false);

  const root = text();
  if (root) getSelection()?.selectAllChildren(root);
  // A selection must cover the skipped lines too, or copying a long mail would lose text.
  expect(`${getSelection()}`).toBe(root?.textContent);
});

it('copies of a plain text only the text, without the colors of the theme', async () => {
  const body = 'Order 4711\n  two chairs, see https://northmere.example/4711';
  await renderFeature(<MailBody body={body} isHtml={false} />);
  // Throws if the body is missing, so root can't be null below.
  const root = document.querySelector('[data-mail-body="text"]') ?? expect.unreachable();
  getSelection()?.selectAllChildren(root);
  await userEvent.copy();
  const pasted: Record<string, string> = {};
  const read = ({ clipboardData }: ClipboardEvent) => {
    // Collects each type on the clipboard, so an additional text/html entry would fail the
    // comparison at the end. The line break and the two spaces of the body must survive as well.
    for (const type of clipboardData?.types ?? [])
      pasted[type] = clipboardData?.getData(type) ?? '';
  };
  // Must be in place before the paste; once removes it afterwards, so it can't affect other tests.
  window.addEventListener('paste', read, { once: true });
  await userEvent.paste();
  expect(pasted).toEqual({ 'text/plain': body });
});
