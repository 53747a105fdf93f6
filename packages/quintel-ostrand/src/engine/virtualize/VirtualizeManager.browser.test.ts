/*
 * Drives the manager in a real browser layout, as its results depend on measured heights and
 * scroll positions. `openEditor` builds a scroller 400 pixels high and a small DOM renderer that
 * the manager calls whenever it wants other blocks. It renders once, configures the view and
 * starts the manager; most tests then await `initView`, so that the first blocks are measured
 * before they scroll or edit. Each editor registers its cleanup in a shared list, which is emptied
 * after every test.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { Block, Document, type Node, Text, Value } from '../../model/index.ts';
import { Controller } from '../Controller.ts';
import { createVirtualizeManager } from './VirtualizeManager.ts';

let disposals: (() => void)[] = [];
afterEach(() => {
  // `splice` empties the list before the first cleanup runs, so none can run twice.
  for (const dispose of disposals.splice(0)) dispose();
  disposals = [];
});

const createBlock = (text: string) => Block.create({ nodes: [Text.create(text)] });

const isHigh = (index: number) => index % 5 === 0;

/** An editor that renders by the page's own calls. By default, every fifth block is higher. */
function openEditor(
  count: number,
  getHeight = (index: number): number => (isHigh(index) ? 90 : 30),
) {
  // The text of a block is its index, from which `createElement` works out the height.
  const nodes = Array.from({ length: count }, (_, index) => createBlock(`${index}`));
  const controller = Controller.create({
    value: Value.create({ document: Document.create({ nodes }) }),
    enableVirtualize: createVirtualizeManager,
  });
  const manager = controller.virtualizeManager;
  if (!manager) throw new Error('The editor keeps the whole document in the page.');

  const scroller = document.createElement('div');
  scroller.style.cssText = 'height: 400px; overflow: auto; margin-top: 30px';
  // The spacer of 50 and the padding of 10 put the content 60 pixels below the top of the
  // scroller, so a wrong distance between the two would show. `flow-root` keeps the margins of the
  // outer blocks inside the content.
  scroller.innerHTML =
    '<div style="height: 50px"></div><div class="editor" style="padding-top: 10px"><div data-ostrand-editable="true" style="display: flow-root"></div></div>';
  document.body.append(scroller);
  const editor = scroller.querySelector('.editor') as HTMLElement;
  const content = editor.firstElementChild as HTMLElement;
  // `measureCurrentViewBlocks` finds the parent of the blocks by the key of the document.
  content.dataset.ostrandKey = controller.view.key;

  // Elements are kept by key, so a block that comes back gets the same element again.
  const elements = new Map<string, HTMLElement>();
  const createElement = (node: Node) => {
    const element = elements.get(node.key) ?? document.createElement('div');
    elements.set(node.key, element);
    element.dataset.ostrandKey = node.key;
    element.textContent = node.text;
    // The margins of neighbours collapse, so the gap between two blocks is 12, not 20. A text that
    // isn't a number gives NaN, which the default function counts as a low block of 30.
    element.style.cssText = `height: ${getHeight(Number(node.text))}px; margin: 8px 0 12px`;
    return element;
  };
  // These have no key, which is how the tests tell them from blocks.
  const placeholders = [document.createElement('div'), document.createElement('div')] as const;
  const resize = (
    element: HTMLElement,
    height: number,
    marginTop: number,
    marginBottom: number,
  ) => {
    element.style.cssText = `height: ${height}px; margin: ${marginTop}px 0 ${marginBottom}px`;
    return element;
  };
  let renderings = 0;
  /** Leaves elements that stay where they are, as React does. */
  const render = () => {
    renderings += 1;
    const { outputManager: output } = manager;
    const wanted = [
      resize(placeholders[0], output.beforePlaceholderHeight, output.placeholderMarginTop, 0),
      ...output.mountedBlocks.map(({ index }) =>
        createElement(controller.view.assertNodeByPath([index])),
      ),
      resize(placeholders[1], output.afterPlaceholderHeight, 0, output.placeholderMarginBottom),
    ];
    const kept = new Set<Element>(wanted);
    // Superfluous elements go first, so that those that stay are already in place and needn't be
    // inserted again.
    for (const child of [...content.children]) if (!kept.has(child)) child.remove();
    for (const [index, element] of wanted.entries()) {
      const current = content.children[index];
      if (current !== element) content.insertBefore(element, current ?? null);
    }
  };
  // `initView` measures what the page has, so the first blocks have to be there before it.
  render();
  manager.configView({
    scrollContainer: scroller,
    editorContainer: editor,
    triggerViewUpdate: render,
  });
  manager.start();
  disposals.push(() => {
    controller.destroy();
    scroller.remove();
  });
  // Probes three heights of the visible part. Between two blocks the point hits the content
  // itself, which is fine; a placeholder is neither the content nor has a key, and gives false.
  const getVisibleText = () => {
    const { top, left } = scroller.getBoundingClientRect();
    return [60, 200, 390].map((y) => {
      const element = document.elementsFromPoint(left + 20, top + y).at(0);
      return element === content || element?.hasAttribute('data-ostrand-key');
    });
  };
  return {
    controller,
    manager,
    scroller,
    content,
    render,
    getVisibleText,
    // A function, because a plain property would keep the number from when the editor was opened.
    countRenderings: () => renderings,
  };
}

