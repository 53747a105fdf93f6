/*
 * Checks the helpers that turn mail text into HTML, translation segments, source set candidates,
 * subjects, quotes and bounded requests. Tables of inputs with their exact outputs probe the
 * edges, such as a surrogate pair at a cut or a comma inside a URL. Where a helper returns a
 * function that undoes its split, the pieces are fed back and must give the input again. The last
 * test guards running time alone.
 */
import { describe, expect, it } from 'vitest';
import {
  cidUrlsFromHtmlAttribute,
  convertPlainTextToHtml,
  getConversationSubject,
  getMailQuoteHtml,
  htmlAttributeValueWithoutCidUrls,
  mailTranslatePlainTextResolver,
  parseSourceSetCandidates,
  plainTextLanguageSampler,
  processHtmlNbsp,
  processMultipleWhiteSpacesCharacter,
  removeOneExistingPrefixFromSubject,
  splitTextChunk,
  transformSourceSetUrls,
} from './index.ts';

describe('a plain text', () => {
  it('keeps its lines and its runs of spaces as HTML and as text', () => {
    // `\r\n`, a lone `\r` and `\n` each give one `<br>`. A run of spaces ends in a breakable one,
    // so three become space, `&nbsp;`, space.
    expect(convertPlainTextToHtml('1 < 2\r\n"a"  b\r\tc   d\n')).toBe(
      '1 &lt; 2<br>&quot;a&quot;&nbsp; b<br> c &nbsp; d<br>',
    );
    expect(processMultipleWhiteSpacesCharacter('a  b    c\td')).toBe('a\u00a0 b\u00a0 \u00a0 c d');
  });

  it('is cut into paragraphs for translation and put together again', () => {
    // Splitting at `\n` alone gives `a\r`, `b`, a blank, `c` and an empty string, so the `\r`
    // stays inside the first segment and joining restores the text exactly.
    const text = 'a\r\nb\n \nc\n';
    const { segments, applySegments } = mailTranslatePlainTextResolver(text);
    expect(segments.map(({ contentHtml }) => contentHtml)).toEqual(['a\r\nb', 'c']);
    expect(applySegments(new Map())).toBe(text);
    const [first] = segments;
    // The second segment has no entry in the map and falls back to its own text.
    expect(applySegments(new Map([[first?.segmentId ?? '', 'A']]))).toBe('A\n \nc\n');
  });

  it('returns a language sample that ends with a whole character', () => {
    expect(plainTextLanguageSampler('\n Order 12345  of 2024')).toBe(' Order 1 of 1');
    // The text has 1001 UTF-16 units. A cut at 1000 would halve the emoji, so the sample stops at
    // 999.
    expect(plainTextLanguageSampler(`${'a'.repeat(999)}😀`)).toBe('a'.repeat(999));
  });
});

describe('hard spaces in mail HTML', () => {
  // A match consumes the character after its run, so in `a&nbsp;b&nbsp;c` the `b` is gone when the
  // second run needs one before it. At the end of the input, three entities match as a run of two
  // followed by the `&` of the third.
  it.each([
    ['a&nbsp;b', 'a b'],
    ['a&nbsp;&nbsp;b', 'a&nbsp; b'],
    ['a&nbsp;&nbsp;&nbsp;b', 'a &nbsp; b'],
    ['a&nbsp;b&nbsp;c', 'a b&nbsp;c'],
    ['<p>&nbsp;</p>', '<p>&nbsp;</p>'],
    ['a &nbsp;b', 'a &nbsp;b'],
    ['a&nbsp;', 'a&nbsp;'],
    ['a&nbsp;&nbsp;&nbsp;', 'a&nbsp; &nbsp;'],
  ])('%s becomes %s', (html, expected) => {
    expect(processHtmlNbsp(html)).toBe(expected);
  });
});

