/*
 * Checks the conversions between values and HTML, Markdown, plain text and the exchange tree, and
 * the schema built from plug-ins. Many tests make a round trip: they read a source into a value,
 * write it, read the result again and compare the two values, since the markup itself may differ.
 * Values are compared either as lines of text with `showLines`, which says nothing of marks, or as
 * full JSON with `write`. Most conversions go through the shared `formats`, while tests of single
 * rules build their own converters from small plug-ins.
 */
import { tests } from 'commonmark-spec';
import { hostileHtml } from 'corvane-testing/hostileHtml';
import { describe, expect, it, vi } from 'vitest';
import { parseMarkup } from '../../testing/markup.ts';
import { createRichText, richTextPlugins } from '../../testing/richText.ts';
import { Block, Mark, type Node, Text, Value } from '../index.ts';
import {
  type ASL,
  attrsToMarks,
  create,
  createBase,
  createLeafTree,
  createParagraphTree,
  createSchema,
  createTextTree,
  getHtmlFromValue,
  jsonMLGetDescription,
  jsonMLGetText,
  jsonMLIsEmptyContent,
  marksToAttrs,
  normalizeText,
  Parser,
  type SerializerPlugin,
  toStyleObject,
} from './index.ts';

/**
 * Created once for the whole file, so a test that needs other plug-ins has to build its own
 * converters instead of changing this one.
 */
const formats = createRichText();

/**
 * The smallest tree of a paragraph: a leaf within a text within a paragraph.
 */
const paragraph = (text: string) => createParagraphTree(createTextTree(createLeafTree(text)));

/** The lines of a value, each with its type. */
const showLines = ({ document }: Value) =>
  document.getBlocks().map(({ type, text }) => (type === 'paragraph' ? text : `${type}: ${text}`));

/** The JSON of a value; marks have no order. */
function write({ document }: Value): string {
  // The replacer sees the array of marks before its members are written. `toSorted` returns a
  // copy, so the value under test keeps its own order.
  return JSON.stringify(document.toJSON(), (key, value) =>
    key === 'marks' ? value.toSorted((a: Mark, b: Mark) => a.type.localeCompare(b.type)) : value,
  );
}

