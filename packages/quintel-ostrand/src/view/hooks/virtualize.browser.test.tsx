/*
 * Runs the editor on long documents in a scrolling box 300 pixels high, so that blocks out of
 * sight may be missing from the page. The tests move the caret to far places, type there, and look
 * at both the document and the blocks shown. The last one scales the editor and expects every
 * block to be there.
 */
import type { CSSProperties } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { createVirtualizeManager } from '../../engine/index.ts';
import { scrollToNodeByKey } from '../dom/scrolling.ts';
import { createValue, press, readText, renderOstrand, settle } from '../testing/renderOstrand.tsx';

/**
 * The paragraphs have from 0 to 39 words after their number, so their heights differ and none can
 * be told from its index alone.
 */
const paragraphs = Array.from(
  { length: 10_000 },
  (_, index) => `${index} ${'words '.repeat(index % 40)}`,
);

const container = document.createElement('div');
afterEach(() => container.remove());

async function openLong(texts = paragraphs, style: CSSProperties = {}) {
  container.style.cssText = 'height: 300px; width: 420px; overflow: auto';
  document.body.append(container);
  const settings = { enableVirtualize: createVirtualizeManager, container, style };
  const editor = await renderOstrand(createValue(texts), settings);
  await settle();
  await settle();
  return editor;
}

it('types, and breaks a line, in the middle of a long document', async () => {
  const { shown, placeCaret, controller } = await openLong();
  await placeCaret(5000, 0);
  await userEvent.keyboard('new{Enter}');
  await press('x');
  expect(readText(controller.value).slice(5000, 5002)).toEqual(['new', `x${paragraphs[5000]}`]);
  expect(shown()).toContain('new');
});

it('brings the caret into sight, wherever it is', async () => {
  const { caret, placeCaret, controller } = await openLong();
  const isCaretInSight = () => {
    // Without a painted caret both edges are -1, which is above a box that begins at or below the
    // top of the window, and so counts as out of sight.
    const { top = -1, bottom = -1 } = caret()?.getBoundingClientRect() ?? {};
    const view = container.getBoundingClientRect();
    return top >= view.top && bottom <= view.bottom;
  };
  await placeCaret(9000, 2);
  await vi.waitFor(() => expect(isCaretInSight()).toBe(true));
  container.scrollTop = 0;
  await vi.waitFor(() => expect(isCaretInSight()).toBe(false));
  await press('x');
  await vi.waitFor(() => expect(isCaretInSight()).toBe(true));

  const { key } = controller.view.assertNodeByPath([3000]);
  const element = await scrollToNodeByKey(key, controller);
  expect(element?.textContent).toBe(paragraphs[3000]);
});

it('drops the blocks that a place far away turns out not to need', async () => {
  const texts = Array.from({ length: 1000 }, () => 'words '.repeat(25));
  const { shown, placeCaret } = await openLong(texts);
  await placeCaret(500, 0);
  // Each is 60 pixels high, and the page has 1,300 pixels of them.
  await expect.poll(() => shown().length).toBeLessThan(30);
  await press('x');
  // All texts are alike, so the first one also tells what block 500 has to hold.
  expect(shown()).toContain(`x${texts[0]}`);
});

it('has the whole document in the page while the host zooms it', async () => {
  const { shown } = await openLong(paragraphs.slice(0, 300), { transform: 'scale(0.5)' });
  expect(shown()).toHaveLength(300);
});