it('keeps only the blocks near the visible part in the page, and never shows a gap', async () => {
  const { manager, scroller, content, getVisibleText, controller } = openEditor(10_000);
  await manager.initView();
  expect(content.childElementCount).toBeLessThan(60);
  // The two placeholders are children as well, but not blocks.
  expect(controller.visibles).toHaveLength(content.childElementCount - 2);
  // Mixes small steps, far jumps and ways back up.
  for (const top of [300, 700, 5000, 100_000, 99_500, 98_000, 0]) {
    scroller.scrollTop = top;
    // A dispatched event runs the handler at once, so the expectations hold without waiting for a
    // frame.
    scroller.dispatchEvent(new Event('scroll'));
    expect(getVisibleText()).toEqual([true, true, true]);
    expect(content.childElementCount).toBeLessThan(80);
  }
});

it('looks for new blocks after an animation has scrolled, not only after the scroll event', async () => {
  const { manager, scroller } = openEditor(10_000);
  await manager.initView();
  let frame = 0;
  const scroll = () => {
    scroller.scrollTop += 5;
    frame = requestAnimationFrame(scroll);
  };
  scroll();
  disposals.push(() => cancelAnimationFrame(frame));
  const onScrolled = vi.fn();
  // Without the listener, the callback can come from nothing but the watch. This also ends a watch
  // that is already pending, which would make the next call return early.
  manager.viewManager?.destroyScrollListener();
  manager.viewManager?.watchAnimation(onScrolled);
  await vi.waitFor(() => expect(onScrolled).toHaveBeenCalledOnce());
});

// With its gap, a block takes 312 pixels at the top and 22 further down. Two of the former nearly
// fill the 400 visible pixels, but about 19 of the latter are needed, so a count based on the
// first ones falls short.
it('fills the visible part also where blocks are much lower than the first ones', async () => {
  const { manager, scroller, getVisibleText } = openEditor(2000, (index) =>
    index < 60 ? 300 : 10,
  );
  await manager.initView();
  scroller.scrollTop = scroller.scrollHeight / 2;
  scroller.dispatchEvent(new Event('scroll'));
  expect(getVisibleText()).toEqual([true, true, true]);
});

