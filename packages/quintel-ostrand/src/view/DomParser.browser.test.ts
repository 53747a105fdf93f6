/*
 * Runs the HTML reader in a real browser, both through the rich text formats and by its callbacks
 * alone, to check styles, scripts and nesting.
 */
import { describe, expect, it } from 'vitest';
import type { HtmlCallbacks } from '../model/serializers/index.ts';
import { createRichText } from '../testing/richText.ts';
import { DomParser } from './DomParser.ts';

/**
 * Replaces the default parser, so the same formats read HTML through the page.
 */
const formats = createRichText(new DomParser());
const read = (html: string) =>
  formats
    .htmlToValue(html)
    .document.getBlocks()
    .map(({ type, text }) => `${type}: ${text}`);

describe('reading HTML with the page', () => {
  // The bold comes from a class in the style sheet and not from a tag, so only computed styles can
  // reveal it.
  it('follows style sheets, and leaves titles out', () => {
    const html =
      '<html><head><title>Title</title></head><body><style>.x{font-weight:bold}</style><p class="x">bold</p><pre>a\n b</pre></body></html>';
    const value = formats.htmlToValue(html);
    expect(read(html)).toEqual(['paragraph: bold', 'code: a\n b']);
    const [text] = value.document.getTexts();
    expect(text?.getMarks().map(({ type }) => type)).toEqual(['bold']);
  });

  it('runs nothing', async () => {
    const attack = 'parent.isHacked=true';
    read(
      `<script>${attack}</script><img src="x" onerror="${attack}"><svg onload="${attack}"></svg>` +
        `<iframe srcdoc="<script>parent.${attack}</script>"></iframe>`,
    );
    // A picture in this page that fails to load does so after any in the frame.
    const image = new Image();
    const failed = new Promise((resolve) => image.addEventListener('error', resolve));
    image.src = 'data:image/png;base64,AA';
    // Load and error handlers would run after read has returned, so checking at once would prove
    // little.
    await failed;
    expect('isHacked' in window).toBe(false);
    // The frame must be gone from the page after reading.
    expect(document.querySelector('iframe[sandbox="allow-same-origin"]')).toBe(null);
  });

  it('reports well-nested elements with their styles', () => {
    const events: string[] = [];
    const callbacks: HtmlCallbacks = {
      onOpenTag: (name, { styleObj }) => events.push(`<${name} ${styleObj.display}>`),
      onText: (text) => events.push(text),
      onCloseTag: (name) => events.push(`</${name}>`),
    };
    const parser = new DomParser();
    parser.init(callbacks);
    parser.write('<p>a<b>b</p>');
    parser.end();
    // The first and last events belong to the body around the content. The unclosed b is closed
    // before its paragraph.
    expect(events.slice(1, -1)).toEqual(['<p block>', 'a', '<b inline>', 'b', '</b>', '</p>']);
  });
});
