/*
 * Runs the editing commands on small documents written as markup and compares the markup that
 * comes out, caret included. In the markup `|` is a caret, `[` the anchor and `]` the focus, so
 * `]` before `[` is a backward selection. Most cases go through `run`, which makes a new
 * controller each time, so that no case sees the changes of another. Tests that need a schema, a
 * history or several commands in a row build a controller of their own.
 */
import { describe, expect, it } from 'vitest';
import { Controller, createHistoryPlugin, createSchemaPlugin } from '../../engine/index.ts';
import { markupPlugin, markupSchema, parseMarkup, showMarkup } from '../../testing/markup.ts';
import { Block, Document, Selection } from '../index.ts';

function run(markup: string, name: string, ...args: unknown[]): string {
  // The markup gives both the document and the selection, so a command finds its caret without a
  // `select` before it.
  const controller = Controller.create({ value: parseMarkup(markup), plugins: [markupPlugin] });
  controller.withCommand(() => controller.command(name, ...args));
  return showMarkup(controller.value);
}

/**
 * Keeps the document alone; a fragment has no use for a selection.
 */
const parseFragment = (markup: string) => parseMarkup(markup).document;
const mention = '<m>@Ann</m>';

describe('deleting a selection', () => {
  // Each row holds the markup before and after. In the third one the start keeps "on", the end
  // keeps "ee", the paragraph between them goes, and the last line joins the first: `on|ee`. The
  // table rows differ: cells are emptied but stay, and lines in different cells are not joined.
  // Where only whole blocks are deleted, an empty paragraph takes their place.
  it.each([
    ['<p>o[n]e</p>', '<p>o|e</p>'],
    ['<p>o]n[e</p>', '<p>o|e</p>'],
    ['<p>on[e</p><p>two</p><p>thr]ee</p>', '<p>on|ee</p>'],
    ['<p>[one</p><p>two]</p>', '<p>|</p>'],
    // Formatting
    ['<p>a<b>b[c</b></p><p>d]<b>e</b></p>', '<p>a<b>b|e</b></p>'],
    ['<h>on[e</h><p>tw]o</p>', '<h>on|o</h>'],
    // Lists
    [
      '<list><item><p>o[ne</p></item><item><p>tw]o</p></item><item><p>three</p></item></list>',
      '<list><item><p>o|o</p></item><item><p>three</p></item></list>',
    ],
    ['<p>o[ne</p><list><item><p>tw]o</p></item></list><p>x</p>', '<p>o|o</p><p>x</p>'],
    ['<list><item><p>on[e</p></item></list><p>tw]o</p>', '<list><item><p>on|o</p></item></list>'],
    [
      '<list><item><p>a[</p></item><item><p>]b</p><list><item><p>c</p></item></list></item></list>',
      '<list><item><p>a|b</p><list><item><p>c</p></item></list></item></list>',
    ],
    [
      '<list><item><p>a[</p><list><item><p>]b</p><p>c</p></item></list></item></list>',
      '<list><item><p>a|b</p><p>c</p></item></list>',
    ],
    // Tables
    [
      '<table><row><cell><p>a[b</p></cell><cell><p>c</p></cell></row><row><cell><p>d]e</p></cell><cell><p>f</p></cell></row></table>',
      '<table><row><cell><p>a|</p></cell><cell><p></p></cell></row><row><cell><p>e</p></cell><cell><p>f</p></cell></row></table>',
    ],
    [
      '<p>a[b</p><table><row><cell><p>c</p></cell><cell><p>d]e</p></cell></row></table>',
      '<p>a|</p><table><row><cell><p></p></cell><cell><p>e</p></cell></row></table>',
    ],
    ['<p>a[</p><table><row><cell><p>c</p></cell></row></table><p>]b</p>', '<p>a|b</p>'],
    // Pictures
    ['<p>a</p>[<picture/>]<p>b</p>', '<p>a</p><p>|</p><p>b</p>'],
    ['<p>a[b</p><picture/>]<p>c</p>', '<p>a|</p><p>c</p>'],
    ['[<picture/><p>a]b</p>', '<p>|b</p>'],
    ['[<picture/><picture/>]', '<p>|</p>'],
    ['<quote><picture/>[<picture/>]</quote>', '<quote><picture/><p>|</p></quote>'],
    // Mentions and links
    [`<p>a [b${mention}c] d</p>`, '<p>a | d</p>'],
    ['<p>a <m>@A[nn</m> b]c</p>', '<p>a |c</p>'],
    ['<p>[a <m>@A]nn</m> b</p>', '<p>| b</p>'],
    ['<p><m>@[An]n</m></p>', '<p>|</p>'],
    ['<p>a <m>@A|nn</m> b</p>', '<p>a | b</p>'],
    ['<p>a <m>@Ann</m>| b</p>', '<p>a <m>@Ann</m>| b</p>'],
    ['<p>a[<a>link</a>]b</p>', '<p>a|b</p>'],
    ['<p>a<a>li[nk</a>b]c</p>', '<p>a<a>li|</a>c</p>'],
    ['<p>a<a>li[nk</a></p><p><a>li]nk</a></p>', '<p>a<a>li|</a><a>nk</a></p>'],
  ])('%s', (before, after) => {
    expect(run(before, 'del')).toBe(after);
  });

  // `del` reads the marks of the selected text before it deletes and puts them on the caret. The
  // "x" therefore comes out bold although no bold text is left.
  it('types on in the formatting of the deleted text', () => {
    const controller = Controller.create({
      value: parseMarkup('<p>a [<b>bold</b>] c</p>'),
      plugins: [markupPlugin],
    });
    // Both commands run in one chain, so nothing moves the caret, which holds the marks, between
    // them.
    controller.withCommand(() => controller.command('del').command('insertText', 'x'));
    expect(showMarkup(controller.value)).toBe('<p>a <b>x</b>| c</p>');
  });
});