describe('a source set', () => {
  it('is read as a page reads it', () => {
    // A URL reaches to the next white space, which keeps the comma of the data URL. Commas at its
    // end close a candidate without descriptors, and a comma in parentheses separates nothing.
    const value = ' data:image/png;base64,AA 2x, /a,b.png,, cid:c calc(1, 2) x,d';
    expect(parseSourceSetCandidates(value).map(({ text }) => text)).toEqual([
      'data:image/png;base64,AA 2x',
      '/a,b.png',
      'cid:c calc(1, 2) x',
      'd',
    ]);
    expect(transformSourceSetUrls(value, (url) => (url === 'd' ? 'https://x/d' : url))).toBe(
      value.replace(/d$/, 'https://x/d'),
    );
  });

  // `undefined` means that no URL is left. A `ping` list is joined anew with single spaces only if
  // it loses an id; otherwise its spacing survives. `constructor` must not be found as an
  // inherited property of a lookup table.
  it.each([
    ['img', 'srcset', 'cid:a 1x, https://x/b 2x', ['cid:a'], 'https://x/b 2x'],
    ['img', 'srcset', 'cid:a, CID:b 2x', ['cid:a', 'CID:b'], undefined],
    ['a', 'ping', ' https://x/  cid:a https://y/', ['cid:a'], 'https://x/ https://y/'],
    ['a', 'ping', ' https://x/  https://y/', [], ' https://x/  https://y/'],
    ['img', 'src', ' cid:a\n', ['cid:a'], undefined],
    ['img', 'alt', 'cid:a', [], 'cid:a'],
    ['img', 'constructor', 'cid:a', [], 'cid:a'],
  ])('%s %s="%s" loses its content ids', (elementName, attributeName, decodedValue, urls, rest) => {
    const attribute = { elementName, attributeName, decodedValue };
    expect(cidUrlsFromHtmlAttribute(attribute)).toEqual(urls);
    expect(htmlAttributeValueWithoutCidUrls(attribute)).toBe(rest);
    expect(htmlAttributeValueWithoutCidUrls(attribute, () => false)).toBe(decodedValue);
  });
});

describe('a reply', () => {
  // A subject without a listed prefix comes back untrimmed, as `Re : Plan ` shows. The English
  // meeting prefixes are listed with the ASCII colon only.
  it.each([
    ['RE: Fwd: Plan', 'Fwd: Plan'],
    ['回复：计划', '计划'],
    ['Re:', ''],
    ['Re : Plan ', 'Re : Plan '],
    ['accepted：Plan', 'accepted：Plan'],
  ])('to "%s" has the subject "%s"', (subject, expected) => {
    expect(removeOneExistingPrefixFromSubject(subject)).toBe(expected);
  });

  // Only reply prefixes are stripped, so `Fwd:` ends the loop. A step that would leave nothing is
  // not taken, which is why `Re: Re:` keeps its last prefix.
  it.each([
    ['RE: re：Re: Plan', 'Plan'],
    ['Re: Fwd: Re: Plan', 'Fwd: Re: Plan'],
    ['Re: Re:', 'Re:'],
    ['Report', 'Report'],
  ])('"%s" belongs to the conversation "%s"', (subject, expected) => {
    expect(getConversationSubject(subject)).toBe(expected);
  });

  it('quotes a mail under its header, with every line of it escaped', () => {
    const text = {
      from: 'From: ',
      sendTime: 'Sent: ',
      to: 'To: ',
      cc: 'Copy: ',
      subject: 'Subject: ',
      noSubject: '(none)',
    };
    const ann = { name: 'Ann & Co.', email: 'ann@firma.example' };
    const bob = { name: '', email: 'bob@firma.example' };
    const cy = { name: 'Cy', email: '' };
    // The empty `cc` drops its whole line, while the empty subject keeps its line and shows
    // `noSubject`.
    const quote = getMailQuoteHtml({
      header: { from: ann, to: [ann, bob, cy], cc: [], sendTime: 'today', subject: '' },
      text,
      body: { type: 'text', content: 'a <b>\nc' },
    });
    const annShown = '&quot;Ann &amp; Co.&quot;&lt;ann@firma.example&gt;';
    const line = (content: string) => `<div style="clear: both">${content}</div>`;
    expect(quote).toBe(
      [
        line('-'.repeat(66)),
        line(`From: ${annShown}`),
        line('Sent: today'),
        line(`To: ${annShown}; bob@firma.example; Cy`),
        line('Subject: (none)'),
        line('<br/>'),
        'a &lt;b&gt;<br>c',
      ].join(''),
    );
    const html = { type: 'html', content: '<p>c</p>' };
    const header = { to: [], cc: [], sendTime: '' };
    expect(getMailQuoteHtml({ header, text, body: html })).toMatch(/<br\/><\/div><p>c<\/p>$/);
  });
});

