import { sampleEmail as email } from 'corvane-testing/node';
import { atMost, type Figure } from '../support/figure.ts';
import { withDesktop } from '../support/withDesktop.ts';

const files = 20_000;

/** Scrolls the built application through one large drive folder, which loads page by page. */
export function measureDriveList(): Promise<Figure[]> {
  return withDesktop(({ service, inClient }) => {
    const folderId = service.control.fillDrive({ email, folderName: 'Logs', files });
    return inClient(async (page) => {
      await page.evaluate((id) => {
        location.hash = `/drive?driveType=NetDisk&folderId=${id}`;
      }, folderId);
      await page.getByText('Log 00001.txt').waitFor();
      const durations = await page.getByRole('grid').evaluate(async (grid, lastName) => {
        const measured: number[] = [];
        const observer = new PerformanceObserver((tasks) => {
          measured.push(...tasks.getEntries().map((task) => task.duration));
        });
        observer.observe({ type: 'longtask' });
        while (!grid.textContent.includes(lastName)) {
          grid.scrollTop += grid.clientHeight;
          await new Promise(requestAnimationFrame);
        }
        observer.disconnect();
        return measured;
      }, `Log ${files}.txt`);
      const longest = Math.max(0, ...durations);
      return [
        {
          figure: 'Scrolling through 20,000 files a screen per frame, tasks above 50 ms',
          value: longest ? `${durations.length}, the longest ${longest} ms` : 'none',
          aim: atMost(longest, 50, 'ms'),
        },
      ];
    }, 2000);
  });
}