it('has few blocks in the page while the user jumps, and the others after a pause', async () => {
  const { manager, scroller, content } = openEditor(10_000);
  await manager.initView();
  for (const top of [50_000, 100_000, 20_000]) {
    scroller.scrollTop = top;
    scroller.dispatchEvent(new Event('scroll'));
    // During a jump the buffer is 60 pixels on each side, which makes 520 in all. Five blocks take
    // 270 with their gaps, 54 each on average, so about 10 are enough.
    expect(content.childElementCount).toBeLessThan(20);
  }
  // After the pause the buffer is 500 on each side: 1400 pixels take about 26 blocks, and the
  // placeholders add two.
  await vi.waitFor(() => expect(content.childElementCount).toBeGreaterThan(25));
});

it('keeps the heights that it knows while the panel around the editor is closed', async () => {
  const { manager, scroller, content, controller } = openEditor(300);
  await manager.initView();
  const { height } = manager.nodeManager.getLayout(controller.view);
  scroller.style.display = 'none';
  // Within the closed panel each of these elements would measure 0; the handler has to drop them
  // all rather than store that.
  manager.resizeHandler([...content.children].map((target) => ({ target })));
  expect(manager.nodeManager.getLayout(controller.view).height).toBe(height);
});

it('moves nothing that the user reads when higher blocks come in above it', async () => {
  const { manager, scroller, content } = openEditor(10_000);
  const nextFrame = () => new Promise(requestAnimationFrame);
  await manager.initView();
  scroller.scrollTop = 50_000;
  // The jump and the measuring after it need a few frames to settle before positions are compared.
  for (let count = 0; count < 4; count += 1) await nextFrame();
  const { top } = scroller.getBoundingClientRect();
  const getTop = (element: Element) => element.getBoundingClientRect().top;
  // 40 steps of 60 go up by 2400 pixels, well past the buffer of 500, so blocks that were not
  // measured come in above.
  for (let step = 0; step < 40; step += 1) {
    const read = [...content.children].find((element) => getTop(element) > top + 100);
    if (!read) throw new Error('The page is empty.');
    const before = getTop(read);
    scroller.scrollTop -= 60;
    await nextFrame();
    await nextFrame();
    // Scrolling up by 60 moves the element down by 60. With 0 digits, the difference has to stay
    // below half a pixel.
    expect(getTop(read)).toBeCloseTo(before + 60, 0);
  }
});

it('scrolls to a block that the view renders later', async () => {
  const { manager, scroller, render, controller } = openEditor(1000);
  await manager.initView();
  // Configuring creates another view manager without listeners, so `start` has to follow again.
  manager.configView({
    scrollContainer: scroller,
    editorContainer: scroller.querySelector('.editor') as HTMLElement,
    // Renders in a later task, so the new blocks don't exist yet when the manager first tries to
    // measure them.
    triggerViewUpdate: () => setTimeout(render),
  });
  manager.start();
  const key = controller.view.nodes[500]?.key ?? '';
  expect(manager.scrollToUnmountedBlock(key)).toBe(true);
  await vi.waitFor(() => {
    const { top, bottom } = scroller.getBoundingClientRect();
    const block = scroller.querySelector(`[data-ostrand-key="${key}"]`)?.getBoundingClientRect();
    expect(block?.top).toBeGreaterThan(top);
    expect(block?.bottom).toBeLessThan(bottom);
  });
  // 500 is divisible by 5, so this is one of the high blocks.
  expect(manager.nodeManager.getCachedBlockPropsByKey(key)).toMatchObject({ height: 90 });
  // The block is in the page now, so there is nothing to scroll to.
  expect(manager.scrollToUnmountedBlock(key)).toBe(false);
});

it('has a block in the page as soon as it has scrolled there, however high the others are', async () => {
  const { manager, content, controller } = openEditor(1000, () => 200);
  await manager.initView();
  const key = controller.view.nodes[500]?.key ?? '';
  expect(manager.scrollToUnmountedBlock(key)).toBe(true);
  // Runs the workflow directly instead of waiting for the scroll event.
  await manager.workflowByCurrentViewPort();
  expect(content.querySelector(`[data-ostrand-key="${key}"]`)).not.toBeNull();
});

