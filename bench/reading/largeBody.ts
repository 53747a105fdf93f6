/*
 * Builds a mail with a huge table and times how soon its body appears after the click on its row.
 * The clock runs inside the page, so the traffic between the test and the browser isn't counted.
 * The table's cells mark the first text, and the paragraph behind the table marks the end of the
 * body.
 */
import type { Page } from 'playwright-core';
import { duration, type Figure } from '../support/figure.ts';

const rowCount = 2000;
const columnCount = 10;

/** 2 MB of HTML in 20,000 cells, styled one by one as spreadsheets export them. */
export function buildLargeBody(): string {
  const style = 'border:1px solid #c9ced6;padding:2px 6px;font-size:12px;text-align:right';
  const rows = Array.from({ length: rowCount }, (_, row) => {
    const cells = Array.from(
      { length: columnCount },
      (_, column) => `<td style="${style}">NMRU ${row} / ${column}</td>`,
    );
    return `<tr>${cells.join('')}</tr>`;
  });
  return `<p>All containers of the month:</p><table>${rows.join('')}</table><p id="end">End</p>`;
}

export async function measureLargeBody(page: Page, mailId: string): Promise<Figure[]> {
  await page.locator(`[data-mail-id="${mailId}"]`).waitFor();
  const [firstText, whole] = await page.evaluate(async (id) => {
    const start = performance.now();
    async function timeUntilPainted(selector: string) {
      // Looks once per frame, and also copes with a card or iframe that doesn't exist yet.
      do await new Promise(requestAnimationFrame);
      while (
        !document
          .querySelector<HTMLIFrameElement>(`[data-mail-card="${id}"] iframe`)
          ?.contentDocument?.querySelector(selector)
      );
      await new Promise((resolve) => setTimeout(resolve));
      return performance.now() - start;
    }
    document.querySelector<HTMLElement>(`[data-mail-id="${id}"]`)?.click();
    // Both times count from the click, so the second includes the first.
    return [await timeUntilPainted('td'), await timeUntilPainted('#end')] as const;
  }, mailId);
  // An open mail would be restored at the next start.
  await page
    .getByRole('region', { name: 'Reading pane' })
    .getByRole('button', { name: 'Close' })
    .click();
  const figure = duration('2 MB body with 20,000 cells, first text', firstText, 500);
  return [{ ...figure, value: `${figure.value} (all of it after ${Math.round(whole)} ms)` }];
}
