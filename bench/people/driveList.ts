/*
 * Fills a drive folder in the service, opens it through the address hash and scrolls its grid to
 * the last file.
 */
import { sampleEmail as email } from 'corvane-testing/node';
import type { Figure } from '../support/figure.ts';
import { withDesktop } from '../support/withDesktop.ts';
import { measureScrolling } from './measureScrolling.ts';

const files = 20_000;

/** Scrolls the built application through one large drive folder, which loads page by page. */
export function measureDriveList(): Promise<Figure[]> {
  return withDesktop(({ service, inClient }) => {
    const folderId = service.control.fillDrive({ email, folderName: 'Logs', files });
    return inClient(async (page) => {
      await page.evaluate((id) => {
        location.hash = `/drive?driveType=NetDisk&folderId=${id}`;
      }, folderId);
      // Scrolling starts once the first file is shown. The last number already has five digits, so
      // it needs no zeros in front.
      await page.getByText('Log 00001.txt').waitFor();
      return [await measureScrolling(page.getByRole('grid'), '20,000 files', `Log ${files}.txt`)];
    }, 2000);
  });
}