describe('HTML', () => {
  it('brings marks and the blocks of plug-ins back', () => {
    const value = formats.htmlToValue(
      '<h2>Two <b>bold</b> words</h2><ol start="3"><li>a <a href="https://a.example">link</a></li></ol>',
    );
    // The list item had bare text and comes back with a paragraph inside. That is why the last
    // line compares two values and not the two pieces of HTML.
    const html = formats.valueToHTML(value);
    expect(html).toContain('<ol start="3"><li><p>');
    expect(write(formats.htmlToValue(html))).toBe(write(value));
  });

  it.each<[string, string[]]>([
    ['<p>one\n two</p><p>three</p>', ['one two', 'three']],
    ['<b>a</b> <i>b</i>\n<i>c</i>', ['a b c']],
    ['<div>a<div>b</div>c</div>', ['a', 'b', 'c']],
    ['a<br>b<br>', ['a\nb']],
    ['<p>a</p><p><br></p><p>b</p>', ['a', '', 'b']],
    ['<a href="/x">one<p>two</p></a>', ['one', 'two']],
    ['<pre>a\n  b</pre>', ['code: a\n  b']],
    ['<table><tr><td>a</td><td>b</td></tr></table>', ['a', 'b']],
    ['<p>a&nbsp; b</p>', ['a  b']],
    // A saved page
    [
      '<html><head><title>Title</title><style>p{}</style></head><body><p>text</p></body></html>',
      ['text'],
    ],
    ['<meta charset="utf-8"><title>Title</title>text', ['text']],
    ['<p>cut <b', ['cut']],
    ['', ['']],
  ])('reads %s', (html, lines) => {
    // Only types and texts of the blocks count here. The bold and italic words with spaces and a
    // line feed between them must therefore give the single line "a b c", whatever their marks
    // are.
    expect(showLines(formats.htmlToValue(html))).toEqual(lines);
  });

  it('keeps the text around an inline that a plug-in leaves out or writes as text', () => {
    // The returned tree decides what remains of the inline: an empty array removes it, and a text
    // tree puts plain text in its place.
    const createInline = (tag: string, tree: ASL): SerializerPlugin => ({
      htmlToJsonML: { match: ({ name }) => name === tag, content: 'inline', convert: () => tree },
    });
    const plugins = [
      createInline('img', []),
      createInline('kbd', createTextTree(createLeafTree('key'))),
    ];
    const { htmlToJsonML } = create(plugins, createSchema(plugins), new Parser());
    // The space in front of the image stays although nothing follows it in its own piece: "a " and
    // "b " and "key" and " d" make "a b key d".
    const tree = htmlToJsonML('<p>a <img>b <kbd>c</kbd> d</p>');
    expect(jsonMLGetText(tree)).toBe('a b key d');
  });

  it('keeps paragraphs, line breaks and spaces apart in other programs', () => {
    // The line feed ends a paragraph. Of the two spaces the first is written as a no-break space,
    // because HTML shows a run of plain spaces as one.
    const value = formats.textToValue('a  <b\nc');
    expect(formats.valueToHTML(value)).toBe(
      '<article class="quintel-article"><p><span data-type="text">a\u00a0 &lt;b</span></p><p><span data-type="text">c</span></p></article>',
    );
  });

  it('replaces single members of rules', () => {
    const tree = formats.htmlToJsonML('<h1>a</h1><p>b</p>');
    // The override brings only `convert`, so the heading is still matched by its own rule. Its tag
    // and its text "a" give way to "head", and the paragraph after it is written as usual.
    const html = formats.jsonMLToHTML(tree, { heading: { convert: () => 'head' }, other: {} });
    expect(html).toMatch(/>head<p>/);
  });

  it.each([
    ['color: red; font-size : 12px; color: blue', { color: 'red', fontSize: '12px' }],
    ['background: url(http://a)', { background: 'url(http' }],
    ['', {}],
  ])('reads the style "%s"', (text, style) => {
    // When a property occurs twice the last value counts, so the color is blue, and a hyphenated
    // name turns into camel case.
    expect(toStyleObject(text)).toEqual(style);
  });

  it('reads the text of a line as a page shows it', () => {
    // Not the function of the same name in textUtils, which keeps line feeds and runs of spaces.
    // This one drops white space at the start and shrinks each run to one space, also at the end.
    expect(normalizeText('\n  a   b\u00a0c ')).toBe('a b c ');
  });
});

