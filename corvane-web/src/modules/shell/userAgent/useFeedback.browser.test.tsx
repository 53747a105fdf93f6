import { Dropdown } from 'corvane-component';
import i18next from 'i18next';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ErrorMessage } from '#web/components/index.ts';
import { createWindowToasts, useFeedback, type WindowToasts } from './useFeedback.tsx';

async function renderFeedback(windowToasts?: WindowToasts) {
  let latest: ReturnType<typeof useFeedback>['feedback'] | undefined;
  function Host() {
    const { feedback, holders } = useFeedback(windowToasts);
    latest = feedback;
    return holders;
  }
  const { unmount } = await render(<Host />);
  return { ...latest, unmount };
}

it('drops the toast of an operation that outlives the page', async () => {
  const logError = vi.spyOn(console, 'error');
  const { message, unmount } = await renderFeedback();
  await unmount();
  await message?.success('Deleted');
  expect(logError).not.toHaveBeenCalled();
  logError.mockRestore();
});

it('keeps what nobody has read when a page is replaced, and shows what its operations report', async () => {
  const windowToasts = createWindowToasts();
  const { message, unmount } = await renderFeedback(windowToasts);
  void message?.error('Not deleted');
  void message?.warning({ key: 'unsent', content: 'Not sent yet', duration: 0 });
  void message?.loading({ key: 'done', content: 'Working…', duration: 0 });
  void message?.success({ key: 'done', content: 'Done' });
  await expect.element(page.getByText('Done')).toBeVisible();
  await unmount();
  await renderFeedback(windowToasts);
  await expect.element(page.getByText('Not sent yet')).toBeVisible();
  expect(page.getByText('Done').elements()).toEqual([]);
  await page.getByRole('alert').filter({ hasText: 'Not deleted' }).getByRole('button').click();
  await expect.element(page.getByText('Not deleted')).not.toBeInTheDocument();

  void message?.error({ key: 'move', content: 'Not moved', duration: 0 });
  await expect.element(page.getByText('Not moved')).toBeVisible();
  message?.destroy('move');
  await expect.element(page.getByText('Not moved')).not.toBeInTheDocument();
});

it('tells screen readers what only the eye would notice, also for a page that was replaced', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const windowToasts = createWindowToasts();
  const { message, unmount } = await renderFeedback(windowToasts);
  const announced = () => document.querySelector('[aria-live="polite"]')?.textContent;
  message?.announce('Saved');
  expect(announced()).toBe('Saved');
  message?.announce('Saved');
  expect(announced()).toBe('Saved\u00a0');
  // Nobody finds old news in the page, but the same text still has to differ from them.
  vi.advanceTimersByTime(5000);
  expect(announced()).toBe('');
  message?.announce('Saved');
  expect(announced()).toBe('Saved');
  await unmount();
  await renderFeedback(windowToasts);
  message?.announce('figures.pdf: Uploaded');
  expect(announced()).toBe('figures.pdf: Uploaded');
});

it('dismisses a question whose page ends, or has ended before it', async () => {
  const { confirm, unmount } = await renderFeedback();
  const question = { title: 'Delete permanently?', content: '' };
  const open = confirm?.(question);
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await unmount();
  const late = confirm?.(question);
  for (const answer of [open, late]) {
    expect(await answer).toEqual({ isConfirmed: false, isDismissed: true });
  }
});

it("says what happened, and not what a toast's icon looks like", async () => {
  const { message } = await renderFeedback();
  void message?.success('Moved');
  await expect.element(page.getByText('Moved')).toBeVisible();
  expect(page.getByRole('img').elements()).toEqual([]);
});

it('shows a failure once however often it happens, until it is read or closed', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  window.focus();
  const { message } = await renderFeedback();
  const offline = (traceId: string) => (
    <ErrorMessage message="Not moved" code="MOVE_FAILED" traceId={traceId} t={i18next.t} />
  );
  for (const traceId of ['first-trace', 'other-trace']) void message?.error(offline(traceId));
  for (const name of ['Ada', 'Ida', 'Ada']) void message?.warning(`${name} has no address`);
  const shown = () => page.getByRole('alert').elements();
  await expect.poll(shown).toHaveLength(3);

  await page.getByRole('alert').filter({ hasText: 'Ada' }).getByRole('button').click();
  await expect.poll(shown).toHaveLength(2);
  await userEvent.hover(document.body);
  vi.advanceTimersByTime(60_000);
  await expect.poll(shown).toHaveLength(0);
});

it('leaves room for what failures cover: of many, only the latest stay', async () => {
  const { message } = await renderFeedback();
  // One that only the user closes keeps its place.
  void message?.warning({ key: 'unsent', content: 'Not sent yet', duration: 0 });
  for (const name of ['Ada', 'Ida', 'Mei', 'Jo']) void message?.error(`${name} has no address`);
  const texts = () =>
    page
      .getByRole('alert')
      .elements()
      .map(({ textContent }) => textContent);
  const latest = ['Ida', 'Mei', 'Jo'].map((name) => `${name} has no address`);
  await expect.poll(texts).toEqual(['Not sent yet', ...latest]);
});

