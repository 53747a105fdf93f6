/*
 * Runs small HTML tables through the import pipeline and compares the resulting content model with
 * the expected borders, spacing and row formats. The later cases read regions and text formats
 * from such a model, or patch border strings without a table.
 */
import type { ContentModelTable } from 'roosterjs-content-model-types';
import { expect, it } from 'vitest';
import { htmlToContentModel } from '../pipeline/editorContent.ts';
import { getCellRegions, patchBorder } from './borderEditing.ts';
import { getCellFormat } from './cellFormat.ts';

const importTable = (html: string) => htmlToContentModel(html).blocks[0] as ContentModelTable;

// The table's attributes give a default border, which row and cell styles then change in part.
// With border="1" and a 3px inline-start width in vertical-rl, where inline start is the top, the
// top border becomes 3px inset CanvasText.
it.each([
  ['border="1"', '', '', { borderTop: '1px inset CanvasText' }],
  ['border="1" style="color:red"', '', '', { borderLeft: '1px inset red' }],
  ['border="2" bordercolor="336699"', '', '', { borderTop: '1px solid #336699' }],
  ['border="1"', '', 'style="border-left-style:none"', { borderLeft: '1px none CanvasText' }],
  [
    'border="1"',
    'dir="rtl"',
    'style="border-inline-start:2px solid red"',
    { borderRight: '2px solid red' },
  ],
  [
    'border="1"',
    '',
    'dir="auto" style="border-inline-start:2px solid red"',
    { borderRight: '2px solid red' },
  ],
  [
    'border="1"',
    'style="writing-mode:vertical-rl"',
    'style="border-inline-start-width:3px"',
    { borderTop: '3px inset CanvasText' },
  ],
  [
    'border="1"',
    '',
    'style="border-top-width:4px!important;border-block-start-width:5px"',
    { borderTop: '4px inset CanvasText' },
  ],
  [
    'border="1"',
    'style="border-top-color:blue"',
    'style="border-top-color:inherit"',
    { borderTop: '1px inset blue' },
  ],
  [
    'border="1" rules="none"',
    '',
    'style="border:none"',
    { borderTop: expect.stringContaining('none') },
  ],
  ['border="0"', '', 'style="border-top:0"', { borderTop: expect.stringMatching(/^0px/) }],
])('reads the borders of <table %s><tr %s><td %s>', (table, row, cell, expected) => {
  // The Hebrew text matters for dir="auto", which takes the direction from the content: right to
  // left here, so inline start is the right edge.
  const { rows } = importTable(`<table ${table}><tr ${row}><td ${cell}>שלום`);
  expect(rows[0]?.cells[0]?.format).toMatchObject(expected);
});

it.each([
  ['cellspacing="4"', '4px'],
  ['cellspacing="4" style="border-spacing:0"', '0px'],
  ['cellspacing="4pt"', undefined],
  ['cellspacing="4" style="border-collapse:collapse"', undefined],
])('reads the spacing of <table %s>', (attributes, expected) => {
  expect(importTable(`<table ${attributes}><tr><td>a`).format.cellSpacing).toBe(expected);
});

it('keeps a background image on its row, but does not copy that of a section', () => {
  const image = 'style="background-image:url(https://example.test/a.png)"';
  const { rows } = importTable(`<table><tbody ${image}><tr><td>a<tr ${image}><td>b`);
  expect(rows.map(({ format }) => JSON.stringify(format).includes('a.png'))).toEqual([false, true]);
});

it('treats a merged cell as one region with one text format', () => {
  const table = importTable('<table><tr><td rowspan="2" colspan="2"><b>a</b><td>b<tr><td>c');
  // Row 1, column 1 is covered by the merged cell that starts at 0, 0, so it must lead back to the
  // whole region and its bold text.
  expect(getCellRegions(table)[1]?.[1]).toEqual({
    firstRow: 0,
    lastRow: 1,
    firstColumn: 0,
    lastColumn: 1,
  });
  expect(getCellFormat(table, 1, 1)?.segmentFormat.fontWeight).toBe('bold');
});

it('does not make an absent border visible by patching its width', () => {
  // An empty string is an absent border, so its style stays none and the fallback lends its color.
  // With undefined, all that isn't patched comes from the fallback.
  expect(patchBorder('', { width: '2px' }, '1px solid red')).toBe('2px none red');
  expect(patchBorder(undefined, { style: 'dashed' }, '1px solid red')).toBe('1px dashed red');
});
