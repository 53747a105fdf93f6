/*
 * Measures how much CPU time a page spends on a large paste. The sheet is built once as a string
 * when the module loads, handed into the page, and dispatched there as a synthetic paste event on
 * the body of the editor's frame. The cost is the difference between two readings of the caller's
 * `readCpu`.
 */
import type { Page } from 'playwright-core';

const rows = 1000;
const columns = 10;

const cell = '<td class="xl65" height="20" align="right">1,200</td>';
const row = `<tr height="20" style="height:15.0pt">${cell.repeat(columns)}</tr>`;
const sheet = `<html><head><meta name="ProgId" content="Excel.Sheet"><style>
  td { padding-top: 1px; color: black; font: 11.0pt Calibri; border: none; white-space: nowrap }
  .xl65 { vertical-align: bottom; mso-number-format: General }</style></head><body>
  <table style="border-collapse:collapse;width:480pt"><colgroup><col width="64" span="10"></colgroup>
  ${row.repeat(rows)}</table></body></html>`;

/**
 * Pastes 10,000 cells into an empty classic editor, as a spreadsheet puts them on the clipboard.
 * Returns the CPU time until they are laid out.
 */
export async function pasteSheet(page: Page, readCpu: () => Promise<number>): Promise<number> {
  await page.evaluate(() => mountEditor('<div><br></div>', false, 'classic'));
  const start = await readCpu();
  await page.evaluate(
    async ({ html, cells }) => {
      const body = document.querySelector('iframe')?.contentDocument?.body;
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/html', html);
      body?.dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }));
      // The cells may arrive over several frames, so the loop looks once a frame until all 1000 ×
      // 10 are there.
      while (body && body.querySelectorAll('td').length < cells) {
        await new Promise((resolve) => requestAnimationFrame(resolve));
      }
      // Reading a rectangle forces layout, so that work falls before the second CPU reading.
      body?.getBoundingClientRect();
    },
    { html: sheet, cells: rows * columns },
  );
  return (await readCpu()) - start;
}
