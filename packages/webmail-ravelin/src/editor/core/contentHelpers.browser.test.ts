import { expect, test } from 'vitest';
import { createTestEditor } from '../testing/createTestEditor.ts';
import * as helpers from './contentHelpers.ts';

function parse(html: string): HTMLElement {
  const holder = document.createElement('div');
  holder.innerHTML = html;
  return holder.firstElementChild as HTMLElement;
}

test.each([
  [
    'moves sizes to the place where each element has them',
    helpers.transSizeAndAlign,
    [
      [
        '<img width="300" height="50%" style="height: 5px;">',
        '<img style="height: 5px; width: 300px;">',
      ],
      ['<p align="right">a</p>', '<p style="text-align: right;">a</p>'],
      ['<table align="center"></table>', '<table align="center"></table>'],
    ],
  ],
  [
    'moves the look of the text down',
    helpers.pushInlineCssDown,
    [
      [
        '<p style="color: red; width: 9px;">a<b>b</b><i></i><span style="color: blue;">c</span></p>',
        '<p style="width: 9px;"><span style="color: red;">a</span><span style="color: red;"><b>b</b></span><span style="color: blue;">c</span></p>',
      ],
    ],
  ],
  [
    'lets descendants inherit again',
    (element: HTMLElement) => helpers.clearInheritStyle(element, 'font-size: 9px; width: 1px'),
    [
      [
        '<div><b style="font-size: 5px; width: 2px;">a</b></div>',
        '<div><b style="width: 2px;">a</b></div>',
      ],
    ],
  ],
])('%s', (_name, run, cases) => {
  for (const [before, after] of cases) {
    const element = parse(before as string);
    run(element);
    expect(element.outerHTML).toBe(after);
  }
});

test('filters styles that make no sense in a mail', () => {
  const filter = (map: Record<string, string>) => Object.keys(helpers.filterCssMap({ ...map }));
  const box = { height: '9px', width: '9px', cursor: 'pointer', 'animation-name': 'a' };
  expect(filter(box)).toEqual(['width']);
  expect(filter({ ...box, display: 'inline-block' })).toEqual(['height', 'width', 'display']);
  const isKept = (value: string) => filter({ 'line-height': value }).length === 1;
  expect(['150%', '1.5', '160%', '1.6', '18px', 'normal'].map(isKept)).toEqual([
    ...[false, false, true, true, true, true],
  ]);
  expect(filter({ 'margin-left': '-20px' })).toEqual([]);
});

test('finds pictures that only this computer has, and elements that nobody sees', () => {
  const images = ['FILE:///a', 'blob:x', 'https://a.example/file:///'];
  expect(
    images.map((src) => helpers.hasLocalImage(parse(`<p><b><img src="${src}"></b></p>`))),
  ).toEqual([true, true, false]);
  const elements = ['<p></p>', '<b> </b>', '<div style="position: fixed">a</div>', '<link>'];
  expect(elements.map((html) => helpers.isRemovableNode(parse(html)))).toEqual([
    ...[true, false, true, true],
  ]);
});

test('gives the caret a place in empty lines and list items, however often they are filled', () => {
  const { editor, getMarked } = createTestEditor(
    '<p>a|</p><p></p><ul style="font-size: 16px;"><li style="font-size: 12px;">b</li><li></li></ul>',
  );
  const [, line, list] = editor.getBody().children;
  for (let round = 0; round < 3; round += 1) {
    helpers.fillEmptyBlock(line as Element, editor);
    helpers.fillListBlock(list as Element, editor);
  }
  expect(getMarked()).toBe(
    '<p>a|</p><p><br></p><ul style="font-size: 16px;"><li style="font-size: 12px;"><div style="margin: 0px; font-size: 12px;">b</div></li><li><div style="margin: 0px;"><br></div></li></ul>',
  );
});

test('merges settings', () => {
  const target = { a: { x: 1 }, list: [1], kept: 1 };
  const source = { a: { y: 2 }, list: [undefined, 2], kept: undefined, none: null };
  expect(helpers.deepExtend(true, target, source)).toEqual({
    a: { x: 1, y: 2 },
    list: [1, 2],
    kept: 1,
    none: null,
  });
  helpers.deepExtend(true, {}, JSON.parse('{"__proto__": {"polluted": 1}}'));
  expect('polluted' in {}).toBe(false);
});
