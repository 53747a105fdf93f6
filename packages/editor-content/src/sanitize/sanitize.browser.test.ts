/*
 * Checks the sanitizing functions on real DOM documents and on plain CSS strings. Resulting HTML
 * is mostly parsed again before its styles are read, so those tests compare what the browser
 * understands; the last test compares markup as text.
 */
import { parseInertHtml } from 'corvane-utils/dom';
import { expect, it } from 'vitest';
import {
  getCssSpecificity,
  preprocessHtmlDocumentForRooster,
  sanitizeCssText,
  sanitizeForEditorDisplay,
} from './index.ts';

it('removes script links and makes cell padding explicit', () => {
  const doc = parseInertHtml(`
    <a href=" JaVa\nScript:run()">a</a><a href="https://example.test/script:">b</a>
    <svg><a xlink:href="vbscript:run"></a></svg>
    <table cellpadding="4"><tr><td style="padding-left:0"><table><tr><td>`);
  preprocessHtmlDocumentForRooster(doc);
  // The two script links lose their only attribute, while the https link keeps its href although
  // "script:" occurs in its path.
  expect([...doc.querySelectorAll('a')].map((link) => link.attributes.length)).toEqual([0, 1, 0]);
  // The padding of 4 fills the three sides the cell leaves open. The nested table has no
  // cellpadding, so its cell gets none.
  expect([...doc.querySelectorAll('td')].map((cell) => cell.style.padding)).toEqual([
    '4px 4px 4px 0px',
    '',
  ]);
});

it.each([
  ['@import "a.css"; p{top:0}', ' p{top:0}'],
  ['@import url(https://f.test/css?w=400;700); p{top:0}', ' p{top:0}'],
  ['p{top:0} @IMPORT "a.css" b{top:0}', 'p{top:0} '],
  ['p{background:url(//a.test/b.png)}', 'p{background:none}'],
  ['p{background:url( "data:a")}', 'p{background:url( "data:a")}'],
  ['@font-face {src:url(a)}p{top:0}', 'p{top:0}'],
])('cleans %s', (css, expected) => expect(sanitizeCssText(css)).toBe(expected));

it.each([
  ['div#a .b:hover > a[href="#x.y"]', [1, 3, 2]],
  ['*', [0, 0, 0]],
  ['li:not(.a.b)', [0, 1, 1]],
  ['.w\\(1\\)', [0, 1, 0]],
])('specificity of %s', (selector, expected) => {
  expect(getCssSpecificity(selector)).toEqual(expected);
});

it('inlines style rules by specificity, with body rules on the top-level elements', () => {
  const html = sanitizeForEditorDisplay(`<style>
    .a { color: red } p { color: blue; font-family: serif } body { font-family: monospace }
    b { color: red } b { color: green }
  </style><p class="a">1</p><div><b>2</b><b style="color: pink">3</b></div>`);
  const styles = [...parseInertHtml(html).body.querySelectorAll<HTMLElement>('*')].map(
    ({ style }) => [style.color, style.fontFamily],
  );
  // The class rule [0, 1, 0] beats p [0, 0, 1], so red wins but serif still applies. The later b
  // rule wins over the earlier one, and inline pink over both.
  expect(styles).toEqual([
    ['red', 'serif'],
    ['', 'monospace'],
    ['green', ''],
    ['pink', ''],
  ]);
});

it('inlines rules whose class names hold escaped characters, any number of them', () => {
  const name = `w${'\\['.repeat(300_000)}`;
  const css = `.${name} { top: 0 } .a\\,b { color: red }`;
  const html = sanitizeForEditorDisplay(`<style>${css}</style><p class="a,b">1</p>`);
  expect(parseInertHtml(html).querySelector('p')?.style.color).toBe('red');
  // The first unclosed "url(" matches up to the end of the text, so one replacement covers all the
  // repeats.
  expect(sanitizeCssText('url('.repeat(300_000))).toBe('none');
});

it('leaves nothing that runs, and keeps mentions and link cards', () => {
  // Compared as text below, so the attribute order and the quotes must match what the serializer
  // writes.
  const kept =
    '<input type="button" class="m" value="@Ann" title="a@example.test" data-a="1">' +
    '<a href="https://example.test" target="_blank" contenteditable="false">Plan</a>';
  // Each script carrier contains the word "run", so a single search covers them all.
  const html = sanitizeForEditorDisplay(`${kept}<script>run()</script><img ONERROR="run()">
    <iframe srcdoc="run()"></iframe><form action="javascript:run()"><button formaction="run">
    </button></form><svg><a><set attributeName="href" to="javascript:run()"/></a></svg>`);
  expect(html).toContain(kept);
  expect(html).not.toContain('run');
});
