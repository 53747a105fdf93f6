/*
 * Exercises the kit's exports in a browser: merging of properties and elements, a value that may
 * be controlled, theme variables, the navigation bar and icon sizes. The tests share one document,
 * so what one of them leaves on the root element could reach a later one.
 */
import { createRef, type ReactElement } from 'react';
import { expect, it, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import {
  absorbProps,
  BasicThemeManager,
  type ColorTable,
  ConfigProvider,
  cloneViewNode,
  detectSize,
  globalConfig,
  listThemeVariables,
  mergeProps,
  mergeViewNode,
  NavBar,
  NavigationBarMobileItem,
  proxyRestProps,
  renderViewNode,
  splitStyleAnchorContent,
  spreadRestProps,
  useDefaultProp,
} from './index.ts';

// The caller's properties come first in each row. Class names are joined without repeats, the
// caller's `style` entries beat the kit's, and a null `title` stays while an undefined `hidden` is
// filled in. A null `style` counts as none.
test.each([
  [{ className: 'a b' }, { className: 'b c' }, { className: 'a b c' }],
  [
    { style: { color: 'red', margin: 0 } },
    { style: { color: 'blue' } },
    { style: { color: 'red', margin: 0 } },
  ],
  [{ style: null }, { style: { color: 'blue' } }, { style: { color: 'blue' } }],
  [{ title: null, id: undefined }, { title: 'x', id: undefined }, { title: null }],
  [{ hidden: undefined }, { hidden: true, lang: 'en' }, { hidden: true, lang: 'en' }],
])('merges %j with %j', (target, source, merged) => {
  expect(mergeProps(target, source)).toEqual(merged);
  // `mergeProps` takes over `lang`, which only the source of the last row has, but `absorbProps`
  // must leave it out.
  expect(Object.keys(absorbProps(target, source))).not.toContain('lang');
});

it('calls the handlers of both sides, the caller’s first', () => {
  // One list records both calls, because the order differs: `mergeProps` runs the caller's handler
  // first, and `mergeViewNode` the kit's.
  const calls: string[] = [];
  const handlersOf = (name: string) => ({ onClick: () => calls.push(name) });
  (mergeProps(handlersOf('caller'), handlersOf('kit')).onClick as () => void)();
  const merged = mergeViewNode(
    <button type="button" {...handlersOf('caller')} />,
    <button type="button" {...handlersOf('kit')}>
      OK
    </button>,
  ) as ReactElement<{ onClick: () => void; children: string }>;
  merged.props.onClick();
  expect(calls).toEqual(['caller', 'kit', 'kit', 'caller']);
  expect(merged.props.children).toBe('OK');
});

it('passes marks on to parts and items, and the stacking order to a popover’s place', () => {
  // Only the string is passed on to the part; the number 1 under `data-role` is dropped.
  expect(proxyRestProps({ 'data-testid': 'menu', 'data-role': 1 }, 'title')).toEqual({
    'data-testid': 'menu__title',
  });
  expect(spreadRestProps({ 'data-role': 'menu' }, 'a')).toEqual({
    'data-role': 'menu_a',
    'data-item-key': 'a',
  });
  expect(splitStyleAnchorContent({ style: { zIndex: 3, top: 1 } })).toEqual([
    { style: { zIndex: 3 } },
    { style: { top: 1 } },
  ]);
  // As a number, `zIndex` moves to the first half and `top` stays in the second. The string '3'
  // isn't moved.
  expect(splitStyleAnchorContent({ style: { zIndex: '3' } })[0]).toEqual({});
});

it('merges elements by type, also one level down, and keeps both references', async () => {
  const [own, kits] = [createRef<HTMLButtonElement>(), createRef<HTMLButtonElement>()];
  const kitButton = <button ref={kits} type="button" title="Close" />;
  const wrapped = (
    <div>
      <button ref={own} type="button">
        X
      </button>
    </div>
  );
  // The default depth of 2 lets the search pass through the div to the button, which keeps its
  // text and gains the title.
  await render(renderViewNode(wrapped, kitButton, {}));
  await expect.element(page.getByTitle('Close')).toHaveTextContent('X');
  expect(own.current).toBe(kits.current);
  expect(renderViewNode(null, kitButton, {})).toBeNull();
  expect(renderViewNode(undefined, kitButton, {})).toBe(kitButton);
  // The default depth is 0 here, so a div compared with a button comes back as the very same
  // object.
  expect(mergeViewNode(wrapped, kitButton)).toBe(wrapped);
  // The inner function receives the kit's button, and its array is returned unmerged.
  expect(renderViewNode(() => (node) => [node], kitButton, {})).toEqual([kitButton]);
  expect(cloneViewNode('text', { title: 'x' })).toBe('text');
});

it('holds a value by itself until the caller controls it', async () => {
  const [onChange, onSelect] = [vi.fn(), vi.fn()];
  const { result, rerender, act } = await renderHook(
    (props?: { prop?: string | null }) =>
      useDefaultProp<string>('a', props?.prop, [onChange, onSelect]),
    { initialProps: {} },
  );
  const [, change] = result.current;
  await act(() => change('b'));
  await act(() => change('b'));
  expect(result.current[0]).toBe('b');
  // The counts are those of `onSelect` and then `onChange`: choosing 'b' twice selects twice but
  // changes the value once.
  expect([onSelect, onChange].map(({ mock }) => mock.calls.length)).toEqual([2, 1]);
  await rerender({ prop: null });
  await act(() => change('c'));
  // Null counts as controlled without a value, so 'c' is reported but not stored. Functions are
  // compared by identity, so `change` must also stay the same function across renders.
  expect(result.current).toEqual([undefined, change]);
  expect(onChange).toHaveBeenLastCalledWith('c');
});

it('declares the colours of one mode, also under their older names', () => {
  const colors: ColorTable = {
    a: { variable: '--vlx_10_a_10_', values: { LIGHT: 'white', DARK: 'black' } },
    b: { variable: '--b', values: { COMMON: 'red' } },
  };
  // The older name loses only the first `_10`, and the later one stays. `--b` has no DARK value
  // and uses COMMON, and `--vlx_10_r` gets no second name.
  expect(listThemeVariables(colors, [['--vlx_10_r', '2px']], [], 'DARK')).toEqual([
    ['--vlx_10_a_10_', 'black'],
    ['--vlx_a_10_', 'black'],
    ['--b', 'red'],
    ['--vlx_10_r', '2px'],
  ]);
});

it('puts the look on the page while its provider is there', async () => {
  const read = () =>
    getComputedStyle(document.documentElement).getPropertyValue('--vlx_10_large_border_radius');
  const { rerender, unmount } = await render(<ConfigProvider value={{ theme: 'modern' }} />);
  expect(read()).toBe('6px');
  // Only the theme was given; the mode and the locale are defaults.
  expect(globalConfig).toEqual({ theme: 'modern', mode: 'light', locale: 'zh-CN' });
  // Without a value the radius returns from 6px to the default 8px, and unmounting must then take
  // the variable off the page.
  await rerender(<ConfigProvider />);
  expect(read()).toBe('8px');
  await unmount();
  expect(read()).toBe('');
});

it('reads the theme from the page’s root', () => {
  const manager = BasicThemeManager.getInstance();
  // Needs a root that isn't dark yet, so it has to come before `setTheme`.
  expect(manager.getCurrentThemeFromRoot()).toBe('light');
  expect(manager.init()).toBe(manager.getTheme());
  manager.setTheme('dark');
  expect(manager.getCurrentThemeFromRoot()).toBe('dark');
  manager.unsubscribe();
});

it('keeps the title of a navigation bar in its centre', async () => {
  const { container } = await render(
    <NavBar data-testid="bar">
      <NavigationBarMobileItem align="right">B</NavigationBarMobileItem>
      text
      <NavigationBarMobileItem>A</NavigationBarMobileItem>
    </NavBar>,
  );
  const bar = container.querySelector('.vlx-navbar');
  // The order follows `align` and not the order of the children: the item without it comes first
  // and the right one last. The loose text doesn't end up in the middle element, which is there
  // even without a title.
  expect([...(bar?.children ?? [])].map(({ textContent }) => textContent)).toEqual(['A', '', 'B']);
});

// Only an equal width and height, both numbers, give a size: 16 by '16' and 16 by 20 are unknown,
// and so is plain text.
test.each([
  [<svg key="" width={16} height={16} />, 16],
  [<svg key="" width={16} height="16" />, 'unknown'],
  [<svg key="" width={16} height={20} />, 'unknown'],
  ['x', 'unknown'],
])('detects the size of an icon: %#', (icon, size) => {
  expect(detectSize(icon)).toBe(size);
});
