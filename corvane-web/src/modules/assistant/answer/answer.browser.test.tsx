import { haveClipboardAlone } from 'corvane-component/testing';
import { renderFeature } from 'corvane-testing/feature';
import { hostileHtml } from 'corvane-testing/hostileHtml';
import { isValidElement } from 'react';
import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AnswerText } from './AnswerText.tsx';
import { createAnswerBlocks } from './createAnswerBlocks.ts';
import { markdownStyleMap } from './markdownStyleMap.ts';
import { plainToDisplayNodes } from './plainToDisplayNodes.tsx';
import { renderMarkdownToSanitizedHtml } from './renderMarkdownToSanitizedHtml.ts';

function render(markdown: string): HTMLElement {
  const result = renderMarkdownToSanitizedHtml(markdown);
  if (result.isErr()) throw new Error(result.value.reason);
  return new DOMParser().parseFromString(result.value, 'text/html').body;
}

it('renders an answer with inline styles and links that open outside', () => {
  const body = render('One `two`\nthree [four](https://a.example) https://b.example');
  const paragraph = body.querySelector('p');
  expect(paragraph?.getAttribute('style')).toBe(markdownStyleMap.p);
  expect(paragraph?.querySelectorAll('br')).toHaveLength(1);
  expect(paragraph?.querySelector('code')?.hasAttribute('style')).toBe(false);
  const links = [...body.querySelectorAll('a')].map((link) => [link.href, link.target, link.rel]);
  expect(links).toEqual([['https://a.example/', '_blank', 'noopener noreferrer']]);
  expect(renderMarkdownToSanitizedHtml(' \n ').value).toBe('');
});

it('keeps links into other applications and the stand-ins for the pictures of a mail', () => {
  const body = render(
    '[Chat](pallwick://chat/1) ![img](corvane-cid:2) ![dot](data:image/gif;base64,R0)',
  );
  expect(body.querySelector('a')?.getAttribute('href')).toBe('pallwick://chat/1');
  expect([...body.querySelectorAll('img')].map((image) => image.getAttribute('src'))).toEqual([
    'corvane-cid:2',
    'data:image/gif;base64,R0',
  ]);
});

it.each([
  '<script>attack()</script>',
  '<img src=x onerror=attack()>',
  '[click](javascript:attack())',
  '[click](java&#10;script:attack())',
  '![secret](https://attack.example/?read=secret)',
  '![secret](//attack.example/a.png)',
  '![secret][1]\n\n[1]: https://attack.example/a.png',
  '<https://ok.example/"onmouseover=attack()>',
])('%s can neither run nor load anything', (markdown) => {
  const elements = [...render(markdown).querySelectorAll('*')];
  expect(elements.map(({ localName }) => localName)).not.toContain('script');
  expect(elements.map(({ localName }) => localName)).not.toContain('img');
  for (const { attributes } of elements) {
    for (const { name, value } of attributes) {
      expect(name).not.toMatch(/^on/);
      expect(value).not.toMatch(/^\s*javascript:/i);
    }
  }
});

it('shows hostile HTML as text, also where it stands for a link or a picture', () => {
  const answers = hostileHtml.flatMap((html) => [
    html,
    `[x](${html})`,
    `![x](<${html}> "${html}")`,
  ]);
  const harmful = answers.filter((markdown) =>
    [...render(markdown).querySelectorAll('*')].some(
      ({ localName, attributes }) =>
        !/^(?:p|br|a|em|strong|s|code|pre|h\d|hr|[ou]l|li|blockquote|table|t\w+)$/.test(
          localName,
        ) ||
        [...attributes].some(
          ({ name, value }) => /^on/.test(name) || /^\s*(?:javascript|vbscript|data):/i.test(value),
        ),
    ),
  );
  expect(harmful).toEqual([]);
});

