/*
 * Checks how bare mail addresses become links, both in the elements of a mail, which are changed
 * in place, and in plain text that becomes React nodes. The HTML cases compare the whole
 * `innerHTML`, so a change beside the links fails as well.
 */
import { expect, it } from 'vitest';
import { render } from 'vitest-browser-react';
import {
  convertEmailAndUriToLinks,
  plainTextToReactNodesWithLinks,
  plainToReactNode,
} from './index.ts';

const elementOf = (html: string) => {
  const element = document.createElement('div');
  element.innerHTML = html;
  return element;
};

it('puts links in the place of bare addresses, and nowhere else', () => {
  const root = elementOf('<p>Ask ann@firma.example, <i>or</i> bob@firma.example and eve@x.de!</p>');
  convertEmailAndUriToLinks(root);
  expect(root.innerHTML).toBe(
    '<p>Ask <a href="mailto:ann@firma.example">ann@firma.example</a>, <i>or</i> ' +
      '<a href="mailto:bob@firma.example">bob@firma.example</a> and ' +
      '<a href="mailto:eve@x.de">eve@x.de</a>!</p>',
  );
});

// In the first two cases the address sits one element deeper than the link or mention, so looking
// at its direct parent would not be enough.
it.each([
  '<a href="https://x.example/"><b>ann@firma.example</b></a>',
  '<span class="__tervix_at_block_ a"><b>ann@firma.example</b></span>',
  '<textarea>ann@firma.example</textarea>',
  '<style>@import url(https://x.example/)</style>',
  '<x-card>ann@firma.example</x-card>',
])('leaves the address alone in %s', (html) => {
  const root = elementOf(html);
  convertEmailAndUriToLinks(root);
  expect(root.innerHTML).toBe(html);
});

// The marker stands on the parent of the element handed over, so the check has to look above its
// root.
it('leaves a mention alone that encloses the element', () => {
  const mention = elementOf('<p>ann@firma.example</p>');
  mention.className = '__tervix_at_block_';
  convertEmailAndUriToLinks(mention.querySelector('p') ?? mention);
  expect(mention.innerHTML).toBe('<p>ann@firma.example</p>');
});

it('shows a plain text with its lines, its spaces and its links', async () => {
  // Each kind of line end counts as one break: `\r\n`, `\n`, `\r` and the closing `\n` make four
  // `br` elements.
  const text = 'a  b\r\n\nann@x.de\rann@x.de ann@x.de\n';
  const { container } = await render(<p>{plainTextToReactNodesWithLinks(text, true)}</p>);
  const link = '<a href="mailto:ann@x.de" draggable="false">ann@x.de</a>';
  expect(container.innerHTML).toBe(`<p>a&nbsp; b<br><br>${link}<br>${link} ${link}<br></p>`);
  // Strings carry no key, so only elements are counted: four breaks and three links need seven
  // different keys, although the links are alike.
  const keys = plainTextToReactNodesWithLinks(text, false).flatMap((node) =>
    typeof node === 'object' && node && 'key' in node ? [node.key] : [],
  );
  expect(new Set(keys).size).toBe(7);
  expect(plainToReactNode('ann@x.de')).toEqual(['ann@x.de']);
});