describe('the delete keys', () => {
  // The emoji rows remove a joined emoji in one step, though it is five UTF-16 units long. With
  // `<picture/><p>|b</p>`, the first press only moves the caret to the edge of the picture, as
  // `stepBesideBlock` does for a count of 1. The next press starts from that edge, so the range is
  // widened to the whole picture and an empty paragraph fills the gap. An empty line beside a
  // picture is removed in the same step.
  it.each([
    ['deleteCharBackward', '<p>ab👩‍👧|</p>', '<p>ab|</p>'],
    ['deleteCharForward', '<p>|👩‍👧ab</p>', '<p>|ab</p>'],
    ['deleteWordBackward', '<p>one two |three</p>', '<p>one |three</p>'],
    ['deleteWordForward', '<p>one| two three</p>', '<p>one| three</p>'],
    ['deleteCharBackward', '<p>|a</p>', '<p>|a</p>'],
    ['deleteCharForward', '<p>a|</p>', '<p>a|</p>'],
    ['deleteCharBackward', '<p>a</p><p>|b</p>', '<p>a|b</p>'],
    ['deleteCharForward', '<p>a|</p><p>b</p>', '<p>a|b</p>'],
    ['deleteCharBackward', `<p>a${mention}|b</p>`, '<p>a|b</p>'],
    ['deleteCharForward', `<p>a|${mention}b</p>`, '<p>a|b</p>'],
    ['deleteCharBackward', `<p>a${mention}${mention}|</p>`, `<p>a${mention}|</p>`],
    ['deleteCharBackward', '<p>a<m>@A|nn</m>b</p>', '<p>a|b</p>'],
    // A field to fill in stays when it is emptied.
    ['deleteCharBackward', '<p>a<label>x|</label></p>', '<p>a<label>|</label></p>'],
    [
      'deleteWordBackward',
      '<list><item><p>a</p></item></list><p>|b</p>',
      '<list><item><p>a|b</p></item></list>',
    ],
    // A picture is selected first, and then deleted.
    ['deleteCharBackward', '<picture/><p>|b</p>', '<picture/>|<p>b</p>'],
    ['deleteCharBackward', '<picture/>|<p>b</p>', '<p>|</p><p>b</p>'],
    ['deleteCharBackward', '<picture/><p>|</p>', '<picture/>|'],
    ['deleteCharForward', '<p>a|</p><picture/>', '<p>a</p>|<picture/>'],
    ['deleteCharForward', '<p>a</p>|<picture/><p>b</p>', '<p>a</p><p>|</p><p>b</p>'],
    ['deleteCharForward', '<p>a</p>|<code>x</code><p>b</p>', '<p>a</p><p>|</p><p>b</p>'],
    ['deleteCharBackward', '<p></p>|<picture/>', '|<picture/>'],
    // The next cell is out of reach.
    [
      'deleteCharBackward',
      '<table><row><cell><p>a</p></cell><cell><p>|b</p></cell></row></table>',
      '<table><row><cell><p>a</p></cell><cell><p>|b</p></cell></row></table>',
    ],
  ])('%s: %s', (name, before, after) => {
    expect(run(before, name)).toBe(after);
  });

  it.each([
    ['<p>Hi <m>@Ann</m>, one <m>@Bo</m> two|</p>', 3, '<p>Hi <m>@Ann</m>, one <m>@Bo</m> |</p>'],
    ['<p>Hi <m>@Ann</m> two|</p>', 11, '<p>|</p>'],
    ['<p>Hi <m></m><m></m>two|</p>', 3, '<p>Hi |</p>'],
  ])('deletes up to a boundary in %s, %i characters away', (before, count, after) => {
    // The boundary is passed as a function because a plain number is taken as caret steps and gets
    // no correction for mentions.
    expect(run(before, 'deleteBackward', () => count)).toBe(after);
  });
});