const longAnswer = `# Plan

Two ships arrive
on **Thursday**. See [the list][list].

- Berth 4
- Berth 7

  with a crane

| Pier | Ships |
| --- | --- |
| North | 18 |

\`\`\`
code

more code
\`\`\`

Regards

[list]: https://a.example/list
`;

it('renders a growing answer in the end as the whole, without rendering finished blocks again', () => {
  const update = createAnswerBlocks();
  const heading = update(longAnswer.slice(0, 20), false)[0];
  for (let length = 20; length <= longAnswer.length; length += 3) {
    const blocks = update(longAnswer.slice(0, length), false);
    expect(blocks[0]).toBe(heading);
    expect(blocks.map(({ text }) => text).join('')).toBe(longAnswer.slice(0, length));
  }
  const html = update(longAnswer, true)
    .map((block) => block.html)
    .join('');
  expect(html).toBe(renderMarkdownToSanitizedHtml(longAnswer).value);
  expect(update('Another answer', false).map(({ text }) => text)).toEqual(['Another answer']);
});

it('shows a plain answer line by line', () => {
  const nodes = plainToDisplayNodes('one\r\n\rthree');
  expect(nodes.map((node) => (isValidElement(node) ? node.type : node))).toEqual([
    'one',
    'br',
    'br',
    'three',
  ]);
  expect(plainToDisplayNodes('')).toEqual([]);
});

describe('with the clipboard', () => {
  haveClipboardAlone();

  it('is copied with its lists and links, but without the colors of the theme', async () => {
    await renderFeature(<AnswerText text={'- one\n- [two](https://a.example)'} isComplete />);
    const list = page.getByRole('list').element();
    getSelection()?.selectAllChildren(list.parentElement ?? list);
    await userEvent.copy();
    const pasted = new Promise<string | undefined>((resolve) => {
      const read = (event: ClipboardEvent) => resolve(event.clipboardData?.getData('text/html'));
      window.addEventListener('paste', read, { once: true });
    });
    await userEvent.paste();
    const html = await pasted;
    expect(html).toMatch(/<ul.*<li.*one.*<li.*<a href="https:\/\/a\.example/s);
    expect(html).not.toMatch(/color:|class=/);
  });

  it.each([
    ['1. one\n2. two', /^<ol[^>]*><li[^>]*>ne<\/li>\s*<li[^>]*>tw<\/li><\/ol>$/],
    [
      '| one | two |\n| - | - |',
      /^<table.*<tr><th[^>]*>ne<\/th>\s*<th[^>]*>tw<\/th><\/tr>.*<\/table>$/,
    ],
    ['```\none\ntwo\n```', /^<pre><code>ne\ntw<\/code><\/pre>$/],
    ['- one two', /^ne tw$/],
  ])('copies and drags a part of %j as what it was', async (text, expected) => {
    const { container } = await renderFeature(<AnswerText text={text} isComplete />);
    const texts = document.createTreeWalker(container, NodeFilter.SHOW_TEXT);
    const range = new Range();
    while (texts.nextNode()) {
      const { data } = texts.currentNode as Text;
      if (data.includes('one')) range.setStart(texts.currentNode, data.indexOf('one') + 1);
      if (data.includes('two')) range.setEnd(texts.currentNode, data.indexOf('two') + 2);
    }
    getSelection()?.removeAllRanges();
    getSelection()?.addRange(range);
    const init = { bubbles: true, cancelable: true };
    const copied = new DataTransfer();
    range.startContainer.dispatchEvent(
      new ClipboardEvent('copy', { ...init, clipboardData: copied }),
    );
    expect(copied.getData('text/html')).toMatch(expected);
    const dragged = new DataTransfer();
    dragged.setData('text/html', '<p style="color: red">one</p>');
    range.startContainer.dispatchEvent(
      new DragEvent('dragstart', { ...init, dataTransfer: dragged }),
    );
    expect(dragged.getData('text/html')).toMatch(expected);
  });
});
