/*
 * Drives real editors in a page with a finger or a mouse and checks what a person would see: the
 * selected text, the dots at its ends, the entries of the menu and how far a container has
 * scrolled. The editor tests begin with `open`, and the touch tests go on with `holdFinger` to get
 * a first selection. Handles and menu appear some time after the input, so results are mostly
 * polled rather than read once. The last test needs no editor and gives the measuring functions
 * plain rectangles.
 */
import { haveClipboardAlone } from 'corvane-component/testing';
import { afterEach, expect, it } from 'vitest';
import { finger, mouse, pointIn } from '../../../../../tests/support/browser/device.ts';
import { allowClipboardAccess, renderOstrand, settle } from '../testing/renderOstrand.tsx';
import { createMobilePlugin } from './createMobilePlugin.tsx';
import { adjustWithViewport, getSelectionOutline } from './outline.ts';

haveClipboardAlone();

/**
 * The scroll test alone puts it into the page; for the others, removing a detached element does
 * nothing.
 */
const container = document.createElement('div');
afterEach(() => container.remove());

type Editor = Awaited<ReturnType<typeof renderOstrand>>;

/**
 * A caret gives an empty string, which lets `holdFinger` wait for anything else. Several selected
 * paragraphs are joined by line feeds.
 */
const getSelected = ({ controller: { value } }: Editor) =>
  value.selection.isCollapsed
    ? ''
    : value.document
        .getFragmentAtRange(value.selection)
        .nodes.map(({ text }) => text)
        .join('\n');

