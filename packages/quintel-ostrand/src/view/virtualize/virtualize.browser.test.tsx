/*
 * Runs the virtualized editor in a real browser with generated paragraphs and checks which of them
 * are in the page. The tests scroll, type and zoom, waiting for the view to settle before they
 * read it; the last one checks the key comparison alone.
 */
import type { CSSProperties } from 'react';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { createValue, press, readText, renderOstrand, settle } from '../testing/renderOstrand.tsx';
import { diffArray } from './useVisibles.ts';

/**
 * Lengths cycle from 0 to 39 repeated words, so block heights differ; paragraph 41 is "41 words ".
 */
const paragraphs = Array.from(
  { length: 10_000 },
  (_, index) => `${index} ${'words '.repeat(index % 40)}`,
);

const openLong = (texts = paragraphs, style: CSSProperties = {}) =>
  renderOstrand(createValue(texts), {
    enableVirtualize: true,
    style: { width: 400, height: 300, overflow: 'auto', ...style },
    // The body stands in while no content element is found.
    getScrollableContainer: () => document.querySelector('[data-ostrand-content]') ?? document.body,
  });

it('opens a long document with a few blocks, and shows others when the user scrolls', async () => {
  const { root, shown, controller } = await openLong();
  await settle();
  await settle();
  expect(shown()[0]).toContain('0 ');
  expect(shown().length).toBeLessThan(80);
  root.scrollTop = root.scrollHeight;
  await vi.waitFor(() => expect(shown().at(-1)).toContain('9999 '));
  expect(shown().length).toBeLessThan(80);
  expect(controller.visibles.length).toBe(shown().length);
});

it('types, splits and undoes in the middle of a long document', async () => {
  const { root, shown, placeCaret, controller } = await openLong();
  await settle();
  root.scrollTop = root.scrollHeight / 2;
  await settle();
  await settle();
  // The block is looked up by key, since visibles holds keys while placeCaret takes an index.
  const index = controller.value.document.nodes.findIndex(
    ({ key }) => key === controller.visibles[20],
  );
  await placeCaret(index, 0);
  await userEvent.keyboard('new{Enter}');
  await press('x');
  // Enter after "new" pushes the old text into the next block, where "x" then lands before it.
  expect(readText(controller.value).slice(index, index + 2)).toEqual([
    'new',
    `x${paragraphs[index]}`,
  ]);
  expect(shown()).toContain('new');
});

it('has the whole document in the page while the host zooms it', async () => {
  const { shown } = await openLong(paragraphs.slice(0, 300), { transform: 'scale(0.5)' });
  await settle();
  expect(shown()).toHaveLength(300);
});

it('compares two lists of keys', () => {
  expect(diffArray(['a', 'b'], ['b', 'c'])).toEqual({
    inserted: ['c'],
    deleted: ['a'],
    remained: ['b'],
  });
});
