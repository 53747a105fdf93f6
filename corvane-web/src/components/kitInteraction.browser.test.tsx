import {
  AttachmentBox,
  AttachmentCardListContainer,
  ContextMenuHost,
  CorVaneMenuItem,
  CorVaneSubMenu,
  openContextMenu,
  startDomImageSrcReplacer,
  strictShouldHandleMouseEvent,
  usePromiseResource,
} from 'corvane-component';
import { createPortal } from 'react-dom';
import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderHook } from 'vitest-browser-react';
import { renderInKit } from './testing/renderInKit.tsx';

describe.each([false, true])('a context menu (withInput: %s)', (withInput) => {
  async function openMenu() {
    const [onChoose, onClose] = [vi.fn(), vi.fn()];
    const items = [
      <CorVaneMenuItem key="reply" title="Reply" onClick={() => onChoose('reply')} />,
      <CorVaneSubMenu key="move" title="Move to">
        <CorVaneMenuItem key="spam" title="Spam" onClick={() => onChoose('spam')} />
      </CorVaneSubMenu>,
    ];
    await renderInKit(
      <>
        <p>Elsewhere</p>
        <button
          type="button"
          onContextMenu={(event) => openContextMenu(event, { items, withInput, onClose })}
        >
          Row
        </button>
        <ContextMenuHost />
      </>,
    );
    const row = page.getByRole('button', { name: 'Row' });
    await row.click({ button: 'right' });
    await expect.element(page.getByText('Reply')).toBeVisible();
    async function expectClosed(chosen: string[]) {
      await expect.element(page.getByText('Reply')).not.toBeInTheDocument();
      expect(onChoose.mock.calls.flat()).toEqual(chosen);
      expect(onClose).toHaveBeenCalledOnce();
    }
    return { row, expectClosed };
  }

  it('runs an entry of a submenu', async () => {
    const { expectClosed } = await openMenu();
    await page.getByText('Move to').hover();
    await page.getByText('Spam').click();
    await expectClosed(['spam']);
  });

  it.each([
    ['{Enter}', ['reply']],
    ['{Escape}', []],
  ])('closes on %s and returns the focus', async (key, chosen) => {
    const { row, expectClosed } = await openMenu();
    await expect.element(page.getByRole('menuitem', { name: 'Reply' })).toHaveFocus();
    await userEvent.keyboard(key);
    await expectClosed(chosen);
    await expect.element(row).toHaveFocus();
  });

  it('closes on a press elsewhere', async () => {
    const { expectClosed } = await openMenu();
    await page.getByText('Elsewhere').click();
    await expectClosed([]);
  });
});

it('closes the menu of a button by its next click, and opens it again by the third', async () => {
  const items = [<CorVaneMenuItem key="reply" title="Reply" />];
  await renderInKit(
    <>
      <button
        type="button"
        onClick={(event) => openContextMenu(event, { items, button: event.currentTarget })}
      >
        More
      </button>
      <ContextMenuHost />
    </>,
  );
  const more = page.getByRole('button', { name: 'More' });
  const entry = page.getByRole('menuitem', { name: 'Reply' });
  await more.click({ position: { x: 2, y: 2 } });
  await expect.element(entry).toHaveFocus();
  await more.click({ position: { x: 2, y: 2 } });
  await expect.element(entry).not.toBeInTheDocument();
  await expect.element(more).toHaveFocus();
  await more.click({ position: { x: 2, y: 2 } });
  await expect.element(entry).toHaveFocus();
});

it('keeps a long context menu away from the edges of the window', async () => {
  await renderInKit(<ContextMenuHost />);
  const titles = Array.from({ length: 60 }, (_, index) => `Entry ${index}`);
  const items = titles.map((title) => <CorVaneMenuItem key={title} title={title} />);
  const pointer = { clientX: 100, clientY: innerHeight / 2, target: document.body };
  openContextMenu({ ...pointer, preventDefault: () => undefined }, { items });
  const menu = page.getByRole('menu');
  await expect.element(menu).toBeVisible();
  const readGaps = () => {
    const { top, bottom } = menu.element().getBoundingClientRect();
    return [top, innerHeight - bottom].map((gap) => gap >= 8);
  };
  await expect.poll(readGaps).toEqual([true, true]);
});

it('opens a context menu without moving its entries under the pointer', async () => {
  await renderInKit(<ContextMenuHost />);
  const heights = new Set<number>();
  const opening = new MutationObserver(() => {
    const { height } = document.querySelector('[role="menu"]')?.getBoundingClientRect() ?? {};
    if (height !== undefined) heights.add(height);
  });
  opening.observe(document.body, { subtree: true, childList: true, attributes: true });
  const pointer = { clientX: 100, clientY: 100, target: document.body };
  const items = [<CorVaneMenuItem key="reply" title="Reply" />];
  openContextMenu({ ...pointer, preventDefault: () => undefined }, { items });
  await expect.element(page.getByRole('menuitem')).toHaveFocus();
  opening.disconnect();
  expect(heights.size).toBe(1);
});

