import { connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { previewTabConfig } from '#web/service/tabs/index.ts';

it('previews and downloads an attachment, and says why another cannot be shown', async () => {
  const backend = await connectTestBackend();
  const from = { email: 'ann@hollin.example' };
  const mailId = await backend.control.receiveMail({
    email: sampleEmail,
    from,
    subject: 'Chart',
    fileNames: ['chart.png'],
  });
  await renderMainWindow({
    backend,
    url: '/attachment-preview/!',
    bridge: { 'downloadFile.downloadAttachment': () => new Promise(() => undefined) },
  });
  await expect.element(page.getByText(/PREVIEW_DECODE_ATTACHMENT_INFO_FAILED/)).toBeVisible();

  const open = (attachmentId: string) =>
    previewTabConfig
      .openTab({ props: { attachmentSourceInfo: { type: 'mail', mailId, attachmentId } } })
      .focus();
  open('9');
  await expect.element(page.getByText('This attachment no longer exists.')).toBeVisible();

  const failure = { status: 400 };
  await backend.control.failNext({ request: 'PreviewGetPreviewMeta', failure, times: 2 });
  open('1');
  await expect.element(page.getByRole('tab', { name: 'chart.png', selected: true })).toBeVisible();
  await expect.element(page.getByText("The preview couldn't be loaded.")).toBeVisible();
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(page.getByRole('button', { name: 'Rotate' })).toBeVisible();
  await page.getByRole('button', { name: 'Download' }).click();
  await expect
    .poll(() => backend.callsOf('downloadFile.downloadAttachment'))
    .toEqual([
      [sampleEmail, expect.stringContaining('attachmentId=1'), 'chart.png', expect.any(String)],
    ]);
});

it('prints for a user who waits, and offers it to one who has gone elsewhere', async () => {
  const backend = await connectTestBackend();
  const from = { email: 'ann@hollin.example' };
  const mail = { email: sampleEmail, from, subject: 'Tides', fileNames: ['tides.txt'] };
  const mailId = await backend.control.receiveMail(mail);
  await renderMainWindow({ backend });
  const attachmentSourceInfo = { type: 'mail', mailId, attachmentId: '1' } as const;
  previewTabConfig.openTab({ props: { attachmentSourceInfo } }).focus();
  const tab = page.getByRole('tab', { name: 'tides.txt' });

  const print = vi.fn(() => tab.element().ariaSelected);
  function replacePrint({ target }: Event) {
    if (!(target instanceof HTMLIFrameElement && target.srcdoc)) return;
    Object.assign(target.contentWindow ?? {}, { print });
  }
  document.addEventListener('load', replacePrint, true);
  onTestFinished(() => document.removeEventListener('load', replacePrint, true));
  const request = '/preview/rendition';
  const button = page.getByRole('button', { name: 'Print' });
  async function printWhile(act: () => Promise<void>) {
    await expect.element(button).toBeEnabled();
    await backend.control.hold({ request });
    await button.click();
    await act();
    await backend.control.release({ request });
  }

  await printWhile(() => button.click());
  await expect.poll(() => print).toHaveBeenCalledOnce();

  const refresh = page.getByRole('button', { name: 'Refresh' });
  const toast = page.getByText('tides.txtPrint');
  await refresh.click();
  await printWhile(() => page.getByRole('tab').first().click());
  await expect.element(toast).toBeVisible();
  await tab.click();
  await refresh.click();
  await expect.element(toast).not.toBeInTheDocument();

  await printWhile(() => page.getByRole('tab').first().click());
  await toast.getByRole('button', { name: 'Print' }).click();
  await expect.poll(() => print).toHaveBeenCalledTimes(2);
  expect(print).toHaveLastReturnedWith('true');
  await expect.element(button).toHaveAttribute('aria-busy', 'false');
});

it("opens from the preview of a mail's attachment", async () => {
  const backend = await connectTestBackend();
  const from = { email: 'ann@hollin.example' };
  const mail = { email: sampleEmail, from, subject: 'Crane plans', fileNames: ['plan.png'] };
  await backend.control.receiveMail(mail);
  await renderMainWindow({ backend });
  await page.getByText('Crane plans').first().click();
  await page.getByRole('button', { name: /^plan\.png/ }).click();
  const dialog = page.getByRole('dialog', { name: 'File preview' });
  await dialog.getByRole('button', { name: 'Open in a new tab' }).click();
  await expect.element(page.getByRole('tab', { name: 'plan.png', selected: true })).toBeVisible();
  expect(dialog.query()).toBeNull();
});