it('closes a toast that is shown again while it fades out', async () => {
  const { message } = await renderFeedback();
  const toast = { content: 'Moved', key: 'move', duration: 0.1 };
  const showAgain = new Promise<void>((resolve) => {
    const observer = new MutationObserver(() => {
      if (!document.querySelector('.ant-message-notice[class*="leave"]')) return;
      observer.disconnect();
      void message?.success(toast);
      resolve();
    });
    observer.observe(document.body, { subtree: true, attributeFilter: ['class'] });
  });
  void message?.success(toast);
  await showAgain;
  await expect.poll(() => document.querySelectorAll('.ant-message-notice')).toHaveLength(0);
});

it('removes a toast that is closed before it has become visible', async () => {
  const { message } = await renderFeedback();
  const key = 'working';
  const notices = () => document.querySelectorAll('.ant-message-notice');
  const isAdded = new Promise<void>((resolve) => {
    const observer = new MutationObserver(() => {
      if (notices().length === 0) return;
      observer.disconnect();
      resolve();
    });
    observer.observe(document.body, { subtree: true, childList: true });
  });
  void message?.loading({ key, content: 'Working…', duration: 0 });
  await isAdded;
  message?.destroy(key);
  await expect.poll(notices).toHaveLength(0);
});

it('shows a toast that stays below a menu that the user opens', async () => {
  const { message } = await renderFeedback();
  void message?.warning({ content: 'Change your time zone?', duration: 0 });
  await expect.element(page.getByText('Change your time zone?')).toBeVisible();
  const choose = vi.fn();
  const items = ['Folders', 'Tags', 'Filters'].map((label) => ({ key: label, label }));
  await render(
    <Dropdown trigger={['click']} menu={{ items, onClick: ({ key }) => choose(key) }}>
      <button type="button" style={{ position: 'fixed', bottom: 0, left: 8 }}>
        Show
      </button>
    </Dropdown>,
  );
  await page.getByRole('button', { name: 'Show' }).click();
  await page.getByRole('menuitem', { name: 'Tags' }).click({ timeout: 5000 });
  expect(choose).toHaveBeenCalledWith('Tags');
});

it('lets clicks through to what a toast covers, unless it has buttons', async () => {
  const { message } = await renderFeedback();
  const clicked: string[] = [];
  const flag = (
    <button type="button" style={{ position: 'fixed', inset: '40px 0 auto', height: 80 }}>
      Flag
    </button>
  );
  const { container } = await render(flag);
  container.addEventListener('click', () => clicked.push('Flag'));
  const undo = (
    <button key="undo" type="button" onClick={() => clicked.push('Undo')}>
      Undo
    </button>
  );
  void message?.loading({ key: 'flag', content: 'Saving…', duration: 0 });
  await expect.element(page.getByText('Saving…')).toBeVisible();
  await page.getByRole('button', { name: 'Flag' }).click({ timeout: 5000 });
  void message?.success({ key: 'flag', content: [<b key="text">Saved</b>, undo], duration: 600 });
  await page.getByText('Saved').click({ timeout: 5000 });
  await page.getByRole('button', { name: 'Undo' }).click({ timeout: 5000 });
  expect(clicked).toEqual(['Flag', 'Undo']);
});

it('leaves the buttons at the bottom of a pop-up free, also when a failure gets a longer text', async () => {
  const { message } = await renderFeedback();
  const send = vi.fn();
  await render(
    <button
      type="button"
      style={{ position: 'fixed', bottom: 28, left: 200, height: 32 }}
      onClick={send}
    >
      Send
    </button>,
  );
  const key = 'flag';
  void message?.error({ key, content: 'Not flagged' });
  await expect.element(page.getByText('Not flagged')).toBeVisible();
  const longText = 'Die Nachricht konnte nicht gekennzeichnet werden. '.repeat(5).trim();
  void message?.error({ key, content: longText });
  await expect.element(page.getByText(longText)).toBeVisible();
  await page.getByRole('button', { name: 'Send' }).click({ timeout: 5000 });
  expect(send).toHaveBeenCalledOnce();
});

it('keeps failures with long texts inside the window, where they can be closed', async () => {
  const { message } = await renderFeedback();
  const names = ['Ada', 'Ida', 'Mei'];
  for (const name of names) void message?.error(`${name} ${'has no address. '.repeat(300)}`);
  for (const name of names) {
    const toast = page.getByRole('alert').filter({ hasText: name });
    await expect.element(toast.getByRole('button')).toBeInViewport({ ratio: 1 });
  }
});
