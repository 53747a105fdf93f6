/*
 * Checks that changing the theme reaches subscribers, and that an unknown key throws both on a
 * change and on creation.
 */
import { expect, it } from 'vitest';
import { Controller } from './Controller.ts';
import { createThemePlugin } from './themes.ts';

it('switches between the themes of the editor', () => {
  const themes = [{ key: 'light' }, { key: 'dark' }];
  const plugins = [createThemePlugin({ theme: 'light', themes })];
  const controller = Controller.create({ plugins });
  const seen: unknown[] = [];
  controller.store.subscribe(
    ({ theme }) => theme?.theme,
    (theme) => seen.push(theme),
  );
  controller.getState().theme?.change('dark');
  // One entry shows that subscribing did not report the initial theme.
  expect(seen).toEqual([themes[1]]);
  expect(() => controller.getState().theme?.change('none')).toThrow('theme not found: none');
  // The failed change before this has left the dark theme in place.
  expect(controller.getState().theme?.theme).toBe(themes[1]);
  expect(() =>
    Controller.create({ plugins: [createThemePlugin({ theme: 'none', themes })] }),
  ).toThrow('theme not found: none');
});
