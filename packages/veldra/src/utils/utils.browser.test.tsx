/*
 * Tests the helpers that need React, animation frames or a window inside another. Hooks are run
 * through `renderHook` or a small component, and what arrives late is polled or awaited.
 */
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import { LocaleContext } from '../theme/locale.ts';
import { useDateLocale } from './getT.ts';
import { initJsApi, nowInPallwick } from './initJsApi.ts';
import { useClickPreventionOnDoubleClick } from './useClickPreventionOnDoubleClick.ts';
import { useControlledValue } from './useControlledValue.ts';
import { cancelRaf, wrapperRaf } from './wrapperRaf.ts';

it('tells a click from a double-click', async () => {
  const calls: string[] = [];
  function Target() {
    const [onClick, onDoubleClick] = useClickPreventionOnDoubleClick(
      () => calls.push('click'),
      () => calls.push('double'),
    );
    return (
      <button type="button" onClick={onClick} onDoubleClick={onDoubleClick}>
        Target
      </button>
    );
  }
  await render(<Target />);
  // The browser sends two clicks before the double-click. The second click cancels the first one's
  // wait and the double-click cancels the second's, so only "double" is recorded.
  await page.getByText('Target').dblClick();
  await page.getByText('Target').click();
  // The single click arrives 300 ms late, hence the poll.
  await expect.poll(() => calls).toEqual(['double', 'click']);
});

it('lets a given value win over the component’s own', async () => {
  const { result, rerender, act } = await renderHook(
    (props?: { value?: string }) => useControlledValue(props?.value, 'default'),
    { initialProps: {} },
  );
  // Sets the component's own value, which has to outlast the time when a value is given from
  // outside.
  await act(() => result.current[1]('own'));
  await rerender({ value: 'given' });
  await act(() => result.current[1]('ignored'));
  expect(result.current[0]).toBe('given');
  await rerender({});
  // Neither "given" nor "ignored" has replaced the component's own value.
  expect(result.current[0]).toBe('own');
});

it('names the date locale of a given locale, or the context’s', async () => {
  const { result, rerender } = await renderHook(
    (props?: { locale?: string }) => useDateLocale(props?.locale),
    {
      initialProps: {},
      // The context's "ja" counts only while no locale is passed.
      wrapper: ({ children }) => <LocaleContext value="ja">{children}</LocaleContext>,
    },
  );
  expect(result.current).toBe('ja');
  for (const [locale, name] of [
    ['en_US', 'en'],
    ['en', undefined],
    ['zh-HK', 'zh-hk'],
  ] as const) {
    await rerender({ locale });
    // "en" gives undefined and not the context's "ja": a given locale that isn't in the table
    // doesn't fall back.
    expect(result.current).toBe(name);
  }
});

it('calls back after so many frames', async () => {
  const cancelled = vi.fn();
  // Cancelled before its frame comes. The check waits until the end, when several frames have
  // passed.
  cancelRaf(wrapperRaf(cancelled));
  let frames = 0;
  const count = () => {
    frames++;
    requestAnimationFrame(count);
  };
  // Counting starts before the wait, so the frames of the wait are all counted.
  requestAnimationFrame(count);
  await new Promise<void>((resolve) => wrapperRaf(resolve, 3));
  expect(frames).toBeGreaterThanOrEqual(3);
  expect(cancelled).not.toHaveBeenCalled();
});

it('looks up the functions of the top window', async () => {
  // The tests run in a frame, whose top window is the runner's.
  const top = window.top as Window;
  const scan = vi.fn();
  top.JsApiFromTop = { scan, isPallwick: () => true };
  // This window isn't the top one, so the function passed here isn't registered, and "ignored" is
  // missing below.
  const getApi = initJsApi({ ignored: vi.fn() });
  expect(getApi('scan')).toBe(scan);
  // An import is a live binding, so it shows the value that `initJsApi` has just assigned.
  expect(nowInPallwick).toBe(true);
  const onFail = vi.fn();
  const missing = getApi('ignored');
  await expect(missing({ onFail })).rejects.toThrow('未找到对应的jsapi ignored');
  expect(onFail).toHaveBeenCalledOnce();
  // The top window outlasts this test, so the functions have to be taken off it again.
  delete top.JsApiFromTop;
});
