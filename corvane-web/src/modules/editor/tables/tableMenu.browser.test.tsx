/*
 * Drives the table menu in a real browser, from the right click or menu key to the exported
 * content. renderTable mounts an editor with a small table and adds choose, which opens the menu
 * on a live cell and clicks through a path of entries, and cells, which reads the exported cells.
 * The cases cover colors, placement, borders, insertion, clipboard, keyboard and selection. The
 * last one checks that a click just above the table writes text instead of adding a column.
 */
import { haveClipboardAlone } from 'corvane-component/testing';
import { mouse, pointIn } from 'corvane-testing/device';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  allowClipboardAccess,
  button,
  menuItem,
  putOnClipboard,
  readClipboard,
  renderEditor,
} from '../testing/renderEditor.tsx';

haveClipboardAlone();

/**
 * The italic text lets a test see whether an inserted cell took over the format of its neighbor.
 */
const cell = (text: string) => `<td style="border:1px solid red;width:80px"><i>${text}</i></td>`;
const table = `<table style="border-collapse:collapse"><tr>${cell('a')}${cell('b')}</tr><tr>${cell('c')}${cell('d')}</tr></table>`;

async function renderTable({
  html = table,
  ...options
}: { html?: string } & Parameters<typeof renderEditor>[1] = {}) {
  const editor = await renderEditor(html, options);
  return {
    ...editor,
    // The export is parsed anew on each call, so a list taken before a command does not show its
    // effect.
    cells: () => [...editor.body().querySelectorAll('td')],
    async choose(index: number, ...path: string[]) {
      // The index counts the live cells of the editor in document order, nested ones included.
      await editor.element('td', index).click({ button: 'right' });
      for (const name of path) await menuItem(name).first().click();
    },
  };
}

it.each([false, true])('bands rows, keeping the first color (dark theme: %s)', async (isDark) => {
  const { choose, cells } = await renderTable({ isDark });
  await choose(0, 'Colour of odd rows');
  await button('#DCE9FF').click();
  await choose(3, 'Colour of even rows');
  await button('#FFF7C2').click();
  const [blue, yellow] = ['rgb(220, 233, 255)', 'rgb(255, 247, 194)'];
  // Cells 0 and 1 form the first row and cells 2 and 3 the second, so the first color must survive
  // the choice of the second.
  expect(cells().map(({ style }) => style.backgroundColor)).toEqual([blue, blue, yellow, yellow]);
  expect(cells().map(({ style }) => style.borderColor)).toEqual(['red', 'red', 'red', 'red']);
});

it('opens at the pointer, also in a tab, which contains its layout', async () => {
  // Strict containment makes the element the containing block of fixed descendants and clips them,
  // which is what the menu has to escape.
  const style = { contain: 'strict', width: 1400, height: 300, marginTop: 90 };
  const { choose, element } = await renderTable({ style });
  await choose(0);
  const cell = element('td').element().getBoundingClientRect();
  const menu = page.getByRole('menu').first().element().getBoundingClientRect();
  // A precision of -1 accepts a difference below 5 pixels.
  expect(menu.left).toBeCloseTo(cell.left + cell.width / 2, -1);
  expect(menu.top).toBeCloseTo(cell.top + cell.height / 2, -1);
  // The tab ends above this entry.
  await menuItem('Select table').click();
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
});

it('sets spacing and borders in the same scroll box, which is never exported', async () => {
  const { choose, cells, body, root } = await renderTable();
  const box = root.querySelector('.corvane-table-scroll');
  // The selector wants the table directly under the body, so an exported scroll box around it
  // would make the style undefined.
  const style = () => body().querySelector<HTMLElement>('body > table')?.style;
  await choose(0, 'Cell spacing', '3px');
  expect(style()).toMatchObject({
    borderCollapse: 'separate',
    borderSpacing: '3px',
    borderTop: '1px solid red',
  });
  await choose(0, 'Cell spacing', 'None');
  expect(style()?.borderCollapse).toBe('collapse');
  await choose(0, 'Border style', 'Dashed');
  // Collapsed borders share an edge: the left side of cell b changes together with cell a, while
  // its right side stays solid.
  expect(cells().map((it) => [it.style.borderLeftStyle, it.style.borderRightStyle].join())).toEqual(
    ['dashed,dashed', 'dashed,solid', 'solid,solid', 'solid,solid'],
  );
  // The list must have exactly one entry, so a lost or doubled scroll box fails.
  expect([...root.querySelectorAll('.corvane-table-scroll')]).toEqual([box]);
});