describe('typing', () => {
  it.each([
    ['<p>a|c</p>', '<p>ab|c</p>'],
    ['<p>[a</p><p>c]</p>', '<p>b|</p>'],
    ['', '<p>b|</p>'],
    ['|<picture/>', '<p>b|</p><picture/>'],
    ['<picture/>|', '<picture/><p>b|</p>'],
    ['<p>a</p>[<picture/>]', '<p>a</p><p>b|</p>'],
    ['<p><m>@A|nn</m></p>', '<p><m>@Ann</m>b|</p>'],
    ['<p><b>a|</b>c</p>', '<p><b>ab</b>|c</p>'],
  ])('a letter into %s', (before, after) => {
    expect(run(before, 'insertText', 'b')).toBe(after);
  });

  // A selection is deleted first: `a[b` and `c]d` become `a|d`, which is then split before "d". A
  // split within a link leaves a link on both sides, while one at its end starts the new line
  // without an empty link.
  it.each([
    ['<p>a|b</p>', '<p>a</p><p>|b</p>'],
    ['<p>a|</p>', '<p>a</p><p>|</p>'],
    ['<p>a[b</p><p>c]d</p>', '<p>a</p><p>|d</p>'],
    ['<p>a<a>li|nk</a></p>', '<p>a<a>li</a></p><p>|<a>nk</a></p>'],
    ['<p>a<a>link|</a>b</p>', '<p>a<a>link</a></p><p>|b</p>'],
    ['<picture/>|', '<picture/><p>|</p>'],
    ['', '<p>|</p>'],
  ])('Enter in %s', (before, after) => {
    expect(run(before, 'splitBlock')).toBe(after);
  });
});