describe('texts for a service that takes bounded requests', () => {
  // Limits of 100 are out of reach for these short texts, so only the item limit of 8 acts unless
  // a case lowers another.
  const limits = { chunkTotalTextSizeLimit: 100, itemTextSizeLimit: 8, chunkSizeLimit: 100 };
  const config = { ...limits, splitChar: ['.'] };

  // A whole character wins over the limit: with room for one unit, the emoji still goes out as
  // two, or the loop would never advance. A limit of 0 counts as 1. An empty text yields no item,
  // yet `recover` returns it in its place.
  it.each([
    ['two sentences', ['Hello.World!.'], config, [['Hello.', 'World!.']]],
    ['a long word', ['a'.repeat(20)], config, [['a'.repeat(8), 'a'.repeat(8), 'aaaa']]],
    ['emoji at the cut', ['1234567😀😀'], config, [['1234567', '😀😀']]],
    ['half an emoji', ['\ud83d'], config, [['\ud83d']]],
    ['no room for a whole character', ['😀a'], { ...config, itemTextSizeLimit: 1 }, [['😀', 'a']]],
    ['no limit worth the name', ['ab'], { ...config, itemTextSizeLimit: 0 }, [['a', 'b']]],
    ['few items', ['a', '', 'b', 'c'], { ...config, chunkSizeLimit: 2 }, [['a', 'b'], ['c']]],
    [
      'little text',
      ['sixsix', 'sixsix'],
      { ...config, chunkTotalTextSizeLimit: 10 },
      [['sixsix'], ['sixsix']],
    ],
  ])('%s', (_case, texts, limited, chunks) => {
    const result = splitTextChunk(texts, limited);
    expect(result.chunks).toEqual(chunks);
    expect(result.recover(result.chunks)).toEqual(texts);
  });

  it('come back empty where their chunk is missing', () => {
    const { chunks, recover } = splitTextChunk(['a', 'b'], { ...config, chunkSizeLimit: 1 });
    expect(recover(chunks.slice(0, 1))).toEqual(['a', '']);
  });
});

// Nothing is asserted: a helper whose work grows with the square of the input would run into the
// test runner's timeout.
it('takes megabytes without a blank in its stride', () => {
  const size = 2_000_000;
  const run = '&nbsp;'.repeat(size / 6);
  const commas = `x${','.repeat(size)}x`;
  processHtmlNbsp(`a${run}b`);
  processHtmlNbsp(run);
  convertPlainTextToHtml(' '.repeat(size));
  parseSourceSetCandidates(commas);
  plainTextLanguageSampler('1'.repeat(size));
  cidUrlsFromHtmlAttribute({
    elementName: 'img',
    attributeName: 'src',
    decodedValue: `x${' '.repeat(size)}x`,
  });
  removeOneExistingPrefixFromSubject('\ud83d'.repeat(size));
  // Each pass takes off one prefix, so this means about two million passes, and none may cost time
  // in proportion to the rest.
  getConversationSubject('re:'.repeat(size));
  mailTranslatePlainTextResolver('\n'.repeat(size));
  const config = { itemTextSizeLimit: 5000, chunkTotalTextSizeLimit: 50_000, chunkSizeLimit: 50 };
  // Each text gives 400 items of 5000 units, and the total limit closes a chunk after ten of them.
  splitTextChunk(['.'.repeat(size), 'a'.repeat(size)], { ...config, splitChar: ['.'] });
});
