import { tokens } from 'corvane-design-tokens';
import { mouse, pointIn } from 'corvane-testing/device';
import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KitThemeProvider } from '../../theme/KitThemeProvider.tsx';
import { Dropdown } from '../dropdown/Dropdown.tsx';
import { ContextMenuHost, CorVaneMenuItem, openContextMenu } from '../menu/index.ts';

it.each(['left', 'right'] as const)(
  'a menu opened by a %s click takes the whole double click that closes it',
  async (button) => {
    const onChoose = vi.fn();
    const onPage = vi.fn();
    const report = ({ type }: { type: string }) => onPage(type);
    await render(
      <KitThemeProvider tokens={tokens}>
        <Dropdown
          trigger={['click']}
          menu={{ items: [{ key: 'a', label: 'Archive' }], onClick: onChoose }}
        >
          <button
            type="button"
            onContextMenu={(event) =>
              openContextMenu(event, {
                items: <CorVaneMenuItem key="a" title="Archive" onClick={onChoose} />,
              })
            }
          >
            More
          </button>
        </Dropdown>
        <button
          type="button"
          style={{ display: 'block', width: 400, height: 300 }}
          onMouseDown={report}
          onClick={report}
          onDoubleClick={report}
        >
          Mail
        </button>
        <ContextMenuHost />
      </KitThemeProvider>,
    );
    await page.getByRole('button', { name: 'More' }).click({ button });
    const entry = page.getByRole('menuitem', { name: 'Archive' });
    await expect.element(entry).toBeVisible();
    const point = pointIn(entry.element());
    await mouse.click(point);
    await vi.waitFor(() =>
      expect(document.elementFromPoint(point.x, point.y)).toHaveTextContent('Mail'),
    );
    await mouse.click(point, { clickCount: 2 });
    expect(onChoose).toHaveBeenCalledOnce();
    expect(onPage).not.toHaveBeenCalled();

    await mouse.doubleClick(point);
    expect(onPage.mock.calls.flat()).toEqual([
      'mousedown',
      'click',
      'mousedown',
      'click',
      'dblclick',
    ]);
  },
);

function List() {
  const [names, setNames] = useState(['Ann', 'Bob', 'Eve', 'Ida', 'Kai', 'Mei']);
  return names.map((name) => (
    <li key={name}>
      <button type="button" onClick={() => setNames(names.filter((other) => other !== name))}>
        {name}
      </button>
    </li>
  ));
}

const buttons = page.getByRole('button');
const getNames = () => buttons.elements().map(({ textContent }) => textContent);

it.each([
  { role: 'list', clicks: 2, left: 'Bob, Eve, Ida, Kai, Mei' },
  { role: 'list', clicks: 5, left: 'Kai, Mei' },
  { role: 'tablist', clicks: 2, left: 'Eve, Ida, Kai, Mei' },
])('takes $clicks quick clicks on buttons that go, in a $role: $left', async (view) => {
  await render(
    <KitThemeProvider tokens={tokens}>
      <div role={view.role}>
        <List />
      </div>
    </KitThemeProvider>,
  );
  const point = pointIn(buttons.first().element());
  // Browsers count to three and start again. Sent together, the clicks are quick on a busy machine, too.
  const counts = Array.from({ length: view.clicks }, (_, index) => (index % 3) + 1);
  // A quick click somewhere else before them doesn't count.
  const elsewhere = { x: point.x, y: window.innerHeight - 10 };
  await Promise.all([
    mouse.down(elsewhere, { clickCount: 1 }),
    mouse.up(elsewhere, { clickCount: 1 }),
    ...counts.flatMap((clickCount) => [
      mouse.down(point, { clickCount }),
      mouse.up(point, { clickCount }),
    ]),
  ]);
  await expect.poll(getNames).toEqual(view.left.split(', '));
});

it.each([
  { where: 'below, which have moved up', index: 3, left: 'Ann, Eve, Ida, Kai, Mei' },
  { where: 'above, which stay', index: 0, left: 'Eve, Ida, Kai, Mei' },
])('after a row has gone, a quick click on those $where: $left', async ({ index, left }) => {
  await render(
    <KitThemeProvider tokens={tokens}>
      <ul>
        <List />
      </ul>
    </KitThemeProvider>,
  );
  const clicks = [1, index].flatMap((row) => {
    const point = pointIn(buttons.nth(row).element());
    return [mouse.down(point), mouse.up(point)];
  });
  await Promise.all(clicks);
  await expect.poll(getNames).toEqual(left.split(', '));
});