describe('inserting a fragment', () => {
  // Two items, so that the first can join the text before the caret and the last the text behind
  // it.
  const items = '<list><item><p>x</p></item><item><p>y</p></item></list>';

  // The columns are the document, the fragment and the result. Generally the first block joins the
  // text before the caret and the last takes the text behind it: "one" and "two" at `wo|rd` give
  // "woone" and "two|rd". An empty line takes on the type of what is inserted, whereas a heading
  // put into the middle of a paragraph gives only its words. Items go straight into a list of the
  // same kind, but split a paragraph around a list of their own.
  it.each([
    ['<p>wo|rd</p>', '<p>one</p>', '<p>woone|rd</p>'],
    ['<p>wo|rd</p>', '<p>one</p><p>two</p>', '<p>woone</p><p>two|rd</p>'],
    ['<p>a[b</p><p>c]d</p>', '<p>one</p><p>two</p>', '<p>aone</p><p>two|d</p>'],
    ['<p>wo|rd</p>', `<p>${mention}</p>`, `<p>wo${mention}|rd</p>`],
    ['<p>|word</p>', `<p>${mention}</p>`, `<p>${mention}|word</p>`],
    ['<p><a>li|nk</a></p>', '<p>one</p>', '<p><a>lione|nk</a></p>'],
    ['<p><a>li|nk</a></p>', '<p><a>x</a></p>', '<p><a>li</a><a>x</a>|<a>nk</a></p>'],
    ['<p>wo|rd</p>', '<picture/>', '<p>wo</p><picture/>|<p>rd</p>'],
    ['<p>word|</p>', '<picture/>', '<p>word</p><picture/>|'],
    ['<p>|word</p>', '<picture/>', '<picture/>|<p>word</p>'],
    // Empty lines
    ['<p>|</p>', '<picture/>', '<picture/>|'],
    ['<p>|</p>', '<h>head</h>', '<h>head|</h>'],
    ['<h>|</h>', '<p>text</p>', '<h>text|</h>'],
    ['<p>|</p>', '<h>head</h><p>text</p>', '<h>head</h><p>text|</p>'],
    ['<p>|</p>', '<p>text</p><h>head</h>', '<p>text</p><h>head|</h>'],
    ['<p>|</p>', '<h>a</h><quote><p>b</p></quote>', '<h>a</h><quote><p>b|</p></quote>'],
    ['', '<p>a</p><p>b</p>', '<p>a</p><p>b|</p>'],
    ['<code>|</code>', '<h>a</h><h>b</h>', '<code><h>a</h><h>b|</h></code>'],
    // Some words of a heading
    ['<p>wo|rd</p>', '<h>head</h>', '<p>wohead|rd</p>'],
    // Beside pictures
    ['|<picture/>', '<p>a</p>', '<p>a|</p><picture/>'],
    ['<quote><picture/>|</quote>', '<p>a</p>', '<quote><picture/><p>a|</p></quote>'],
    // Lists
    [
      '<quote><list><item><p>a|b</p></item></list></quote>',
      items,
      '<quote><list><item><p>ax</p></item><item><p>y|b</p></item></list></quote>',
    ],
    [
      '<quote><list><item><p>a|b</p></item></list></quote>',
      `<quote>${items}</quote>`,
      '<quote><list><item><p>ax</p></item><item><p>y|b</p></item></list></quote>',
    ],
    [
      '<p>a|b</p>',
      items,
      '<p>a</p><list><item><p>x</p></item><item><p>y|</p></item></list><p>b</p>',
    ],
  ])('into %s: %s', (before, fragment, after) => {
    expect(run(before, 'insertFragment', parseFragment(fragment))).toBe(after);
  });

  it.each([
    ['<p>a|b</p>', '<item><p>x</p></item><item><p>y</p></item>', '<p>ax</p><p>y|b</p>'],
    ['<p>|</p>', '<todo>x</todo>', '<p>x|</p>'],
    [
      '<todos><todo>a|b</todo></todos>',
      '<p>x</p><p>y</p><p>z</p>',
      '<todos><todo>ax</todo><todo>y</todo><todo>z|b</todo></todos>',
    ],
    [
      '<todos><todo>a|b</todo></todos>',
      '<picture/>',
      '<todos><todo>a</todo></todos><picture/>|<todos><todo>b</todo></todos>',
    ],
  ])('keeps to what the schema allows in %s: %s', (before, fragment, after) => {
    const value = parseMarkup(before);
    // The spread comes first, so that the schema plugin made here replaces any `schema` of
    // `markupPlugin`. `run` has no way to pass this in.
    const plugins = [{ ...markupPlugin, schema: createSchemaPlugin(markupSchema) }];
    const controller = Controller.create({ value, plugins });
    controller.withCommand(() => controller.command('insertFragment', parseFragment(fragment)));
    expect(showMarkup(controller.value)).toBe(after);
  });

  it('gives each copy keys of its own', () => {
    const controller = Controller.create({
      value: parseMarkup('<p>|</p>'),
      plugins: [markupPlugin],
    });
    // The same fragment object goes in twice. If the copies kept its keys, the second pair of
    // pictures would repeat those of the first.
    const fragment = parseFragment('<picture/><picture/>');
    controller.withCommand(() =>
      controller.command('insertFragment', fragment).command('insertFragment', fragment),
    );
    const keys = controller.value.document.filterDescendants(Block.isBlock).map(({ key }) => key);
    // The first picture replaces the empty paragraph, so 2 + 2 pictures are all the blocks there
    // are.
    expect(keys).toHaveLength(4);
    expect(new Set(keys).size).toBe(4);
  });

  it('does nothing for an empty one', () => {
    // The selected "b" has to stay as well: an empty fragment must not delete the selection it
    // would have replaced.
    expect(run('<p>a[b]</p>', 'insertFragment', Document.create())).toBe('<p>a[b]</p>');
  });
});

