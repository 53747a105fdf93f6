import { Menu } from 'antd';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { TagColorSelect } from '../tagColor/TagColorSelect.tsx';
import { renderInKit } from '../testing/renderInKit.tsx';
import { IconButtonWithDropdown } from './IconButtonWithDropdown.tsx';

it.each([true, false])(
  'offers its menu whether the main part is disabled (%s) or not',
  async (off) => {
    const onClick = vi.fn();
    const screen = await renderInKit(
      <IconButtonWithDropdown
        title="Reply"
        icon="R"
        disabled={off}
        onClick={onClick}
        dropdown={<Menu items={[{ key: 'all', label: 'To all' }]} />}
      />,
    );
    const main = screen.getByRole('button', { name: 'Reply' });
    await screen.getByRole('button', { name: 'More' }).click();
    const entry = screen.getByRole('menuitem', { name: 'To all' });
    await entry.click();
    await expect.element(entry).not.toBeInTheDocument();
    expect((main.element() as HTMLButtonElement).disabled).toBe(off);
    (main.element() as HTMLButtonElement).click();
    expect(onClick).toHaveBeenCalledTimes(off ? 0 : 1);
  },
);

it('gets the focus back from its menu, whose choice does not press it', async () => {
  const onChoose = vi.fn();
  const screen = await renderInKit(
    <IconButtonWithDropdown
      title="Reply"
      icon="R"
      dropdown={<Menu items={[{ key: 'all', label: 'To all' }]} onClick={onChoose} />}
    />,
  );
  const entry = screen.getByRole('menuitem', { name: 'To all' });
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  await expect.element(entry).toHaveFocus();
  for (const key of ['{Escape}', '{Enter}']) {
    await userEvent.keyboard(key);
    await expect.element(screen.getByRole('button', { name: 'More' })).toHaveFocus();
    await expect.element(entry).not.toBeInTheDocument();
    await userEvent.keyboard('{Enter}');
    await expect.element(entry).toHaveFocus();
  }
  expect(onChoose).toHaveBeenCalledOnce();
});

it('reports a colour exactly as it is stored, chosen by mouse or keyboard', async () => {
  const onSelect = vi.fn();
  const screen = await renderInKit(<TagColorSelect onSelect={onSelect} />);
  await screen.getByRole('menuitem').first().click();
  await userEvent.keyboard('{ArrowDown}{ArrowRight}{Enter}');
  expect(onSelect.mock.calls).toEqual([
    [{ color: 'rgba(151, 154, 155, 0.7)' }],
    [{ color: '#0089ff' }],
  ]);
});
