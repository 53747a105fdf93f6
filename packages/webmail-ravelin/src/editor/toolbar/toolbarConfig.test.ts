/*
 * Checks the two steps between a toolbar's configuration and what is shown: `parseToolbarConfig`
 * turns the line into entries, and `foldToolbar` decides which entries are visible at a width.
 * Buttons and widths are plain data here, so no page is needed.
 */
import { describe, expect, test } from 'vitest';
import type { ToolbarButtonConfig } from '../types.ts';
import { foldToolbar, type MeasuredEntry } from './foldToolbar.ts';
import { parseToolbarConfig } from './parseToolbarConfig.ts';

const bold: ToolbarButtonConfig = { name: 'bold' };
/**
 * Its name is a string, while `5` in a line is parsed as a number: the strict comparison finds no
 * match.
 */
const five: ToolbarButtonConfig = { name: '5' };
const collapse: ToolbarButtonConfig = {
  name: 'collapsebutton',
  cfg_component_html: ({ name, iconCls, titleKey }: Record<string, string>) =>
    `${name}/${iconCls}/${titleKey}`,
  cfg_component_args: { shared: 1 },
};

/**
 * `JSON.stringify` adds no blanks, so a group survives the split of the line as one item.
 */
const group = (id: string, buttonList: string) =>
  JSON.stringify({ type: 'COLLAPSE', id, iconCls: 'icon', titleKey: 'title', buttonList });

describe('the configuration of the toolbar', () => {
  test.each([
    ['', []],
    ['   ', []],
    ['bold  bold', [bold, bold]],
    ['"bold" Bold strike', [bold]],
    // A number, not a name.
    ['5 null [] {"type":"OTHER"} bold', [bold]],
  ])('%j', (line, expected) => {
    expect(parseToolbarConfig(line, [bold, five])).toEqual(expected);
  });

  test('gives each group its own buttons', () => {
    const line = `${group('more', 'italic;underline')} bold ${group('less', 'strike')}`;
    const [more, , less] = parseToolbarConfig(line, [bold, collapse]);
    expect(more).toMatchObject({
      name: 'more',
      buttonType: 'COLLAPSE',
      cfg_component_html: 'more/icon/title',
      cfg_component_args: { shared: 1, cfg_button_list: 'italic underline' },
    });
    expect(less?.cfg_component_args).toEqual({ shared: 1, cfg_button_list: 'strike' });
    // The template's arguments are copied for each group. If they were changed in place, one group
    // would get the buttons of another.
    expect(collapse.cfg_component_args).toEqual({ shared: 1 });
    expect(parseToolbarConfig(line, [bold])).toEqual([bold]);
  });
});

describe('folding', () => {
  const separator: MeasuredEntry = { name: '|', width: 10, isSeparator: true };
  const entries: MeasuredEntry[] = [
    separator,
    { name: 'undo', width: 100 },
    separator,
    { name: 'text', width: 50, members: ['bold', 'italic'] },
    { name: 'bold', width: 100 },
    { name: 'italic', width: 100 },
    separator,
    separator,
    { name: 'insert', width: 50, members: ['image', 'table'] },
    { name: 'image', width: 100 },
    { name: 'table', width: 100 },
    separator,
    { name: 'other', width: 50, members: ['elsewhere'] },
  ];
  const shownAt = (width: number) => {
    const visible = foldToolbar(entries, width);
    return entries
      .filter((_, at) => visible[at])
      .map(({ name }) => name)
      .join(' ');
  };

  // At 580 everything fits exactly: 100 + 10 + 200 + 10 + 200 + 10 + 50. One pixel less folds the
  // last group that can fold, which leaves 430; at 429 `text` folds, too. Separators at the start
  // or side by side aren't shown twice.
  test.each([
    [580, 'undo | bold italic | image table | other'],
    [579, 'undo | bold italic | insert | other'],
    [429, 'undo | text | insert | other'],
    // Nothing is left to fold, so the toolbar gets a second line.
    [10, 'undo | text | insert | other'],
  ])('at %i pixels', (width, expected) => {
    expect(shownAt(width)).toBe(expected);
  });
});
