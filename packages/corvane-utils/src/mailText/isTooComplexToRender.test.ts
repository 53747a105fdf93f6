import { expect, it } from 'vitest';
import { isTooComplexToRender } from './isTooComplexToRender.ts';

it.each([
  ['behind what only looks like a comment', '<textarea><!--</textarea>', '<div>'],
  ['with end tags that are only text', '', '<div><style></div></style>'],
  ['of alternating list items', '', '<li><dd>'],
  ['of cells in SVG', '<svg>', '<td>'],
  ['in the style element of an SVG', '<svg><style>', '<g>'],
])('recognises deep nesting %s', (_name, start, step) => {
  expect(isTooComplexToRender(start + step.repeat(20_000))).toBe(true);
});

it.each([
  ['rules', '<style>', 'b{'],
  ['selectors', '<p></p><style>a', ':is('],
  ['colours', '<p style="color:', 'color-mix(in srgb,red,'],
  ['encoded colours', '<p style="color:', 'color-mix&#40;in srgb,red,'],
  ['rules in an SVG', '<svg><style><!--</style>-->', 'b&lcub;'],
  [
    'rules behind what only looks like the end of an SVG style',
    '<svg><style><style></style>',
    'b{',
  ],
  ['rules behind what only looks like a comment', '<style>a{top:url(/*)}', 'b{'],
  ['rules with a closing bracket in a comment', '<style>', 'b{/*}*/'],
  ['rules with a closing bracket in a string', '<style>', 'b{top:"}";'],
  ['rules with a closing bracket of another kind', '<style>', 'b{);'],
])('recognises nested %s that would freeze or crash the page', (_name, start, step) => {
  expect(isTooComplexToRender(start + step.repeat(30))).toBe(true);
});

it.each([
  ['one', `<p>${'W'.repeat(20_000)}`],
  ['many', `${'W'.repeat(3000)} `.repeat(20)],
])('recognises %s too long to wrap', (_name, html) => {
  expect(isTooComplexToRender(html)).toBe(true);
});

it.each([
  ['in their attributes', '<div style="columns:5">'],
  ['by a class', '<style>td, p > .wide { color: red; column-count: 5 }</style><p class="a wide">'],
  ['by any selector', '<style>:is(div) { -webkit-columns: 5 }</style><div>'],
])('recognises nested columns that are set %s', (_name, step) => {
  expect(isTooComplexToRender(step.repeat(12))).toBe(true);
  expect(isTooComplexToRender(`${step}</p></div>`.repeat(12))).toBe(false);
});

it.each([
  ['paragraphs and items without end tags', '', '<p>a<br><li>b'],
  ['conditional comments', '', '<!--[if mso]><table><tr><td><![endif]--><div>a</div>'],
  ['lines after an icon', '<svg><title>Logo</title><path d="M0 0"/></svg>', 'a<br>'],
  ['style elements', '', '<style>a { color: red }</style>'],
  [
    'characters of an embedded font',
    '<p class="column"><style>@font-face { src: url(data:font/woff2;base64,',
    'd09GMgABAAAA',
  ],
  ['column settings without a value', '<style>a {', 'column-count '],
  [
    'conditional rules',
    '<style>',
    '@media (width > 1px) { @supports (top: 0) { a { top: calc((1px)) } } }',
  ],
  ['styled cells', '', '<td style="color:rgb(0, 0, 0);font-family:&quot;a&quot;">:(</td>'],
  ['encoded colours', '', `<td style="${'color:rgb&#40;0,0,0&#41;;'.repeat(9)}">`],
  ['invisible characters behind a preview text', 'Our offers', '&nbsp;&zwnj;'],
  ['characters of an embedded picture', '<img src="data:image/png;base64,', 'AAAA'],
  [
    'cells with nested formulas',
    '',
    `<td x:fmla="${'=IF(A1&lt;5,1,'.repeat(9)}" data-formula="${'=IF(A1<5,1,'.repeat(9)}">`,
  ],
  [
    'sad faces in titles and after a logo',
    '<svg><style>a{}</style></svg>',
    '<p title=":((((((((("> :(',
  ],
  [
    'unclosed brackets in styles',
    '<style>',
    '/* :( */ a { top: rgb(0; } b:before { content: "(" }',
  ],
])('accepts many %s', (_name, start, step) => {
  expect(isTooComplexToRender(start + step.repeat(20_000))).toBe(false);
});
