/*
 * Renders mails in panes of a set width and checks what the scaling makes of them: sizes on
 * screen, copied markup, the preview dialog, focus and cell styles. `show` does the mounting and
 * hands back the document inside the iframe, which the tests then measure or click in. Checks
 * right after it see the synchronous result, while later changes, such as those after a new pane
 * width, are polled. The last two tests go without the component and drive `splitTreeAt` and
 * `ScaleProcessor` with elements built by hand.
 */
import { haveClipboardAlone } from 'corvane-component/testing';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { HtmlRenderer, type HtmlRendererProps } from './HtmlRenderer.tsx';
import { ScaleProcessor, type ScaleTask, scaleProcessorDefine } from './scaling/ScaleProcessor.ts';
import { splitTreeAt } from './scaling/splitTree.ts';

/**
 * The pane of the latest `show`. Each call overwrites it, and tests set its width to resize the
 * frame.
 */
let pane: HTMLElement;

function show(body: string, width: number, props?: Partial<HtmlRendererProps>) {
  pane = document.body.appendChild(document.createElement('div'));
  pane.style.width = `${width}px`;
  const root = createRoot(pane);
  // Registered before anything renders, so that the cleanup also runs when the rendering or a
  // later check fails.
  onTestFinished(() => {
    root.unmount();
    pane.remove();
  });
  // `root.render` alone only schedules the work, and the query below would not find the iframe
  // yet.
  flushSync(() =>
    root.render(<HtmlRenderer title="Mail" body={body} previewLabel="View full size" {...props} />),
  );
  return pane.querySelector('iframe')?.contentDocument ?? expect.unreachable();
}

/**
 * The declared size gives the picture its room before it has loaded, and the data URL needs no
 * network.
 */
const picture = (width: number, height: number) =>
  `<img width="${width}" height="${height}" src="data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 9 9'/%3E">`;

it('scales a wide table before the first paint, and nothing beside it', async () => {
  const mail = show(`<table><td>${picture(600, 200)}</table><p>After</p>`, 450);
  // Matches only once the mail's table stands in the cell of the wrap, as this mail has no nested
  // table of its own.
  const table = () => mail.querySelector('td table') as HTMLElement;
  const after = mail.querySelector('p') as HTMLElement;
  expect(table().getBoundingClientRect().width).toBeCloseTo(450, 0);
  // The picture alone is 200px high, so a paragraph above that line shows that the space freed by
  // the scaling is closed: at 450 of 600, about 150px of the picture remain.
  expect(after.getBoundingClientRect().top).toBeLessThan(200);
  expect(mail.documentElement.scrollWidth).toBe(450);
  expect(getComputedStyle(after).zoom).toBe('1');

  // At 800px the table fits again and has to return to more than the picture's 600px.
  pane.style.width = '800px';
  await expect.poll(() => table().getBoundingClientRect().width).toBeGreaterThan(600);
});

describe('with the clipboard', () => {
  haveClipboardAlone();

  it('copies a scaled table as its author wrote it', async () => {
    const cell = `<td>Berth</td><td>${picture(590, 200)}</td>`;
    const mail = show(`<table width="700"><tr>${cell}</tr></table><p>After</p>`, 450);
    // The button stands only beside a scaled table, so this makes sure that there is a scaling to
    // take out of the copy.
    expect(mail.querySelector('button')).not.toBeNull();
    // The key press has to reach the document in the frame, where the selection is.
    mail.defaultView?.focus();
    mail.getSelection()?.selectAllChildren(mail.body);
    // Without a key press, the browser copies nothing.
    await userEvent.copy();
    // The selection is as before.
    await expect.poll(() => mail.getSelection()?.focusNode).toBe(mail.body);

    const target = document.body.appendChild(document.createElement('div'));
    onTestFinished(() => target.remove());
    target.contentEditable = 'true';
    target.focus();
    await userEvent.paste();
    const [table, ...others] = target.querySelectorAll('table');
    // The wrap is a table too, so a second one here would mean that it was copied along.
    expect(others).toHaveLength(0);
    expect(table?.offsetWidth).toBe(700);
    expect(target.innerHTML).not.toMatch(/transform: scale|View full size|_scale/);
    expect(target.textContent).toMatch(/Berth.*After/s);
  });
});

it('shows a scaled table in its own size, and gives the focus back', async () => {
  const mail = show(`<table width="600"><td>${picture(590, 200)}</table>`, 450);
  const button = mail.querySelector('button') as HTMLElement;
  button.focus();
  await userEvent.keyboard('{Enter}');
  const dialog = page.getByRole('dialog');
  await expect.element(dialog).toBeVisible();
  const preview = dialog.element().querySelector('iframe')?.contentDocument;
  expect(preview?.querySelector('table')?.getBoundingClientRect().width).toBe(600);
  expect([...(dialog.element().querySelector('iframe')?.sandbox ?? [])]).toEqual([
    'allow-same-origin',
  ]);
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  // While the focus is inside a frame, the outer document reports the iframe as its active
  // element, not the button in it.
  await expect.poll(() => document.activeElement).toBe(pane.querySelector('iframe'));
});

