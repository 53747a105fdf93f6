import { describe, expect, it } from 'vitest';
import { convertTextToSegments } from './index.ts';

const linksIn = (text: string) =>
  convertTextToSegments(text).flatMap((segment) => (segment.type === 'link' ? [segment.url] : []));

describe('links in a text', () => {
  it('stand between the stretches around them', () => {
    expect(convertTextToSegments('Write to ann@firma.cloud, please.')).toEqual([
      { type: 'text', content: 'Write to ' },
      { type: 'link', content: 'ann@firma.cloud', url: 'mailto:ann@firma.cloud' },
      { type: 'text', content: ', please.' },
    ]);
    expect(convertTextToSegments('')).toEqual([]);
    expect(convertTextToSegments('No link.')).toEqual([{ type: 'text', content: 'No link.' }]);
  });

  it.each([
    ['see https://x.example/a_(b)?c=d, or firma.team/x, www.stadt.berlin.', 3],
    ['<HTTPS://X.EXAMPLE/>', 1],
    ["Mail:ann@firma.de;bob@firma.de 'eve@firma.de'", 3],
    ["O'Brien@firma.de", 1],
    ['请看https://firma.de/x，或联系ann@firma.com谢谢', 2],
    ['the report.Today we', 0],
    ['müller@firma.de', 0],
    ['javascript:alert(1) file:///etc/passwd //x.example/a', 0],
    ['ftp://x.example/a', 0],
    ['http://app_01/ and https://my_files.x.example:8443/a, not https://x.example_', 2],
  ])('are found in "%s"', (text, count) => {
    expect(linksIn(text)).toHaveLength(count);
    const contents = convertTextToSegments(text).map(({ content }) => content);
    expect(contents.join('')).toBe(text);
  });

  it('hold neither the quote before them nor the words after them', () => {
    expect(linksIn("'eve@firma.de'")).toEqual(['mailto:eve@firma.de']);
    expect(linksIn('联系ann@firma.com谢谢')).toEqual(['mailto:ann@firma.com']);
    for (const url of ['http://www.grün.example/路径', 'http://x.example/a.café']) {
      expect(linksIn(url)).toEqual([url]);
    }
  });

  it.each([
    'a@',
    'a@b.',
    'http://',
    'x.com/(',
    '\ud83d',
    'http://a.b/"',
    'http://a_',
    '@a.b',
    'mailto:a@',
  ])('are looked for in a megabyte of "%s" without a hang', (piece) => {
    const text = piece.repeat(1_000_000 / piece.length);
    const length = convertTextToSegments(text).reduce(
      (sum, { content }) => sum + content.length,
      0,
    );
    expect(length).toBe(text.length);
  });
});