describe('attachment cards', () => {
  it('keeps a slow action busy, and keeps all clicks on actions from the card', async () => {
    const download = Promise.withResolvers<void>();
    const [onOpen, onForward] = [vi.fn(), vi.fn()];
    const onDownload = vi.fn(() => download.promise);
    await renderInKit(
      <AttachmentBox
        name="Offer.pdf"
        fallbackIcon="PDF"
        thumbnailSrc="data:image/png,broken"
        onClick={onOpen}
        actions={[
          { key: 'a', title: 'Preview', icon: null, disabled: { tooltip: 'Not allowed' } },
          { key: 'b', title: 'Download', icon: null, onClick: onDownload },
        ]}
        moreMenu={{
          label: 'More',
          actions: [{ key: 'c', title: 'Forward', icon: null, onClick: onForward }],
        }}
      />,
    );
    const button = (name: string) => page.getByRole('button', { name });
    await button('Download').click();
    await expect.element(button('Download')).toBeDisabled();
    await button('Download').click({ force: true });
    await button('Preview').click({ force: true });
    await expect.element(page.getByText('Not allowed')).toBeVisible();
    await button('More').click();
    await page.getByRole('menuitem', { name: 'Forward' }).click();
    expect([onDownload, onForward, onOpen].map(({ mock }) => mock.calls.length)).toEqual([1, 1, 0]);

    download.resolve();
    await expect.element(button('Download')).toBeEnabled();
    await page.getByText('PDF', { exact: true }).click();
    expect(onOpen).toHaveBeenCalledOnce();
  });

  it('opens once for a double click, and not for clicks in tooltips or on selected text', async () => {
    const onOpen = vi.fn();
    await renderInKit(
      <div style={{ width: 240 }}>
        <AttachmentBox
          name="Offer for the new office in the northern harbour.pdf"
          fallbackIcon="PDF"
          onClick={onOpen}
        />
      </div>,
    );
    const name = page.getByText(/^Offer for/).first();
    await name.hover();
    await expect.element(page.getByRole('tooltip')).toBeVisible();
    (page.getByRole('tooltip').element() as HTMLElement).click();
    await name.dropTo(name, {
      sourcePosition: { x: 1, y: 8 },
      targetPosition: { x: 60, y: 8 },
    });
    expect(getSelection()?.toString()).toContain('Offer');
    expect(onOpen).not.toHaveBeenCalled();

    await userEvent.keyboard('{Enter}');
    expect(onOpen).toHaveBeenCalledTimes(1);
    getSelection()?.removeAllRanges();
    await name.dblClick();
    expect(onOpen).toHaveBeenCalledTimes(2);
    await page.getByText('PDF', { exact: true }).click();
    await name.click();
    expect(onOpen).toHaveBeenCalledTimes(4);
  });

  it.each([
    [500, '242px 242px'],
    [548, '266px 266px'],
    [1000, '266px 266px 266px'],
  ])('lays out a grid of %d px as %s', async (width, columns) => {
    const screen = await renderInKit(
      <AttachmentCardListContainer data-testid="grid" style={{ width }} />,
    );
    const grid = screen.getByTestId('grid').element();
    expect(getComputedStyle(grid).gridTemplateColumns).toBe(columns);
  });
});

it("runs a row's action only for clicks that are its own", async () => {
  const onRow = vi.fn();
  await renderInKit(
    <table>
      <tbody>
        <tr onClick={(event) => strictShouldHandleMouseEvent(event) && onRow()}>
          <td>
            <span>Subject</span>
            <button type="button">Flag</button>
            {createPortal(<div role="dialog">Card</div>, document.body)}
          </td>
        </tr>
      </tbody>
    </table>,
  );
  await page.getByText('Flag').click();
  await page.getByText('Card').click();
  const subject = page.getByText('Subject');
  await subject.dropTo(subject, {
    sourcePosition: { x: 1, y: 8 },
    targetPosition: { x: 40, y: 8 },
  });
  expect(onRow).not.toHaveBeenCalled();
  getSelection()?.removeAllRanges();
  await subject.click();
  expect(onRow).toHaveBeenCalledOnce();
});

it('replaces the source of each image once, including those added later', async () => {
  const root = document.createElement('div');
  root.innerHTML = '<img src="data:,a"><img src="data:,fails"><img>';
  const replacer = vi.fn(async ({ src }: { src: string }) => {
    if (src.endsWith('fails')) throw new Error('Unreadable');
    return { url: `${src}!` };
  });
  const stop = startDomImageSrcReplacer({ root, replacer, id: 'test' });
  root.insertAdjacentHTML('beforeend', '<p><img src="data:,b"></p>');
  await expect
    .poll(() => [...root.querySelectorAll('img')].map((img) => img.getAttribute('src')))
    .toEqual(['data:,a!', 'data:,fails', null, 'data:,b!']);
  expect(replacer).toHaveBeenCalledTimes(3);
  stop();
});

it('keeps only the result of the latest job in a promise resource', async () => {
  const [slow, fast] = [Promise.withResolvers<string>(), Promise.withResolvers<string>()];
  const { result, act } = await renderHook(() => usePromiseResource<string>());
  await act(() => {
    result.current.connectPromise(() => slow.promise);
    result.current.connectPromise(() => fast.promise);
  });
  expect(result.current.resource).toEqual({ isLoading: true });
  await act(async () => fast.resolve('fast'));
  await act(async () => slow.resolve('slow'));
  expect(result.current.resource).toEqual({ isLoading: false, data: 'fast' });
});