describe('the tree in copied HTML', () => {
  // Shared by the tests of this group, which take the copied HTML apart and must leave the value
  // as it is.
  const value = formats.htmlToValue('<p>a "<b>b</b>" <img src="https://a.example/x.png"></p>');
  const html = getHtmlFromValue(formats, value, { isMobile: false });

  it('comes back whole, also from a phone', () => {
    expect(html).toMatch(/^<article class="quintel-article" data-clipboard-ostrand="/);
    expect(html).toMatch(/<\/article>$/);
    // Without the visible paragraph only the attribute still holds the content, so an equal value
    // can come from nowhere but the tree in it.
    const carried = html.replace(/<p>.*<\/p>/, '');
    expect(write(formats.htmlToValue(`<meta charset="utf-8">${carried}`))).toBe(write(value));
    // For a phone the attribute sits on an element inside the article instead of on the article
    // itself.
    const mobile = getHtmlFromValue(formats, value, { isMobile: true });
    expect(mobile).toMatch(/^<article class="quintel-article"><image data-clipboard-ostrand="/);
    expect(write(formats.htmlToValue(mobile.replace(/<p>.*<\/p>/, '')))).toBe(write(value));
  });

  // In each case the visible word must win. If the tree of the stray copy were read, its line with
  // the quotation marks and the image would show up in the result.
  it.each([
    ['a stray copy', `<p>text</p>${html.replace(/<p>.*<\/p>/, '')}`],
    ['no JSON', '<article data-clipboard-ostrand="[">text</article>'],
    ['no document', '<article data-clipboard-ostrand="[1,2]">text</article>'],
    ['a paragraph', '<article data-clipboard-ostrand="[&quot;p&quot;]">text</article>'],
  ])('is ignored if it is %s', (_, other) => {
    const log = vi.spyOn(console, 'error').mockReturnValue(undefined);
    expect(showLines(formats.htmlToValue(other))).toEqual(['text']);
    log.mockRestore();
  });
});

describe('hostile HTML', () => {
  // The first pattern finds tags outside the list, the second event attributes and the third
  // script addresses. Quoted values are emptied before the second one runs, so that words like
  // "onx=" within a value don't count as an attribute.
  const isHarmful = (html: string) =>
    /<(?!\/?(article|p|span|br|h\d|blockquote|[uo]l|li|pre|code|hr|a|img)\b)/i.test(html) ||
    /<[^>]*\son\w+=/i.test(html.replace(/="[^"]*"/g, '=""')) ||
    /(href|src)="\s*(javascript|vbscript|data:text)/i.test(html);

  it('arrives without scripts', () => {
    // Each sample is read and written again. Filtering the results, instead of asserting on each,
    // makes a failure print the offending HTML.
    const read = hostileHtml.map((html) => formats.valueToHTML(formats.htmlToValue(html)));
    expect(read.filter(isHarmful)).toEqual([]);
  });

  it('can hide no script URL in the tree of copied HTML', () => {
    // The address begins with a space and has a line feed within the scheme. Browsers drop both
    // when they parse a URL, so a comparison with the plain prefix would miss it. The link stays,
    // with an empty address.
    const tree = [
      'root',
      {},
      ['p', {}, ['a', { href: ' java\nscript:alert(1)' }, createTextTree()]],
    ];
    // The JSON stands in an attribute with double quotes, so its own quotes have to be entities.
    const json = JSON.stringify(tree).replaceAll('"', '&quot;');
    const value = formats.htmlToValue(`<article data-clipboard-ostrand="${json}"></article>`);
    expect(formats.valueToHTML(value)).toContain('<a href="">');
  });
});

it('keeps texts that begin like the URL of a script', () => {
  // These are texts, not addresses. Copying carries them as strings in the tree, where a check for
  // script URLs must leave them alone.
  const texts = ['Data: see below', 'JavaScript', 'javascript: a language', 'Mocha'];
  const value = formats.htmlToValue(texts.map((text) => `<p>${text}</p>`).join(''));
  const copied = getHtmlFromValue(formats, value, { isMobile: false });
  expect(showLines(formats.htmlToValue(copied))).toEqual(texts);
});

describe('Markdown', () => {
  // Headings, list items and to-dos are accepted without the space that CommonMark asks for,
  // except where that would break ordinary text: "1.5 apples" is no list item, and in code the
  // signs stay as typed.
  it.each([
    ['#Title', ['heading: Title']],
    ['  ##Title\ntext', ['heading: Title', 'text']],
    ['#1', ['heading: 1']],
    ['*one\n*two', ['one', 'two']],
    ['-one', ['one']],
    ['1.one', ['one']],
    ['1.5 apples', ['1.5 apples']],
    ['**bold** text', ['bold text']],
    ['*note* this', ['note this']],
    ['*note\nthis* too', ['note this too']],
    ['[]buy milk', ['[ ] buy milk']],
    ['[x]done', ['[x] done']],
    ['[ ] open', ['[ ] open']],
    ['```\n*p = a[];\n#if\n```', ['code: *p = a[];\n#if']],
    ['    *p = a[];', ['code: *p = a[];']],
    ['Use `a[]` here', ['Use a[] here']],
  ])('reads %s', async (markdown, lines) => {
    expect(showLines(await formats.markdownToValue(markdown))).toEqual(lines);
  });

  it.each(['#tag', '1.one', '2024.', '1) one', '+', '-x', '&amp; <br>', 'a *b* [c](d)', 'title #'])(
    'writes the text "%s" so that it stays text',
    async (text) => {
      // Written bare, these texts could be read as markup. The writer puts a backslash in front of
      // the sign, so "#tag" becomes "\#tag" and "2024." becomes "2024\.".
      const markdown = await formats.valueToMarkdown(formats.textToValue(text));
      expect(showLines(await formats.markdownToValue(markdown))).toEqual([text]);
    },
  );
});

describe("the documents of CommonMark's examples", () => {
  /** What Markdown, or the converter, can't write. */
  const exceptions = {
    'a rule as the first thing in a list item': [61],
    'code that is only spaces': [129],
    'links without an address or text': [200, 485, 486, 567, 630, 631],
    'two lists in a row': [301, 302, 308],
    'no-break spaces in code': [333],
    'formatting that ends with a space': [404, 419, 422, 433],
    'an exclamation mark in front of a link': [593],
    'other punctuation that joins with its neighbours': [344, 475, 519, 533],
  };
  // The numbers are those of the examples in the imported package, so another edition of it may
  // shift them.
  const unwritable = Object.values(exceptions).flat();
  // Rules and images have no text but are content, so their names in the JSON keep a block from
  // counting as empty.
  const isEmpty = (node: Node) =>
    node instanceof Block && node.text === '' && !/"(rule|image)"/.test(JSON.stringify(node));

  it('survive the way through HTML', () => {
    // The first reading may drop what the model can't hold. What it did take in must then survive
    // writing and reading without any change.
    const changed = tests.filter(({ html }) => {
      const value = formats.htmlToValue(html);
      return write(formats.htmlToValue(formats.valueToHTML(value))) !== write(value);
    });
    expect(changed.map(({ number }) => number)).toEqual([]);
    // With an empty or shortened list of examples the check above would pass without having tested
    // much.
    expect(tests.length).toBeGreaterThan(600);
  });

  it('survive the way through Markdown', async () => {
    const changed: number[] = [];
    // The start is the HTML of an example, not its Markdown, so this tests the writer with content
    // and not with the notation of the source.
    for (const { html, number } of tests) {
      const value = formats.htmlToValue(html);
      // Markdown has no empty lines.
      if (value.document.findDescendant(isEmpty)) continue;
      const read = await formats.markdownToValue(await formats.valueToMarkdown(value));
      if (write(read) !== write(value)) changed.push(number);
    }
    // A listed example may change or survive; only a number outside the lists fails the test.
    expect(changed.filter((number) => !unwritable.includes(number))).toEqual([]);
  });
});

describe('plain text', () => {
  it.each([
    ['one\r\ntwo', ['one', 'two'], 'one\ntwo'],
    ['a\n', ['a', ''], 'a\n'],
    ['', [''], ''],
    ['a\t\t\tb\tc', ['a\t\t\tb\tc'], 'a    b    c'],
  ])('%j becomes paragraphs, and text again', (text, lines, written) => {
    // The third column differs from the input where writing unifies it: a carriage return is gone,
    // and a run of three tabs gives the same four spaces as a single one.
    const value = formats.textToValue(text);
    expect(showLines(value)).toEqual(lines);
    expect(formats.valueToText(value)).toBe(written);
  });
});

describe('the exchange tree', () => {
  it('writes marks as attributes', () => {
    // A mark without data turns into an empty object. On the way back `data-type` yields no mark,
    // and a bare value like 12 is wrapped as `value`.
    const marks = [Mark.create('bold'), Mark.create({ type: 'color', data: { value: 'red' } })];
    const attributes = marksToAttrs(marks);
    expect(attributes).toEqual({ bold: {}, color: { value: 'red' }, 'data-type': 'leaf' });
    expect(attrsToMarks(attributes)).toEqual(marks);
    expect(attrsToMarks({ size: 12 })).toEqual([
      Mark.create({ type: 'size', data: { value: 12 } }),
    ]);
  });

  it('leaves nodes out, or writes others in their place', () => {
    const plugin: SerializerPlugin = {
      valueToJsonML: {
        match: (node) => Block.isBlock(node) && node.type !== 'paragraph',
        // The empty result drops the picture, and no "!" from `split` appears for it either. For
        // the other block the two texts from `split` stand in the tree, and the "x" returned here
        // does not.
        convert: (node) => (Block.isBlock(node) && node.type === 'picture' ? [] : ['x']),
        split: (node) => [Text.create(node.text), Text.create('!')],
      },
    };
    const { valueToJsonML } = createBase([plugin]);
    const tree = valueToJsonML(parseMarkup('<picture/><h>a</h>'));
    expect(tree).toEqual([
      'root',
      {},
      createTextTree(createLeafTree('a')),
      createTextTree(createLeafTree('!')),
    ]);
  });

  it('describes itself', () => {
    const tree = ['root', {}, ['img'], paragraph('a'), paragraph('b')];
    const options = { ignore: ['img'], maxParagraph: 2 };
    expect(jsonMLGetDescription(tree, options)).toEqual(['root', {}, paragraph('a')]);
    expect(jsonMLGetText(tree)).toBe('ab');
    // A root without children is empty, and so is one whose only paragraph has no text.
    expect(
      [['root'], ['root', paragraph('')], ['root', paragraph('a')], tree].map(jsonMLIsEmptyContent),
    ).toEqual([true, true, false, false]);
  });

  it('names what it can not convert', () => {
    // Without plug-ins just the built-in rules are left. They know `root` and `p`, but a paragraph
    // alone gives no document, and for "x" there is no rule in either direction.
    const { jsonMLToValue, nodeToJsonML } = createBase([]);
    expect(showLines(jsonMLToValue(['root']))).toEqual(['']);
    expect(() => jsonMLToValue(['x'])).toThrow(
      /^jsonMLToNode execute failed: Cannot find any rule/,
    );
    expect(() => jsonMLToValue(['p'])).toThrow(/expect a document at the root/);
    expect(() => nodeToJsonML(Block.create('x'))).toThrow(
      'Cannot find any rule which match {"klass":"block","type":"x"}',
    );
  });
});

describe('the schema of plug-ins', () => {
  it('takes the last declaration of a type, and all of the document', () => {
    const first = { type: 'x', isVoid: true, schema: { nodes: [] } };
    const schema = createSchema([
      { schemas: [first, { type: 'document', schema: { first: { type: 'x' } } }] },
      { schemas: { type: 'x', isEdgeSelectable: true, isVoid: 'yes' as unknown as boolean } },
      { schemas: { type: 'y', isBlock: false } },
    ]);
    // The second declaration of "x" replaces the first whole, so its `isVoid` and `nodes` are
    // gone. The string "yes" is neither a boolean nor a function and is dropped.
    expect(schema.blocks).toEqual({ x: { isEdgeSelectable: true } });
    expect(schema.inlines).toEqual({ y: {} });
    // The document's declaration adds `first` and leaves the default `nodes` in place.
    expect(schema.document).toEqual({ nodes: [{ min: 1 }], first: { type: 'x' } });
  });

  it('gives an empty document a paragraph', () => {
    const { jsonMLToValue } = createBase([], createSchema(richTextPlugins));
    const value = jsonMLToValue(['root', {}, ['p']], { strict: true });
    expect(showLines(value)).toEqual(['']);
    // A new value has no nodes at all, so the paragraph is not something the model adds by itself.
    expect(Value.create().document.nodes).toEqual([]);
  });
});
