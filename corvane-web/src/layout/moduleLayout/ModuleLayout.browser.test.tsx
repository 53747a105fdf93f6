/*
 * Drives the column layout in a real browser and checks what its resizers, its folded detail and
 * its slide-over panel do. The drag tests mount `Columns`, which joins the layout to the stored
 * width settings, press on a resizer through `grab` and then measure the column that holds it.
 * Saved widths are checked through the request count, the user setting or a second mount on the
 * same backend. The last two groups use plain content and callbacks, and set the viewport first
 * because the result depends on the room.
 */
import { renderFeature } from 'corvane-testing/feature';
import { useState } from 'react';
import { createPortal } from 'react-dom';
import { describe, expect, it, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { renderInKit } from '#web/components/testing/renderInKit.tsx';
import { ModuleLayout, useLayoutColumnWidthSetting, useTabTitle } from '../index.ts';

/**
 * Plays the part of a module: the widths come from the settings, while the collapsed state is
 * local, so a new mount starts expanded. With `exitDragOnCollapse` the collapsed navigation is
 * removed, resizer included.
 */
function Columns({ exitDragOnCollapse = false }) {
  const widths = useLayoutColumnWidthSetting();
  const [isCollapsed, setIsCollapsed] = useState(false);
  useTabTitle({ iconType: 'mail', text: 'Inbox' });
  return (
    <div style={{ height: 400 }}>
      <ModuleLayout
        navigation={!(isCollapsed && exitDragOnCollapse) && 'Folders'}
        list="Mails"
        detail="Mail"
        navigationWidth={isCollapsed ? 64 : widths.navigationWidth}
        navigationCollapseDrag={{
          minExpandedWidth: 220,
          collapseAt: 150,
          collapsedWidth: 64,
          exitDragOnCollapse,
        }}
        onNavigationCollapsedChange={setIsCollapsed}
        onNavigationWidthChange={(width) => {
          // The layout reports an expansion only as a new width. Without this line the column
          // would stay at 64 after the drag.
          setIsCollapsed(false);
          widths.updateNavigationWidth(width);
        }}
        listWidth={widths.listWidth}
        onListWidthChange={widths.updateListWidth}
      />
    </div>
  );
}

const navigation = page.getByRole('separator', { name: 'Resize the navigation' });
const list = page.getByRole('separator', { name: 'Resize the list' });
/**
 * A resizer is a direct child of its column, so the parent's width is the column's width.
 */
const widthOf = (resizer: typeof list) => resizer.element().parentElement?.offsetWidth;
/**
 * Polls because crossing a threshold animates the width for 160 ms, and the column passes through
 * values in between.
 */
const expectWidth = (resizer: typeof list, width: number) =>
  expect.poll(() => widthOf(resizer)).toBe(width);

/** Presses the real mouse on a resizer; positions are given as the column's width. */
async function grab(resizer: typeof list) {
  // Measured once, at the press, so later positions count from where the column's left edge was
  // then.
  const column = resizer.element().parentElement?.getBoundingClientRect() ?? new DOMRect();
  // The mouse events use the coordinates of the outermost page, while the test may run in a scaled
  // iframe. Without a frame the fallback gives an offset of 0 and a scale of 1.
  const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth);
  const scale = frame.width / innerWidth;
  const send = (type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', width: number) =>
    cdp().send('Input.dispatchMouseEvent', {
      type,
      button: 'left',
      clickCount: 1,
      x: frame.left + (column.left + width) * scale,
      y: frame.top + (column.top + 100) * scale,
    });
  await send('mousePressed', column.width);
  return {
    moveTo: (width: number) => send('mouseMoved', width),
    releaseAt: (width: number) => send('mouseReleased', width),
  };
}

// From 232, a pointer at 180 is held at the minimum of 220, and 148 is below 150 and collapses. At
// 218 the column stays at 64, since expanding takes 220, and 300 expands it within the same drag.
it('collapses and expands within one drag, saves once, and restores the widths', async () => {
  const first = await renderFeature(<Columns />);
  expect(first.getOwnTab()).toMatchObject({ title: { text: 'Inbox' } });
  const drag = await grab(navigation);
  for (const [pointer, width] of [
    [180, 220],
    [148, 64],
    [218, 64],
    [300, 300],
  ] as const) {
    await drag.moveTo(pointer);
    await expectWidth(navigation, width);
  }
  await drag.releaseAt(300);
  // The release at 300 lies below the list's minimum, so 360 is what gets saved.
  await (await grab(list)).releaseAt(300);
  await expectWidth(list, 360);
  // One request for each of the two drags: the positions on the way are only previews.
  await expect
    .poll(() => first.backend.control.countRequests({}))
    .toMatchObject({ SettingGeneralUpdateSettings: 2 });

  first.close();
  await renderFeature(<Columns />, { backend: first.backend });
  expect([widthOf(navigation), widthOf(list)]).toEqual([300, 360]);
});

// The release alone must be enough to collapse, as no separate move comes before it. At 120 the
// column, which starts at 64, is still short of 220, so the drag ends collapsed and the stored 400
// is not overwritten.
it('keeps the stored width after a flick that collapses and a nudge that does not expand', async () => {
  const { sdk } = await renderFeature(<Columns />);
  await (await grab(navigation)).releaseAt(400);
  await expectWidth(navigation, 400);
  await (await grab(navigation)).releaseAt(100);
  await expectWidth(navigation, 64);
  await (await grab(navigation)).releaseAt(120);
  expect(sdk.globalConfigSDK.getUserSettingRM().value.userSetting.splitterNavWidth).toBe(400);
  await expectWidth(navigation, 64);
});

it('ends the drag at once in a layout that removes the collapsed column', async () => {
  await renderFeature(<Columns exitDragOnCollapse />);
  const drag = await grab(navigation);
  await drag.moveTo(100);
  await expect.element(navigation).not.toBeInTheDocument();
  // The drag was aborted at the collapse, so this release must not count as an expansion to 300.
  await drag.releaseAt(300);
  expect(navigation.query()).toBeNull();
});

// A step from 232 would give 216 and stops at 220. The next one jumps to 64, because widths
// between the two are skipped, and ArrowRight jumps back to 220.
it('resizes, collapses and expands by keyboard', async () => {
  await renderFeature(<Columns />);
  navigation.element().focus();
  for (const [key, width] of [
    ['{ArrowLeft}', 220],
    ['{ArrowLeft}', 64],
    ['{ArrowRight}', 220],
    ['{End}', 535],
  ] as const) {
    await userEvent.keyboard(key);
    await expectWidth(navigation, width);
  }
});

it('lets an open item slide over the list where two columns have no room', async () => {
  const onBack = vi.fn();
  const onSlidePanelHide = vi.fn();
  const columns = (hasOpenItem: boolean) => (
    <div style={{ height: 400 }}>
      <ModuleLayout
        navigation={<p>Folders</p>}
        list="Mails"
        detail="Mail"
        hasOpenItem={hasOpenItem}
        onBack={onBack}
        onSlidePanelHide={onSlidePanelHide}
      />
    </div>
  );
  // Beside a navigation of 232 at most 408 px remain, less than the 680 that a list of 360 and a
  // detail of 320 need.
  await page.viewport(640, 480);
  const { rerender } = await renderInKit(columns(true));
  const mail = page.getByText('Mail', { exact: true });
  const right = () => mail.element().getBoundingClientRect().right;
  await expect.poll(right).toBeLessThanOrEqual(640);
  // In a folded layout the item counts as open in a column, so a click elsewhere does not hide it.
  await page.getByText('Folders').click();
  expect(onSlidePanelHide).not.toHaveBeenCalled();
  await page.getByRole('button', { name: 'Back' }).click();
  expect(onBack).toHaveBeenCalledOnce();
  await rerender(columns(false));
  await expect.element(mail).not.toBeInTheDocument();
  // With room for both columns the detail shows again, although `hasOpenItem` is still false.
  await page.viewport(1280, 720);
  await expect.element(mail).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Back' })).not.toBeInTheDocument();
});

// The row is 80 px wide to keep its centre on the uncovered part of the list. At full width its
// centre would be near 756, under a panel that starts near 609. "Undo" is rendered into the body,
// beside the page, and "Quick reply" carries the ignore attribute, so neither hides the panel.
describe('the slide-over panel', () => {
  it.each([
    ['Folders', false, 1],
    ['Quick reply', false, 0],
    ['Undo', false, 0],
    ['Mail', false, 0],
    ['Row', false, 0],
    ['Row', true, 1],
  ])('on a click on "%s" (list closes: %s) hides %d times', async (text, closes, times) => {
    const onHide = vi.fn();
    await page.viewport(1280, 720);
    await renderInKit(
      <div style={{ height: 400 }}>
        <ModuleLayout
          detailMode="slide"
          navigation={
            <>
              <p>Folders</p>
              <p data-layout-ignore-click="1">Quick reply</p>
            </>
          }
          list={<p style={{ width: 80 }}>Row</p>}
          detail={<p>Mail</p>}
          onSlidePanelHide={onHide}
          isCloseSlidePanelWhenClickList={closes}
        />
        {createPortal(<p style={{ position: 'fixed', top: 100 }}>Undo</p>, document.body)}
      </div>,
    );
    await page.getByText(text, { exact: true }).click();
    expect(onHide).toHaveBeenCalledTimes(times);
  });
});
