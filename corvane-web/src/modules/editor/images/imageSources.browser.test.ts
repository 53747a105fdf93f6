/*
 * Checks the mapping of attachment URLs between stored and displayed form, the rewriting of image
 * sources in HTML strings, and the loading of pasted document images. The URL tests work as round
 * trips, so what is exported has to equal what was stored, character for character.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { replacePallDocImageSrcAfterPaste } from '#web/service/pallDocImages/index.ts';
import {
  createAccountImageSrcTransformer,
  createDesktopEditorImageTransformer,
  exportDisplayedImages,
  transformImageSrcInHtml,
} from './imageSources.ts';

const api = 'https://mail.example.test';
const stored = '/attachment/downloadex?e=a%40b#top';

afterEach(() => vi.restoreAllMocks());

it('writes stored URLs into what an element holds, without parsing it', () => {
  const { toDisplaySrc, toExportSrc } = createDesktopEditorImageTransformer(api, 'me');
  const image = new Image();
  image.src = '/attachment/downloadex?t=2&f=a%22b';
  // Serializing turns the ampersand into an entity, so the export has to decode and encode it
  // again. The second image has a similar path on a foreign origin and must come out unchanged.
  const html = `${image.outerHTML}<img src="https://a.test/attachment/download?b">`;
  image.src = toDisplaySrc('/attachment/downloadex?t=2&f=a%22b');
  expect(exportDisplayedImages(html.replace(/<img[^>]*>/, image.outerHTML), toExportSrc)).toBe(
    html,
  );
});

it('maps account attachments both ways and nothing else', () => {
  const web = createAccountImageSrcTransformer(api) ?? expect.unreachable();
  const desktop = createDesktopEditorImageTransformer(api, 'me');
  // A URL that already names another account must end up naming just the current one, with the
  // escaped query and the fragment intact.
  const ofOther = createDesktopEditorImageTransformer(api, 'other').toDisplaySrc(stored);
  expect(createAccountImageSrcTransformer(location.origin)).toBeUndefined();
  expect(web.toDisplaySrc(stored)).toBe(api + stored);
  expect(desktop.toDisplaySrc(ofOther)).toBe(
    `${api}/attachment/downloadex?__corvane_editor=v1.me&e=a%40b#top`,
  );

  for (const { toDisplaySrc, toExportSrc } of [web, desktop]) {
    for (const src of [stored, '/attachment/download'])
      expect(toExportSrc(toDisplaySrc(src))).toBe(src);
    // Near misses: a longer path, a protocol-relative URL and one with a user name all pass
    // through both directions untouched.
    for (const src of [
      '/attachment/downloads',
      '//mail.example.test/attachment/download',
      `https://u@mail.example.test${stored}`,
    ]) {
      expect([toDisplaySrc(src), toExportSrc(src)]).toEqual([src, src]);
    }
  }
});

// In turn: a lone table row survives, a full document keeps its body attributes, a commented-out
// html tag does not count as a document and a video source is left alone, and markup without a
// changed source keeps its original spelling.
it.each([
  [
    '<tr><td><img src="a" srcset="a 1x,  b 2x"></td></tr>',
    '<tr><td><img src="A" srcset="A 1x,  B 2x"></td></tr>',
  ],
  [
    '<!doctype html><body bgcolor="red"><img src="a">',
    '<!DOCTYPE html><html><head></head><body bgcolor="red"><img src="A"></body></html>',
  ],
  [
    '<!-- <html> --><img src=a><video><source srcset="a">',
    '<!-- <html> --><img src="A"><video><source srcset="a"></video>',
  ],
  ['<IMG SRC=A>', '<IMG SRC=A>'],
])('rewrites %s', (html, expected) => {
  expect(transformImageSrcInHtml(html, (src) => src.toUpperCase())).toBe(expected);
});

it('fetches only document images, without credentials', async () => {
  const path = '/core/api/resources/img/1';
  const claims = (origin: string) => Boolean(replacePallDocImageSrcAfterPaste(origin + path));
  // An extra subdomain level, plain http and an explicit port each disqualify the origin.
  expect(
    [
      'https://a.b-docs.pallwick.example',
      'http://docs.pallwick.example',
      'https://docs.pallwick.example:8443',
    ].some(claims),
  ).toBe(false);

  const request = vi
    .spyOn(window, 'fetch')
    .mockResolvedValue(new Response(new Blob(['x'], { type: 'image/png' })));
  const load = replacePallDocImageSrcAfterPaste(`https://acme-docs.pallwick.example${path}`);
  expect(load && (await load()).value).toBe('data:image/png;base64,eA==');
  expect(String(request.mock.calls[0]?.[0])).toContain('?_corvane_v_=');
  expect(request.mock.calls[0]?.[1]?.credentials).toBe('omit');
});
