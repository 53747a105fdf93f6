import { haveClipboardAlone } from 'corvane-component/testing';
import { renderFeature } from 'corvane-testing/feature';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { bothBodyViews } from '../../testing/bothBodyViews.ts';
import { WebmailHtmlRenderer } from '../WebmailHtmlRenderer.tsx';
import { serializeCells } from './serializeCells.ts';
import { buildTableGrid } from './tableGrid.ts';

function gridOf(rows: string) {
  const table = document.createElement('table');
  table.innerHTML = rows;
  return buildTableGrid(table);
}

it('clips row spans to the table, and builds no huge grid', () => {
  expect(gridOf('<tr><td rowspan="65534">a<td>b<tr><td>c')?.rows).toHaveLength(2);
  expect(gridOf(`<tr>${'<td colspan="1000">'.repeat(300)}<tr><td>`)).toBeUndefined();
});

it('quotes and escapes cell text for spreadsheets', () => {
  const grid = gridOf('<tr><td>say "&lt;b>"<td>a\nb');
  const copy = grid && serializeCells(grid, { top: 0, bottom: 0, left: 0, right: 1 });
  expect(copy?.text).toBe('"say ""<b>"""\t"a\nb"');
  expect(copy?.html).toMatch(/&lt;b&gt;.*a<br style="mso-data-placement:same-cell">b/);
});

describe.each(bothBodyViews)('in a mail in the $view view', ({ options: { features } }) => {
  haveClipboardAlone();

  const inBody = () => page.frameLocator(page.getByTitle('Mail body'));
  const bodyDocument = () => document.querySelector('iframe')?.contentDocument;
  const selectedTexts = () =>
    [...(bodyDocument()?.querySelectorAll('[data-mail-table-selected]') ?? [])].map(
      (cell) => cell.textContent,
    );
  const findBar = (axis: string) =>
    document.querySelector<HTMLElement>(`[data-mail-table-bar="${axis}"]`) ?? expect.unreachable();

  const view = ({ dir = 'ltr', isLocked = false } = {}) => (
    <div data-testid="scroller" style={{ width: 600, height: 300, padding: 40, overflow: 'auto' }}>
      <WebmailHtmlRenderer
        disableBodySelection={isLocked}
        body={`<table dir="${dir}" width="300"><tr><td>A1<td>B1<tr><td>A2<td><a href="https://northmere.example/">B2</a></table><p style="height:900px">End`}
      />
    </div>
  );

  async function activateTable(...viewOptions: Parameters<typeof view>) {
    const interceptMailBodyHyperLinkClick = vi.fn(() => true);
    const feature = await renderFeature(view(...viewOptions), {
      features: { ...features, interceptMailBodyHyperLinkClick },
    });
    await inBody().getByText('A1').click();
    await expect.element(page.getByRole('toolbar')).toBeVisible();
    return { ...feature, linkClicks: interceptMailBodyHyperLinkClick };
  }

  it.each([
    ['ltr', ['A1', 'A2']],
    ['rtl', ['B1', 'B2']],
  ])('selects the leftmost column of an %s table from its bar', async (dir, cells) => {
    await activateTable({ dir });
    await userEvent.click(findBar('column'), { position: { x: 20, y: 4 } });
    expect(selectedTexts()).toEqual(cells);
  });

  it('keeps its tools above a window that lies over the page', async () => {
    await renderFeature(<div style={{ position: 'fixed', zIndex: 100 }}>{view()}</div>);
    await inBody().getByText('A1').click();
    await page.getByRole('toolbar').getByRole('button', { name: 'Select cells' }).click();
    await expect
      .element(page.getByRole('button', { name: 'Select cells', pressed: true }))
      .toBeVisible();
  });

  it('copies a rectangle, widened around a merged cell, flattened in both formats', async () => {
    const body =
      '<table><tr><td rowspan="2">A1<td>B1<td>C1<tr><td>B2<td>C2<tr><td>A3<td>B3<td>C3</table>';
    await renderFeature(<WebmailHtmlRenderer body={body} />);
    await inBody().getByText('B2').click();
    await page.getByRole('button', { name: 'Select cells' }).click();
    // The test driver can't drag inside a frame without scripts.
    const cells = [...(bodyDocument()?.querySelectorAll('td') ?? [])];
    for (const [type, text] of [
      ['mousedown', 'B2'],
      ['mousemove', 'A3'],
      ['mouseup', 'A3'],
    ] as const) {
      const event = new MouseEvent(type, { bubbles: true, buttons: 1 });
      cells.find((cell) => cell.textContent === text)?.dispatchEvent(event);
    }
    await userEvent.copy();

    const pasted: Record<string, string | undefined> = {};
    const field = document.body.appendChild(document.createElement('textarea'));
    onTestFinished(() => field.remove());
    field.addEventListener('paste', ({ clipboardData }) => {
      pasted.text = clipboardData?.getData('text/plain');
      pasted.html = clipboardData?.getData('text/html');
    });
    field.focus();
    await userEvent.paste();
    expect(pasted.text?.split(/\r?\n/)).toEqual(['A1\tB1', '\tB2', 'A3\tB3']);
    expect(pasted.html?.match(/<td/g)).toHaveLength(6);
    expect(pasted.html).not.toContain('rowspan');
  });

  it('swallows link clicks while selecting, and stops selecting on Escape', async () => {
    const { linkClicks } = await activateTable();
    await page.getByRole('button', { name: 'Select cells' }).click();
    await inBody().getByText('B2').click();
    expect(selectedTexts()).toEqual(['B2']);
    expect(linkClicks).not.toHaveBeenCalled();

    await userEvent.keyboard('{Escape}');
    expect(selectedTexts()).toEqual([]);
    await inBody().getByText('B2').click();
    await expect.poll(() => linkClicks).toHaveBeenCalledOnce();
  });

  it('keeps the rectangle on a right click and copies it from the menu', async () => {
    await activateTable();
    await userEvent.click(findBar('row'), { position: { x: 4, y: 8 } });
    await inBody().getByText('B1').click({ button: 'right' });
    expect(selectedTexts()).toEqual(['A1', 'B1']);
    await page.getByRole('menuitem', { name: 'Copy cells' }).click();
    await expect.element(page.getByText('Copied 2 cells')).toBeVisible();
  });

  it('scrolls the pane with the wheel over a bar, unless Ctrl is held', async () => {
    await activateTable();
    const scrollTops = [true, false].map((ctrlKey) => {
      findBar('row').dispatchEvent(new WheelEvent('wheel', { deltaY: 20, ctrlKey }));
      return page.getByTestId('scroller').element().scrollTop;
    });
    expect(scrollTops).toEqual([0, 20]);
  });

  it('goes away when the body becomes locked', async () => {
    const { rerender } = await activateTable();
    rerender(view({ isLocked: true }));
    expect(document.querySelector('[role="toolbar"], [data-mail-table-bar]')).toBeNull();
    expect(bodyDocument()?.querySelector('[data-mail-table-selectable]')).toBeNull();
  });
});
