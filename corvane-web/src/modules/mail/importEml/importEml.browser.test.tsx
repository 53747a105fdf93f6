import { renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useCoreSDK } from '#web/hooks/index.ts';
import { listOnService } from '../testing/mailbox.ts';
import { useImportEmlSelectFileModal } from './index.ts';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const summary = page.getByRole('dialog').getByRole('status');
const createEml = (number: number) =>
  new File([`From: a@b.example\r\nSubject: Old ${number}\r\n\r\nHello`], `${number}.eml`);

async function openImport(files: File[]) {
  function Opener() {
    const { mailSDK } = useCoreSDK();
    const { contextHolder, importMultipyEmlFile } = useImportEmlSelectFileModal({
      importEmlFile: (file) => mailSDK.importEmlFile({ folderId: '2', file }),
    });
    return (
      <>
        <input type="button" value="Import" onClick={() => importMultipyEmlFile({ files })} />
        {contextHolder}
      </>
    );
  }
  const { backend } = await renderFeature(<Opener />);
  await button('Import').click();
  const getImported = async () =>
    (await listOnService(backend, { folderId: '2' }))
      .flatMap(({ subject }) => /^Old (\d+)$/.exec(subject)?.[1] ?? [])
      .sort();
  return { backend, getImported };
}

it('imports the ticked files, reports the failed ones, and retries only those', async () => {
  const files = [...[1, 2, 3, 4, 5].map(createEml), new File(['\0'], 'broken.eml')];
  const { backend, getImported } = await openImport(files);
  await page.getByRole('checkbox', { name: '5.eml' }).click();
  await backend.control.failNext({ request: 'MailImportEmlFile', failure: { status: 500 } });
  await button('OK').click();
  await expect.element(summary).toMatchTextContent(/finished\. 2 files couldn't be imported/);

  await button('Retry').click();
  await expect.element(summary).toMatchTextContent(/1 file couldn't be imported/);
  expect(await getImported()).toEqual(['1', '2', '3', '4']);
  await page.getByText('Failed').hover();
  await expect.element(page.getByRole('tooltip')).toMatchTextContent(/not a mail/);

  await userEvent.keyboard('{Escape}');
  await button('Close').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

it('stops an import, of which quitting asks, and goes on without importing a file twice', async () => {
  const numbers = [1, 2, 3, 4, 5, 6, 7, 8, 9];
  const { backend, getImported } = await openImport(numbers.map(createEml));
  await backend.control.hold({ request: 'MailImportEmlFile' });
  const getQuestion = () => backend.callsOf('currentWindow.setUnfinishedWork').at(-1)?.[0];
  await button('OK').click();
  await expect.poll(getQuestion).toMatch(/^Import \.eml files: still in progress/);
  // For the next start, if the application ends now.
  const remaining = 'Unfinished (9): “1.eml”, “2.eml”, “3.eml”, …';
  expect(Object.values(localStorage).join()).toContain(remaining);
  await button('Stop').click();
  await backend.control.reset({});
  await expect.element(summary).toMatchTextContent(/stopped/);
  await expect.poll(getQuestion).toBe('');
  expect((await getImported()).length).toBeLessThan(9);

  await button('Retry').click();
  await expect.element(summary).toHaveTextContent('9 mails imported');
  expect(await getImported()).toEqual(numbers.map(String));
});