it('renders nothing while what the page has is enough', async () => {
  const { manager, scroller, countRenderings } = openEditor(1000);
  await manager.initView();
  const before = countRenderings();
  // The first blocks reach to about 840: the visible part ends at 340, as the content begins 60
  // down, and the buffer adds 500. After the scroll it ends at 440, and the handler asks for half
  // the buffer, 250, so 690 is still covered.
  scroller.scrollTop = 100;
  scroller.dispatchEvent(new Event('scroll'));
  expect(countRenderings()).toBe(before);
});

it('stands for the other blocks with as much room as they take', async () => {
  const { manager, content, scroller, controller } = openEditor(300);
  await manager.initView();
  // Scrolls through everything, so that every block was measured.
  for (let top = 0; top < scroller.scrollHeight; top += 300) {
    // Steps of 300 are shorter than the visible 400, so no block is passed over.
    scroller.scrollTop = top;
    scroller.dispatchEvent(new Event('scroll'));
    manager.nodeManager.loadMeasureResult(
      manager.viewManager?.measureCurrentViewBlocks(controller.view.key) ?? new Map(),
    );
  }
  // 240 blocks of 30 and 60 of 90 pixels, 299 gaps of 12, and the outer margins.
  const height = 240 * 30 + 60 * 90 + 299 * 12 + 8 + 12;
  // At each place the placeholders stand for other blocks, but the sum must be the same 16208
  // pixels.
  for (const top of [0, 3000, 9000, scroller.scrollHeight]) {
    scroller.scrollTop = top;
    await manager.workflowByCurrentViewPort();
    expect(content.getBoundingClientRect().height).toBeCloseTo(height, 0);
  }
  manager.viewManager?.scrollToNodeByIndex(100, controller.view);
  await manager.workflowByCurrentViewPort();
  const key = controller.view.nodes[100]?.key;
  const block = content.querySelector(`[data-ostrand-key="${key}"]`);
  const distance = (block?.getBoundingClientRect().top ?? 0) - scroller.getBoundingClientRect().top;
  // The start of a block lies at the end of the one before it, so the gap of 12 remains above it.
  expect(distance).toBeCloseTo(12, 0);
});

it('follows the document, also with a rendering before the flush', async () => {
  const { manager, controller, scroller, render, content } = openEditor(1000);
  await manager.initView();
  scroller.scrollTop = 5000;
  await manager.workflowByCurrentViewPort();
  const { startBlockOffset, startBlockKey } = manager.outputManager;
  const insert = (index: number) =>
    controller.applyOperation({ type: 'insert_node', path: [index], node: createBlock('new') });
  // A block above the range shifts the offsets by one while the first key stays. No flush has
  // happened yet: reading `outputManager` is what takes the new view into account.
  insert(0);
  expect(manager.outputManager).toMatchObject({
    startBlockOffset: startBlockOffset + 1,
    startBlockKey,
  });
  // Lies within the range, which now starts one further down, so the new block has to be rendered.
  insert(startBlockOffset + 5);
  render();
  expect(content.textContent).toContain('new');
  controller.flush();
  // The flush publishes the keys that the rendering before it has already used.
  expect(controller.visibles).toEqual(manager.outputManager.getBlockKeys());
});

it('starts and stops', () => {
  const error = vi.spyOn(console, 'error').mockReturnValue(undefined);
  const { manager, countRenderings } = openEditor(10);
  const before = countRenderings();
  // `initView` never ran, so this logs the expected error, and still renders with the id -1.
  manager.stop(true);
  expect(manager.virtualizeId).toBe(-1);
  // The next id is the last one plus one, so -1 becomes 0. The view is configured, and no second
  // error is logged.
  manager.start(true);
  expect(manager.virtualizeId).toBe(0);
  expect(countRenderings()).toBe(before + 2);
  expect(error).toHaveBeenCalledExactlyOnceWith(
    'VirtualizeManager error: stop invoked before UI Related Manager initialization',
  );
  error.mockRestore();
});