it('leaves the neighbors alone where every cell has its own frame', async () => {
  // Without collapsed borders the cells share no edge, so the second cell keeps its 1px.
  const { choose, cells } = await renderTable({
    html: '<table border="1"><tr><td>a</td><td>b</td></tr></table>',
  });
  await choose(0, 'Border width', '3px');
  expect(cells().map(({ style }) => style.borderWidth)).toEqual(['3px', '1px']);
});

it('adds a row in the format of its neighbor, and a paragraph before a leading table', async () => {
  const { choose, cells, body } = await renderTable();
  await choose(2, 'Insert', 'Row below');
  await userEvent.keyboard('new');
  expect(cells()).toHaveLength(6);
  // Index 4 is the first cell of the new third row, and the typed text lands there without a click
  // because the insertion sets the caret.
  expect(cells()[4]?.querySelector('i')?.textContent).toBe('new');
  await choose(0, 'Insert', 'Paragraph before table');
  await userEvent.keyboard('above');
  expect(body().firstElementChild?.textContent).toBe('above');
});

it('copies the table as tab-separated text, and cuts and pastes a cell', async () => {
  await allowClipboardAccess();
  const { choose, cells } = await renderTable();
  await choose(0, 'Copy table');
  // Choosing the entry does not wait for the copy to finish, so the clipboard is polled.
  await expect.poll(async () => (await readClipboard()).text).toBe('a\tb\nc\td');
  expect((await readClipboard()).html).not.toContain('corvane-table-scroll');

  await choose(1, 'Cut');
  expect(cells().map(({ textContent }) => textContent)).toEqual(['a', '', 'c', 'd']);
  expect((await readClipboard()).text.trim()).toBe('b');

  await putOnClipboard({ 'text/plain': 'pasted' });
  await choose(1, 'Paste');
  await expect.poll(() => cells()[1]?.textContent).toBe('pasted');
});

it('opens for the cell with the caret on the menu key', async () => {
  const { select, cells } = await renderTable();
  select('c', 'end');
  // The first arrow moves the focus from the body into the menu, where it lands on the first
  // entry.
  await userEvent.keyboard('{Shift>}{F10}{/Shift}{ArrowDown}');
  await expect.element(menuItem('Cut').first()).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}{Escape}');
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  // Escape must give the focus back with the caret still behind c, or the typed character would go
  // elsewhere.
  await userEvent.keyboard('!');
  expect(cells().map(({ textContent }) => textContent)).toEqual(['a', 'b', 'c!', 'd']);
});

it('keeps a table selection for merging, and closes on Escape', async () => {
  const { choose, cells } = await renderTable();
  await choose(0);
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  await choose(0, 'Select table');
  // The right click on the last cell has to leave the whole table selected, as a caret there would
  // leave nothing to merge.
  await choose(3, 'Merge and split', 'Merge cells');
  expect(cells()).toHaveLength(1);
});

it('leaves the place behind the line above it to the caret, where a column could be added', async () => {
  const { root, cells } = await renderTable({ html: `<div>Berths</div>${table}` });
  const [line, first] = [root.firstElementChild, root.querySelector('td')];
  if (!line || !first) throw new Error('The body is incomplete');
  // Moving over the first cell with no button held comes first, so that the handles can appear
  // before the click 6 pixels above the table.
  await mouse.move(pointIn(first, 0.8, 0.5), { button: 'none' });
  await mouse.move(pointIn(first, 0.9, 0.2), { button: 'none' });
  const { x } = pointIn(first, 1, 0);
  await mouse.click({ x: x - 4, y: first.getBoundingClientRect().top - 6 });
  await userEvent.keyboard(':');
  // Four cells show that the click inserted no column, and the colon shows that the caret went to
  // the line.
  expect([line.textContent, cells().length]).toEqual(['Berths:', 4]);
});
