/*
 * Checks that a caret survives a change of editor or a rewritten body, and where it goes when no
 * position is known. A bar in the HTML marks the caret: it is taken out before the search, then
 * inserted at the range found, so that comparing the HTML compares positions.
 */
import { afterEach, expect, it } from 'vitest';
import { findCaret, noteCaret, readCaretOffset } from './caretOffset.ts';

afterEach(() => document.body.replaceChildren());

function createBody(html: string) {
  const root = document.createElement('div');
  root.contentEditable = 'true';
  root.innerHTML = html;
  document.body.append(root);
  return root;
}

/** Returns the caret that a marker stands for. */
function takeMarker(root: HTMLElement): Range {
  // The range collapses in front of the marker and stays there when the marker is removed.
  const marker = root.querySelector('a') ?? expect.unreachable();
  const caret = new Range();
  caret.setStartBefore(marker);
  marker.remove();
  return caret;
}

// Blocks count as steps, which keeps line ends and starts apart: behind Hi the offset is 1 + 2 =
// 3, in front of Ada it is 1 + 2 + 1 = 4.
it.each([
  '<div>|<br></div><div>Ada</div>',
  '<div>Hi|</div><div>Ada</div>',
  '<div>Hi</div><div>|Ada</div>',
  '<div>Hi<br>|Ada</div>',
  '<div>Hi<img>|</div><div>Ada</div>',
  '<div>Hi</div><div><img>|</div>',
])('finds the caret of another editor with the same body: %s', (marked) => {
  const source = createBody(marked.replace('|', '<a></a>'));
  const caret = takeMarker(source);
  const target = createBody(marked.replace('|', ''));
  const found = findCaret(target, readCaretOffset(source, caret)) ?? expect.unreachable();
  found.insertNode(new Text('|'));
  expect(target.innerHTML).toBe(marked);
});

// The first case is found from the start, the second from the end because a line was added above.
// In the third, the text differs on both sides, so no caret is found and no bar inserted.
it.each([
  ['<div>Dear Mei, |</div><div>Ada</div>', '<div>Dear Mei, |</div><p>Link</p><div>Ada</div>'],
  ['<div>Dear Mei</div><div>A|da</div>', '<div>Dear Mei</div><p>Link</p><div>A|da</div>'],
  ['<div>Dear| Mei</div>', '<div>Offer</div>'],
])('finds the caret of %s in %s', (before, after) => {
  const root = createBody(before.replace('|', '<a></a>'));
  const find = noteCaret(root, takeMarker(root));
  root.innerHTML = after.replace('|', '');
  find()?.insertNode(new Text('|'));
  expect(root.innerHTML).toBe(after);
});

// Empty lines and text below the quote are passed over. With nothing written above the signature,
// the caret goes into the first block.
it.each([
  '<div>Hi,</div><div>the wall|</div><div><br></div><div class="corvane-signature">Ada</div>',
  '<div>Hi|</div><blockquote class="corvane-quote">Mei</blockquote><div>Ada</div>',
  '<div>|<br></div><div class="corvane-signature">Ada</div>',
])('finds where the user has stopped writing: %s', (marked) => {
  const root = createBody(marked.replace('|', ''));
  findCaret(root, Number.POSITIVE_INFINITY)?.insertNode(new Text('|'));
  expect(root.innerHTML).toBe(marked);
});