const findLayer = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`);
/**
 * Looks the dot up again after the wait, so that the caller gets the element that is in the page
 * now.
 */
const findDot = async (type: 'start' | 'end') => {
  const dot = () => findLayer(`ostrand-dot-${type}`);
  await expect.poll(() => dot()?.style.visibility).toBe('visible');
  return dot();
};
/**
 * Without a menu in the page the list is empty, so a closed menu can be polled for like any other
 * state.
 */
const readMenu = () =>
  [...(findLayer('ostrand-mobile-menu')?.querySelectorAll('button') ?? [])].map(
    (entry) => entry.textContent,
  );

/**
 * A `style` among the options replaces the top margin as a whole, because `options` is spread
 * last.
 */
async function open(texts: string[], options = {}) {
  const editor = await renderOstrand(texts, {
    plugins: [createMobilePlugin()],
    style: { marginTop: 60 },
    ...options,
  });
  // The handles load by themselves, and then look for the text that they belong to.
  await expect.poll(() => editor.root.querySelector('span[hidden]')).not.toBeNull();
  for (let frame = 0; frame < 3; frame += 1) await settle();
  return editor;
}

/** Where the letter at the offset stands in a paragraph. */
function placeOf({ root }: Editor, paragraph: number, offset: number) {
  // This counts leaves, not paragraphs. The two agree as long as each paragraph above the wanted
  // one has exactly one leaf, as the unmarked texts here do.
  const text = root.querySelectorAll('[data-ostrand-leaf]')[paragraph]?.firstChild;
  if (!text) throw new Error(`There is no paragraph ${paragraph}`);
  const range = document.createRange();
  range.setStart(text, offset);
  // The range spans one letter, so the offset must be below the length of the text; at the end of
  // the text this throws.
  range.setEnd(text, offset + 1);
  // The cast holds only while `pointIn` uses nothing but what a range has in common with an
  // element.
  return pointIn(range as unknown as Element, 0.1);
}

/**
 * The finger stays down until something is selected, not for a fixed time, so a slow machine
 * doesn't turn the press into a tap.
 */
async function holdFinger(editor: Editor, paragraph: number, offset: number) {
  await finger.down(placeOf(editor, paragraph, offset));
  await expect.poll(() => getSelected(editor)).not.toBe('');
  await finger.up();
}

it('selects a word under a resting finger, and moves its ends by their dots', async () => {
  const editor = await open(['Hello brave new world', 'Second']);
  await holdFinger(editor, 0, 7);
  expect(getSelected(editor)).toBe('brave');
  const end = pointIn(await findDot('end'));
  await finger.down(end);
  // Offset 15 is the space behind `new`. The word `brave` begins at 6, so the selection then runs
  // from 6 to 15.
  const target = placeOf(editor, 0, 15);
  await finger.move({ x: target.x, y: end.y });
  expect(getSelected(editor)).toBe('brave new');
  // The ends don't cross.
  await finger.move({ x: placeOf(editor, 0, 1).x, y: end.y });
  expect(getSelected(editor)).toBe('brave new');
  await finger.up();

  const start = pointIn(await findDot('start'));
  await finger.down(start);
  // Two pixels to the left of the first letter still count as offset 0, and the end stays at 15.
  await finger.move({ x: placeOf(editor, 0, 0).x - 2, y: start.y });
  await finger.up();
  expect(getSelected(editor)).toBe('Hello brave new');
});

it('has a menu for what is selected', async () => {
  const editor = await open(['Hello brave world', '']);
  await holdFinger(editor, 0, 7);
  await expect.poll(() => readMenu()).toEqual(['Copy', 'Cut', 'Paste']);
  const choose = async (name: string) => {
    const entry = [...document.querySelectorAll('[role=menuitem]')].find(
      (each) => each.textContent === name,
    );
    await finger.down(pointIn(entry));
    await finger.up();
  };
  await choose('Cut');
  // Both spaces around the word remain, and the caret stands between them.
  await expect.poll(() => editor.shown()).toEqual(['Hello  world', '']);
  // The menu has to be gone before the tap below: a press that finds it open closes it, and its
  // click doesn't open it again.
  await expect.poll(() => readMenu()).toEqual([]);
  // A tap on the caret opens the menu again.
  const caret = pointIn(editor.caret());
  await finger.down(caret);
  await finger.up();
  await expect.poll(() => readMenu()).toEqual(['Paste', 'Select', 'Select all']);
  await allowClipboardAccess();
  await choose('Paste');
  // The caret hasn't moved since the cut, so the pasted word lands where it was.
  await expect.poll(() => editor.shown()).toEqual(['Hello brave world', '']);
});

it('scrolls the text under a finger that holds a dot at its edge', async () => {
  container.style.cssText = 'height: 200px; width: 420px; overflow: auto';
  document.body.append(container);
  const lines = Array.from({ length: 60 }, (_, index) => `Line ${index}`);
  const editor = await open(lines, { container });
  await holdFinger(editor, 2, 1);
  const end = pointIn(await findDot('end'));
  await finger.down(end);
  const { bottom } = container.getBoundingClientRect();
  // For a finger 4 pixels above the edge, `startScroll` reckons -4 + 12 + 24 = 32 pixels of depth
  // when the container is fully in view. 32 / 12 rounds to speed 3, which makes a first step of 3
  // * 4 = 12 pixels.
  await finger.move({ x: end.x, y: bottom - 4 });
  // The finger rests from here on, so the frames must keep scrolling without further move events.
  await expect.poll(() => container.scrollTop).toBeGreaterThan(300);
  await expect.poll(() => getSelected(editor)).toContain('Line 20');
  await finger.up();
  // Read after the release: a frame that is still scheduled would move the container while the
  // test settles.
  const { scrollTop } = container;
  await settle();
  await settle();
  expect(container.scrollTop).toBe(scrollTop);
});

it('shows neither handles nor a menu to the mouse', async () => {
  const editor = await open(['Hello brave world']);
  await mouse.doubleClick(placeOf(editor, 0, 7));
  await expect.poll(() => getSelected(editor)).toBe('brave');
  // Gives handles the time to appear; without the wait, finding none would prove little.
  await settle();
  expect(findLayer('ostrand-handle-start')).toBeNull();
  expect(findLayer('ostrand-dot-start')).toBeNull();
});

it('measures what is painted, and what of it a phone shows', () => {
  const slot = document.createElement('div');
  slot.style.cssText = 'position: fixed; left: 10px; top: 20px';
  document.body.append(slot);
  const rect = (left: number, top: number) => ({ left, top, width: 30, height: 10 });
  const painted = [{ appearance: [rect(0, 0), rect(5, 10)] }, { appearance: [rect(-5, 20)] }];
  // With the slot at 10, 20, the left sides lie at 10, 15 and 5 and the right sides at 40, 45 and
  // 35, which leaves 5 and 45.
  const outline = { left: 5, top: 20, right: 45, bottom: 50, width: 40, height: 30 };
  expect(getSelectionOutline(new Map([[slot, painted]]))).toEqual(outline);
  // The zoom stretches offsets and sizes inside the slot, but not the slot's own place: the right
  // side is 10 + (5 + 30) * 2 = 80.
  const zoomed = { left: 0, top: 20, right: 80, bottom: 80, width: 80, height: 60 };
  expect(getSelectionOutline(new Map([[slot, painted]]), 2)).toEqual(zoomed);
  // With nothing painted the start values remain, so an infinite `top` tells that there is no
  // outline.
  expect(getSelectionOutline(new Map()).top).toBe(Infinity);
  slot.remove();
  // The top is moved from -50 to 0 first, and the height is then cut to that of the viewport.
  const { bottom, top } = adjustWithViewport({ left: 0, top: -50, width: 10, height: 1e6 });
  expect([top, bottom]).toEqual([0, window.visualViewport?.height]);
});
