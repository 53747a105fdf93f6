import { afterEach, expect, it } from 'vitest';
import { findCaret, readCaretOffset } from './caretOffset.ts';

afterEach(() => document.body.replaceChildren());

function createBody(html: string) {
  const root = document.createElement('div');
  root.contentEditable = 'true';
  root.innerHTML = html;
  document.body.append(root);
  return root;
}

it.each([
  '<div>|<br></div><div>Ada</div>',
  '<div>Hi|</div><div>Ada</div>',
  '<div>Hi</div><div>|Ada</div>',
  '<div>Hi<br>|Ada</div>',
  '<div>Hi<img>|</div><div>Ada</div>',
  '<div>Hi</div><div><img>|</div>',
])('finds the caret of another editor with the same body: %s', (marked) => {
  const source = createBody(marked.replace('|', '<a></a>'));
  const marker = source.querySelector('a') ?? expect.unreachable();
  const caret = new Range();
  caret.setStartBefore(marker);
  marker.remove();
  const target = createBody(marked.replace('|', ''));
  const found = findCaret(target, readCaretOffset(source, caret)) ?? expect.unreachable();
  found.insertNode(new Text('|'));
  expect(target.innerHTML).toBe(marked);
});
