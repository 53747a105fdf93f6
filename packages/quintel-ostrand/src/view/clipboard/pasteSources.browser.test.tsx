/*
 * Tests in a browser what survives a trip over the clipboard. Data of another program are copied,
 * pasted into an editor, copied from there and pasted into a second one; after each paste the
 * document, written as an outline of lines, must match the same expectation. The last test goes
 * the other way, from an editor into an ordinary editable element.
 */
import { haveClipboardAlone } from 'corvane-component/testing';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Block, Element, Inline, type Node } from '../../model/index.ts';
import { createRichText } from '../../testing/richText.ts';
import { DomParser } from '../DomParser.ts';
import { press, renderOstrand, settle } from '../testing/renderOstrand.tsx';
import { createHtmlClipboardPlugin } from './htmlClipboardPlugin.ts';

haveClipboardAlone();

const serializer = createRichText(new DomParser());

const openRich = (content: Parameters<typeof renderOstrand>[0] = ['']) =>
  renderOstrand(content, { serializer, plugins: [createHtmlClipboardPlugin()] });

/** Lists as indented items, and links with their addresses. */
function outline(element: Element, indent = '', bullet = ''): string[] {
  const { nodes } = element;
  if (!nodes.some(Block.isBlock)) {
    const write = (node: Node) =>
      Inline.isInline(node) ? `[${node.text}](${String(node.data.href)})` : node.text;
    return [`${indent}${bullet}${nodes.map(write).join('')}`];
  }
  return nodes.flatMap((node, index) => {
    if (!(node instanceof Element)) return [];
    if (node.type === 'list') {
      // Every item of an ordered list gets '1. ', whatever its position, which is why 'Count' and
      // 'Move' are both expected with it.
      const mark = node.data.tag === 'ol' ? '1. ' : '* ';
      // A bullet in hand means that this list lies inside an item, so it moves in by two blanks.
      // For 'with a roof' the outer item passes '* ', the indent becomes two blanks, and the line
      // reads '  * with a roof'. A list at the top keeps its indent.
      return node.nodes.flatMap((each) =>
        each instanceof Element ? outline(each, bullet ? `${indent}  ` : indent, mark) : [],
      );
    }
    // Only the first block of an item shows the bullet; further ones would repeat it.
    return outline(node, indent, index === 0 ? bullet : '');
  });
}

const readOutline = ({ controller }: Awaited<ReturnType<typeof openRich>>) =>
  outline(controller.value.document);

/** Puts data on the clipboard as another program does. */
async function copyElsewhere(data: Record<string, string>) {
  const write = (event: ClipboardEvent) => {
    // Without this the browser would write the selection instead of the data set here.
    event.preventDefault();
    // The listener sits on the window in the capture phase, so stopping here keeps the event from
    // an editor's own copy handler.
    event.stopImmediatePropagation();
    for (const [type, text] of Object.entries(data)) event.clipboardData?.setData(type, text);
  };
  // It runs once, so the later copies in a test come from the editor itself.
  window.addEventListener('copy', write, { capture: true, once: true });
  await userEvent.copy();
}

/**
 * An item as a word processor writes it: a paragraph whose marker is part of the text. The margin
 * is the same for every level, so only mso-list tells the depth: 'l0 level2' lies inside 'l0
 * level1', and 'l1' is another list.
 */
const item = (list: string, marker: string, text: string) => `
<p class=MsoListParagraph style='margin-left:36.0pt;text-indent:-18.0pt;mso-list:${list} lfo1'><![if !supportLists]><span
style='font-family:Symbol'><span style='mso-list:Ignore'>${marker}<span
style='font:7.0pt "Times New Roman"'>&nbsp;&nbsp;&nbsp; </span></span></span><![endif]>${text}<o:p></o:p></p>`;

/**
 * The two blanks after 'for' have to stay two, while the line break before 'new' has to become a
 * single blank.
 */
const wordProcessor = `<html xmlns:o="urn:schemas-microsoft-com:office:office">
<head><title>Visit</title><style><!-- p.MsoNormal {margin:0cm} --></style></head>
<body lang=EN-GB><!--StartFragment-->
<p class=MsoNormal>The <b>plans</b> for&nbsp; the
new <a href="https://example.com/hall">hall</a>:<o:p></o:p></p>
${item('l0 level1', '·', 'south gate')}
${item('l0 level2', 'o', 'with a roof')}
${item('l0 level1', '·', 'north gate')}
<p class=MsoNormal>Steps<o:p></o:p></p>
${item('l1 level1', '1.', 'Count')}
${item('l1 level1', '2.', 'Move')}
<!--EndFragment--></body></html>`;

/**
 * Here runs of blanks collapse, as the div asks for, and '&amp;' in the address must come out as
 * '&'.
 */
const webPage = `<meta charset='utf-8'><div style="white-space: normal">
  <h2>Opening   hours</h2>
  <p>We open <em>early</em> <a href="https://example.com/a?b=1&amp;c=2">every day</a>.</p>
  <ul>
    <li>Monday <strong>8:00</strong></li>
    <li>Tuesday</li>
  </ul>
</div>`;

it.each([
  [
    'a word processor',
    { 'text/html': wordProcessor, 'text/plain': 'The plans' },
    [
      'The plans for  the new [hall](https://example.com/hall):',
      '* south gate',
      '  * with a roof',
      '* north gate',
      'Steps',
      '1. Count',
      '1. Move',
    ],
  ],
  [
    'a web page',
    { 'text/html': webPage, 'text/plain': 'Opening hours' },
    [
      'Opening hours',
      'We open early [every day](https://example.com/a?b=1&c=2).',
      '* Monday 8:00',
      '* Tuesday',
    ],
  ],
  ['a plain field', { 'text/plain': 'two  blanks\n\n- a < b' }, ['two  blanks', '', '- a < b']],
])('takes words, blanks, lists and links from %s', async (_, data, lines) => {
  const editor = await openRich();
  await copyElsewhere(data);
  await editor.placeCaret(0, 0);
  await userEvent.paste();
  await settle();
  expect(readOutline(editor)).toEqual(lines);

  // And on to a second editor.
  await press('{Control>}a{/Control}');
  // The copy now holds what the first editor writes, and no longer the data from copyElsewhere.
  await userEvent.copy();
  const second = await openRich();
  await second.placeCaret(0, 0);
  await userEvent.paste();
  await settle();
  expect(readOutline(second)).toEqual(lines);
});

it('gives its lists and links to an ordinary field', async () => {
  const source =
    '<ul><li>one <a href="https://example.com/">two</a></li><li>three&nbsp; four</li></ul>';
  const editor = await openRich(serializer.htmlToValue(source));
  await editor.placeCaret(0, 0);
  await press('{Control>}a{/Control}');
  await userEvent.copy();
  // This element belongs to no editor, so the browser itself inserts what it finds on the
  // clipboard.
  const field = document.createElement('div');
  field.contentEditable = 'true';
  document.body.append(field);
  field.focus();
  await userEvent.paste();
  // Two blanks in a row may come back with a non-breaking one among them, so both kinds are
  // compared as plain blanks.
  expect(
    [...field.querySelectorAll('li')].map((each) =>
      each.textContent.replaceAll('\u00a0', ' ').trim(),
    ),
  ).toEqual(['one two', 'three  four']);
  expect(field.querySelector('a')?.href).toBe('https://example.com/');
  // The element was added to the page by hand and has to be taken out by hand.
  field.remove();
});