it('opens the links of a table in its own size as in the mail', async () => {
  const onElementClick = vi.fn();
  const link = '<a href="https://shop.example/">Shop</a>';
  const mail = show(`<table width="600"><td>${link}${picture(590, 200)}</table>`, 450, {
    onElementClick,
  });
  mail.querySelector('button')?.click();
  const dialog = page.getByRole('dialog');
  await expect.element(dialog).toBeVisible();
  const preview = dialog.element().querySelector('iframe')?.contentDocument;
  preview?.querySelector('a')?.click();
  // A click in the preview arrives at the same callback as one in the mail, and the dialog closes
  // on it.
  expect(onElementClick.mock.lastCall?.[1]).toEqual({ href: 'https://shop.example/' });
  await expect.element(dialog).not.toBeInTheDocument();
});

it.each([
  ['a fixed table', '<style>td { color: red }</style>', 'width: 300px', true],
  ['a table with a limit', '', 'width: 300px; max-width: 400px', false],
  ['a table in percent', '', 'width: 50%', false],
  [
    'a table sized under a condition',
    '<style>@media screen { table { width: 300px } }</style>',
    'table-layout: fixed',
    false,
  ],
])('lets the cut off cells of %s wrap: %s %s %s', (_name, sheet, style, wraps) => {
  // Nine times 13 characters on one line need far more than 300px, so the text is cut off unless
  // the cell may wrap.
  const cell = `<td style="white-space: nowrap; overflow: hidden">${'cut off text '.repeat(9)}`;
  const mail = show(`${sheet}<table style="table-layout: fixed; ${style}">${cell}</table>`, 600);
  expect(mail.querySelector('td')?.style.whiteSpace).toBe(wraps ? 'normal' : 'nowrap');
});

it('gives a cell its own styles back when it fits', async () => {
  const own = 'white-space: nowrap; overflow: hidden;';
  const mail = show(
    `<table style="width: 300px; table-layout: fixed"><td style="${own}">${'text '.repeat(40)}</table>`,
    600,
  );
  const cell = mail.querySelector('td') as HTMLElement;
  expect(cell.style.whiteSpace).toBe('normal');
  cell.textContent = 'Short';
  pane.style.width = '700px';
  // The whole attribute is compared, so a leftover declaration fails as well as a missing one.
  await expect.poll(() => cell.getAttribute('style')).toBe(own);
});

it('puts positioned text back into the mail', () => {
  show('<div style="position: absolute"><p style="height: 300px">Notes</p></div>', 450);
  // An absolutely positioned block adds nothing to the height of its parent, so left as it is, it
  // would not make the mail 300px high.
  expect(pane.offsetHeight).toBeGreaterThan(300);
});

it('takes an image out of its block without losing what stands before it', () => {
  const body = document.body.appendChild(document.createElement('section'));
  body.innerHTML = `<div><p><img id="logo"><a href="#"><img id="banner"></a>Text</p></div>`;
  const holder = document.createElement('div');
  const banner = body.querySelector('#banner') ?? expect.unreachable();
  // The section stands for the block below the body.
  expect(splitTreeAt(banner, holder)).toBe(true);
  // The split leaves three neighbours at the end of the body: a copy of the section with the logo,
  // the holder with the banner, and the original section with the text.
  const parts = [...document.body.children].slice(-3);
  expect(parts.map((part) => part.querySelector('img')?.id)).toEqual(['logo', 'banner', undefined]);
  expect(parts[2]?.textContent).toBe('Text');
  for (const part of parts) part.remove();
});

it('replaces a waiting task of the same table by the newer one, with its scaling', () => {
  vi.useFakeTimers();
  const body = document.createElement('div');
  const processor = new ScaleProcessor({ cfg_scale_parent: body, cfg_allow_scale: true });
  const [table, other] = [document.createElement('table'), document.createElement('table')];
  const ran: string[] = [];
  const { FIX_TABLE_WIDTH, SCALE, FIX_ALL_BLOCK_WIDTH } = scaleProcessorDefine;
  const push = (name: string, type: ScaleTask['type'], node?: Element) =>
    processor.pushTask({ type, node, handler: () => ran.push(name) });
  // Of these six, 'blocks again' is dropped because 'blocks' waits. 'second width' removes 'first
  // width' and 'scaling', which belong to the same table, and goes to the end.
  push('first width', FIX_TABLE_WIDTH, table);
  push('scaling', SCALE, table);
  push('scaling of another', SCALE, other);
  push('blocks', FIX_ALL_BLOCK_WIDTH);
  push('blocks again', FIX_ALL_BLOCK_WIDTH);
  push('second width', FIX_TABLE_WIDTH, table);
  const onFinish = vi.fn();
  processor.on('FinishWatch', onFinish);
  vi.advanceTimersByTime(10);
  expect(ran).toEqual(['scaling of another', 'blocks', 'second width']);
  // One tick runs all three tasks, but only the next one finds the queue empty, reports the end
  // and stops the timer.
  expect(onFinish).not.toHaveBeenCalled();
  vi.advanceTimersByTime(100);
  expect(onFinish).toHaveBeenCalledOnce();
  processor.dispose();
  vi.useRealTimers();
});
