/*
 * Runs the whole normalization in a real browser on small articles and compares the resulting
 * markup and styles. The helper wraps the HTML in an article, attaches an exchange tree as JSON
 * and splits the result into structure without styles and a lookup of styles. Expectations
 * therefore cover the combined effect of the passes and their order, not single functions.
 */
import { parseInertHtml } from 'corvane-utils/dom';
import { expect, it } from 'vitest';
import { normalizePallDocFragment } from './normalizePallDocFragment.ts';

/**
 * The extra arguments become the children of the tree's root, so their order must match the blocks
 * in the HTML.
 */
function normalize(html: string, ...asl: unknown[]) {
  const doc = parseInertHtml(`<article class="quintel-article">${html}</article>`);
  doc
    .querySelector('article')
    ?.setAttribute('data-clipboard-ostrand', JSON.stringify(['root', ...asl]));
  expect(normalizePallDocFragment(doc)).toBe(true);
  // The article is gone by now; this is the div that took its place.
  const root = doc.body.firstElementChild ?? expect.unreachable();
  const styles = (selector: string) =>
    [...root.querySelectorAll<HTMLElement>(selector)].map(({ style }) => style);
  return { structure: root.innerHTML.replace(/ style="[^"]*"/g, ''), styles };
}
const item = (list: object) => ['p', { list }];

it('leaves other content alone', () => {
  expect(normalizePallDocFragment(parseInertHtml('<article>a</article>'))).toBe(false);
});

// Two adjacent quotes share a blockquote, while the one after the paragraph gets its own. The
// newline inside the pre has to survive.
it('groups quotes and keeps soft breaks and task states', () => {
  const quote = '<p data-type="blockquote" class="x">q</p>';
  expect(
    normalize(
      `${quote}${quote}<p>a\n\nb</p>${quote}<pre>c\nd</pre><ul><li><p><input type="checkbox" checked>e</p></li></ul>`,
    ).structure,
  ).toBe(
    '<blockquote><p>q</p><p>q</p></blockquote><p>a<br><br>b</p><blockquote><p>q</p></blockquote><pre>c\nd</pre><ul><li><p>☑ e</p></li></ul>',
  );
});

// The task at the same level as the bullet starts a new list, and the numbered item one level
// deeper nests inside the task.
it('rebuilds the lists of a color block unless the counts differ', () => {
  const container = [
    'container',
    {},
    item({}),
    item({ isTaskList: true }),
    item({ level: 1, isOrdered: true }),
  ];
  const children = '<p>a</p><p>b</p><p>c</p>';
  expect(normalize(`<div data-type="container">${children}</div>`, container).structure).toBe(
    '<div><ul><li><p>a</p></li></ul><ul><li><p>☐ b</p><ol><li><p>c</p></li></ol></li></ul></div>',
  );
  // Four paragraphs against three list entries cannot be paired, so nothing is rebuilt.
  expect(
    normalize(`<div data-type="container">${children}<p>d</p></div>`, container).structure,
  ).not.toContain('<li>');
});

it('restores cards and stickers at their places', () => {
  // The contents come before the container in the tree, so their card precedes the whole div
  // although the next leaf lies inside it. No leaf follows the countdown, which therefore goes
  // last.
  const { structure, styles } = normalize(
    '<p>a</p><div data-type="container"><p>b</p></div>',
    ['p', { spacing: { line: 2, before: 6 } }],
    [
      'toc',
      {
        title: 'Contents',
        styles: { global: { bgColor: 'rgba(0,0,0,0.2)' } },
        content: [{ text: 'One' }],
      },
    ],
    ['container', { metadata: { sticker: '💡' } }, ['p', {}]],
    ['ostrand-voidblock', { subType: 'countdown', data: { title: 7 } }],
  );
  expect(structure).toBe(
    '<p>a</p><nav><p>Contents</p><ul><li><p>One</p></li></ul></nav>' +
      '<div><table><tbody><tr><td>💡</td><td><p>b</p></td></tr></tbody></table></div><aside><p>⏳</p><p>--</p></aside>',
  );
  expect(styles('nav')[0]?.backgroundColor).toBe('rgb(204, 204, 204)');
  // A line value without a rule is a multiplier, so it stays unitless, while the space before is
  // in points.
  expect(styles('p')[0]).toMatchObject({ lineHeight: '2', marginTop: '6pt' });
});

it('makes column widths, code sizes and font lists self-contained', () => {
  const { styles } = normalize(
    '<table><colgroup><col width="100"><col width="300"><col width="12px"></colgroup></table>' +
      '<span style="font-size:12pt;font-family:\'思源\', Arial, arial"><code>a</code></span><span style="font-family:Arial, serif">b</span>',
  );
  // "12px" is not a plain number, so that column is left out and the others share 400: 25% and
  // 75%.
  expect(styles('col').map(({ width }) => width)).toEqual(['25%', '75%', '']);
  expect(styles('code')[0]?.fontSize).toBe('14.4px');
  // The first list lacks a generic family and gets the default fonts, and its repeated Arial is
  // dropped. The second already ends in serif and stays as it is.
  expect(styles('span').map(({ fontFamily }) => fontFamily)).toEqual([
    expect.stringMatching(/^"?思源"?, Arial, "Helvetica Neue".*sans-serif$/),
    'Arial, serif',
  ]);
});