describe('undo', () => {
  // Its texts are "one", "a" and "b", in a list item within a quote and in two paragraphs, so a
  // range from first to last crosses different parents.
  const start = '<quote><list><item><p>one</p></item></list></quote><p>a|</p><p>b</p>';

  it('brings back a deleted selection, and not the typing before it', () => {
    const controller = Controller.create({
      value: parseMarkup('<p>|</p>'),
      plugins: [markupPlugin, createHistoryPlugin()],
    });
    // Hides the outer `run`: this one keeps a single controller, so that the history builds up
    // from call to call, and flushes after each command.
    const run = (name: string, ...args: unknown[]) =>
      controller.withCommand(() => controller.command(name, ...args).flush());
    run('insertText', 'one two');
    // The selection below addresses the text by its key, which is read from the document once the
    // typing is in it.
    const text = controller.value.document.assertTextByPath([0, 0]);
    const anchor = { key: text.key, offset: 0 };
    run('select', Selection.create({ anchor, focus: { key: text.key, offset: 3 } }));
    run('insertText', '!');
    run('insertText', '?');
    expect(showMarkup(controller.value)).toBe('<p>!?| two</p>');
    // One undo takes back "!", "?" and the deletion of "one" together, and selects "one" again.
    // The typing of "one two" is a step of its own, left for the second undo.
    run('undo');
    expect(showMarkup(controller.value)).toBe('<p>[one] two</p>');
    run('undo');
    expect(showMarkup(controller.value)).toBe('<p>|</p>');
  });

  it('takes back a deletion over three paragraphs and a pasted list', () => {
    const controller = Controller.create({
      value: parseMarkup(start),
      plugins: [markupPlugin, createHistoryPlugin()],
    });
    const { document } = controller.value;
    const [first, , last] = document.getTexts();
    // Runs from behind the "o" of "one" to before "b". That deletes "ne" and the whole paragraph
    // "a", and "b" joins the list item: `o|b`.
    const range = Selection.create({
      anchor: { key: first?.key, offset: 1 },
      focus: { key: last?.key, offset: 0 },
    });
    const items = parseFragment('<list><item><p>x</p></item><item><p>y</p></item></list>');
    controller.withCommand(() => {
      controller.command('select', range).command('del').flush();
      expect(showMarkup(controller.value)).toBe(
        '<quote><list><item><p>o|b</p></item></list></quote>',
      );
      controller.command('insertFragment', items).flush();
      expect(showMarkup(controller.value)).toBe(
        '<quote><list><item><p>ox</p></item><item><p>y|b</p></item></list></quote>',
      );
      // One undo for the insertion and one for the deletion.
      controller.command('undo').command('undo');
    });
    // The keys are compared too, so undo has to bring back the same nodes and not just ones that
    // look alike. `document` was read before the first command.
    expect(controller.value.document.toJSON({ preserveKeys: true })).toEqual(
      document.toJSON({ preserveKeys: true }),
    );
  });
});
