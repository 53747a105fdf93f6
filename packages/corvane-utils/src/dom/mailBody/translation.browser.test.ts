/*
 * Runs the segment resolver on small mails and checks its two results against each other: the list
 * of segments, and the marked HTML, whose hosts must carry the same contents and ids in the same
 * order.
 */
import { expect, it } from 'vitest';
import { mailTranslateHtmlResolver, TRANSLATE_SEGMENT_ATTRIBUTE } from './index.ts';

it.each([
  ['text beside a block', 'Hi <b>Ann</b><!-- a --><p>One</p>', ['Hi <b>Ann</b>', 'One']],
  ['lines', 'One<br>two', ['One<br>two']],
  ['blank blocks', '<p> </p><div><img src="x:"></div><p>One</p>', ['One']],
  ['a block in a block', '<div>One<p>two</p>three</div>', ['One', 'two', 'three']],
  ['a list in a span', '<span><ul><li>One</li></ul></span>', ['One']],
  ['a table', '<table><tr><td>One</td><td><p>two</p></td></tr></table>', ['One', 'two']],
  ['code', '<script>a</script><style>b</style>One<svg><text>c</text></svg>', ['One']],
  ['unknown elements', '<x-a>One <i>two</i></x-a>', ['One <i>two</i>']],
  ['nothing', '', []],
])('cuts %s into segments', (_what, html, expected) => {
  const { segments, markedHtml } = mailTranslateHtmlResolver(html);
  expect(segments.map(({ contentHtml }) => contentHtml)).toEqual(expected);

  // The content of a template is inert, so parsing the marked HTML here runs no script and loads
  // no image.
  const shown = document.createElement('template');
  shown.innerHTML = markedHtml;
  const hosts = [...shown.content.querySelectorAll(`[${TRANSLATE_SEGMENT_ATTRIBUTE}]`)];
  expect(hosts.map((host) => host.innerHTML)).toEqual(expected);
  expect(hosts.map((host) => host.getAttribute(TRANSLATE_SEGMENT_ATTRIBUTE))).toEqual(
    segments.map(({ segmentId }) => segmentId),
  );
});

it('takes away marks that a mail brought along, and numbers its own by run', () => {
  const mark = (id: string) => `${TRANSLATE_SEGMENT_ATTRIBUTE}="${id}"`;
  // The mail already carries `r2s1`, the very id that the first segment of this run gets, so a
  // mark left on the outer `div` would show up as a duplicate.
  const html = `<div ${mark('r2s1')}><p>One</p></div>`;
  const { markedHtml, segments } = mailTranslateHtmlResolver(html, { segmentIdPrefix: 'r2' });
  expect(markedHtml).toBe(`<div><p ${mark('r2s1')}>One</p></div>`);
  // Without a prefix the same segment is `s1`; the prefix is simply put in front.
  const [unprefixed] = mailTranslateHtmlResolver(html).segments;
  expect(segments[0]?.segmentId).toBe(`r2${unprefixed?.segmentId}`);
});
