/*
 * Puts the list in a 300 px frame with 40 px buttons as rows, and changes its entries while the
 * mouse button is down. A held row must keep its place until the click has reached it, whereas a
 * held scrollbar must not stop new rows from coming.
 */
import { KitThemeProvider } from 'corvane-component';
import { tokens } from 'corvane-design-tokens';
import { mouse, pointIn } from 'corvane-testing/device';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { VirtualList } from './VirtualList.tsx';

it('keeps a pressed row in place until its click, and grows while its scrollbar is dragged', async () => {
  const onOpen = vi.fn();
  const renderList = (keys: string[]) => (
    <KitThemeProvider tokens={tokens}>
      <div style={{ display: 'flex', height: 300 }}>
        <VirtualList
          entries={keys.map((key) => ({ key, height: 40 }))}
          renderEntry={({ key }) => (
            <button type="button" style={{ height: 40 }} onClick={() => onOpen(key)}>
              {key}
            </button>
          )}
          holdsStillAtTop={false}
          viewportProps={{}}
        />
      </div>
    </KitThemeProvider>
  );
  const { rerender } = await render(renderList(['Ann', 'Bob', 'Eve', 'Ida']));
  const release = await mouse.hold(pointIn(page.getByText('Eve').element()));
  // Without the hold, Eve would move up from 80 to 40 px here, and the pointer would be over Ida
  // at the release.
  await rerender(renderList(['Bob', 'Eve', 'Ida']));
  await release();
  await expect.element(page.getByText('Ann')).not.toBeInTheDocument();
  expect(onOpen.mock.calls).toEqual([['Eve']]);

  const names = Array.from({ length: 20 }, (_, index) => `Row ${index}`);
  await rerender(renderList(names));
  const bar = document.querySelector('[aria-hidden]');
  if (!bar) throw new Error('The list has no scrollbar.');
  const drop = await mouse.hold(pointIn(bar));
  // The scrollbar lies outside the element that pins the entries on a press, so New shows up
  // before the release.
  await rerender(renderList(['New', ...names]));
  await expect.element(page.getByText('New')).toBeInTheDocument();
  await drop();
});
