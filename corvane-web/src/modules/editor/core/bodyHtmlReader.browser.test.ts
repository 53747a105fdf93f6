/*
 * Checks the cached HTML of a body against the browser's own serialisation after a chain of edits.
 * The changes build on each other, so their order matters: each read leaves cached HTML behind
 * that the next change must invalidate.
 */
import { expect, it } from 'vitest';
import { speedUpHtmlReads } from './bodyHtmlReader.ts';

/**
 * Taken from the prototype, because the tested function shadows innerHTML with a property on the
 * root itself.
 */
const readNatively = Object.getOwnPropertyDescriptor(Element.prototype, 'innerHTML')?.get;

it('reads the same HTML as the browser after each change', async () => {
  // Twenty lines exceed the limit of eight children, so the quote is put together from its
  // children's HTML.
  const root = document.createElement('div');
  const lines = Array.from({ length: 20 }, (_, line) => `<p>${line} <b>a &lt; b</b>&nbsp;</p>`);
  root.innerHTML = `a &amp; b<!-- c --><pre>\n\nd</pre><blockquote title="&quot;>">${lines.join('')}</blockquote>${lines.join('')}`;
  const restore = speedUpHtmlReads(root);
  const quote = root.querySelector('blockquote') ?? expect.unreachable();
  const [first, second] = quote.children;

  const changes: (() => void)[] = [
    () => undefined,
    () => first?.firstChild?.replaceWith('new & text'),
    () => second?.querySelector('b')?.setAttribute('style', 'color: red'),
    () => quote.setAttribute('title', '</'),
    () => first && root.append(first),
    () => first?.append('typed after a move'),
    () => second?.remove(),
    () => second?.append('typed outside'),
    () => second && quote.prepend(second),
    () => quote.replaceWith(...quote.childNodes),
    () => {
      root.innerHTML = '<p>x <b>y</b></p>';
    },
  ];
  for (const change of changes) {
    change();
    expect(root.innerHTML).toBe(readNatively?.call(root));
  }

  const [removed] = root.children;
  removed?.remove();
  // Lets the observer report the removal, so that the next edit happens while the node is detached
  // and unobserved.
  await Promise.resolve();
  removed?.append('typed after the removal was reported');
  if (removed) root.append(removed);
  expect(root.innerHTML).toBe(readNatively?.call(root));

  restore();
  expect(Object.hasOwn(root, 'innerHTML')).toBe(false);
});
