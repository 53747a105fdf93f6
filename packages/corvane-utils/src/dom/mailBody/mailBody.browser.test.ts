/*
 * Checks the steps that take a mail's HTML as a string and mostly give one back: resolving and
 * replacing image URLs, removing styles, taking texts out and putting them back, and hiding blocks
 * of big attachments. Many cases compare the whole string, so they also settle when a mail comes
 * back untouched and how it is written after parsing. The last two tests feed in very large or
 * deeply nested markup and fields whose names would hide properties of a document or form.
 */
import { describe, expect, it, vi } from 'vitest';
import {
  hideBigAttachmentBlocksForDisplay,
  htmlLanguageSampler,
  htmlMailContentPurgeStyle,
  htmlTextResolver,
  parseInertHtml,
  preProcessMailBodyHtml,
  preProcessMailRelativeImage,
  removeExternalResources,
  removeWordSectionStyle,
  replaceCidWithUrlInHtml,
} from './index.ts';

describe('the images of a mail', () => {
  const absoluteUrlPrefix = 'https://service.example/api/';

  // A path from the root is resolved against the origin, so `/api/` of the prefix doesn't show up
  // in the result. A second slash means another host, and browsers read a backslash there as a
  // slash, so both forms stay as they are.
  it.each([
    ['/a.png', 'https://service.example/a.png'],
    ['//cdn.example/a.png', '//cdn.example/a.png'],
    ['https://cdn.example/a.png', 'https://cdn.example/a.png'],
    ['cid:a', 'cid:a'],
    ['/\\', '/\\'],
  ])('at %s get the URL %s', (src, expected) => {
    const html = preProcessMailRelativeImage({
      mailBody: `<html><body class="x"><img src="${src}"></body></html>`,
      absoluteUrlPrefix,
    });
    // The attribute on `body` makes the result a whole document, including the `head` that the
    // parser adds.
    expect(html).toBe(`<html><head></head><body class="x"><img src="${expected}"></body></html>`);
  });

  it('behind marked elements get their full URL, others keep theirs', () => {
    const element = (marker: string, url: string) =>
      `<p class="${marker}" style="background-image: url(&quot;${url}&quot;);">a</p>`;
    const marked = '__tervix_node_has_bgimage';
    // The parentheses in the file name check that the URL ends at its quote and not at the first
    // closing parenthesis.
    const mailBody = element(marked, '/a(1).png') + element('', '/b.png');
    expect(preProcessMailRelativeImage({ mailBody, absoluteUrlPrefix })).toBe(
      element(marked, 'https://service.example/a(1).png') + element('', '/b.png'),
    );
  });

  // A prefix without an origin can't serve as a base, which only matters once there is a path to
  // resolve: `a.png` has no leading slash and passes through.
  it('need a full URL to be resolved against', () => {
    const resolve = (mailBody: string) =>
      preProcessMailRelativeImage({ mailBody, absoluteUrlPrefix: '/api' });
    expect(() => resolve('<img src="/a.png">')).toThrow();
    expect(resolve('<img src="a.png">')).toBe('<img src="a.png">');
  });

  it('that the mail brings along show what their id maps to', () => {
    // An id that maps to an empty string counts as not mapped, so `cid:b` stays in the mail.
    const cidToUrlMap = new Map([
      ['a@mail', 'blob:1'],
      ['b', ''],
    ]);
    const html = '<img src="cid:a@mail"><img src="CID:a@mail"><img src="cid:b"><img src="">';
    // `replace` with a string changes the first exact match only, so the expected HTML keeps the
    // image with `CID:` in capitals.
    expect(replaceCidWithUrlInHtml({ html, cidToUrlMap })).toBe(
      html.replace('cid:a@mail', 'blob:1'),
    );
    // The `background` attribute turns into a `background-image` declaration. The unknown `cid:c`
    // keeps its URL, though its declaration is written anew by the engine.
    const backgrounds =
      '<style>p{background:url(cid:a@mail)}</style><p background="cid:a@mail" style="mask:url(\'cid:c\')">';
    expect(replaceCidWithUrlInHtml({ html: backgrounds, cidToUrlMap })).toBe(
      '<style>p{background:url(blob:1)}</style><p style="mask: url(&quot;cid:c&quot;); background-image: url(&quot;blob:1&quot;);"></p>',
    );
  });
});

describe('the styles of a mail', () => {
  it('lose the sections of a word processor', () => {
    const html =
      '<div class="WordSection1 note" style="page: WordSection1; color: red;">a</div>' +
      '<div class="xwordsection2" style="page: x;">b</div>';
    // The second class merely contains the name of a section and stays, but the `page` declaration
    // goes there too and leaves an empty `style`.
    expect(removeWordSectionStyle(html)).toBe(
      '<div class="note" style="color: red;">a</div><div class="xwordsection2" style="">b</div>',
    );
  });

  it('lose the declarations to be purged, in elements and in style sheets', () => {
    const html =
      '<style>p{position:fixed;color:red}@media print{p{position:fixed}}</style>' +
      '<p style="position:fixed;color:red">a</p><p style="position:sticky">b</p>';
    const purged = htmlMailContentPurgeStyle(html, [{ property: 'position', value: 'fixed' }]);
    expect(purged.replace(/\s+/g, ' ')).toBe(
      '<style>p { color: red; } @media print { p { position: fixed; } }</style>' +
        '<p style="color: red;">a</p><p style="position:sticky">b</p>',
    );
  });

  it('can not turn into markup when their sheet is written again', () => {
    // Even an empty purge list has the sheet written again from its parsed rules, which turns the
    // escape `\3c` into a plain `<`.
    const html = '<style>p::after { content: "\\3c/style>\\3cimg src=x:>" }</style>';
    // The content of a template loads nothing, so an image that did become markup would be found
    // here without being requested.
    const template = document.createElement('template');
    template.innerHTML = htmlMailContentPurgeStyle(html, []);
    expect(template.content.querySelector('img')).toBeNull();
    expect(template.content.querySelector('style')?.textContent).toContain('<img src=x:>');
  });
});

describe('the text of a mail', () => {
  it('can be taken out, changed and put back', () => {
    const html =
      '<body bgcolor="black"><style>p{}</style><p>One <b>two</b> </p><script>3</script></body>';
    const { resolvedTexts, applyTexts } = htmlTextResolver(html);
    expect(resolvedTexts).toEqual(['One ', 'two', ' ']);
    // One text for three nodes doesn't fit, so the source string itself comes back, without the
    // `html` and `head` that serializing adds.
    expect(applyTexts(['a'])).toBe(html);
    // A new text is set as the data of its node, so `<i>` comes out escaped and not as an element.
    expect(applyTexts(['a', '<i>', 'c'])).toBe(
      '<html><head></head><body bgcolor="black"><style>p{}</style><p>a<b>&lt;i&gt;</b>c</p>' +
        '<script>3</script></body></html>',
    );
  });

  it('returns a language sample without its quotes and code', () => {
    const html =
      '<style>p{}</style><p>Order 12345</p><p>of 2024</p><blockquote><p>no</p></blockquote>';
    // Each of the two numbers shrinks to `1`, and the space between the paragraphs comes from the
    // second `p` tag.
    expect(htmlLanguageSampler(html)).toBe('Order 1 of 1');
    // The paragraph holds 3,000 characters, of which the sample keeps the first 1,000 at most.
    expect(htmlLanguageSampler(`<p>${'ab '.repeat(1000)}</p>`)).toHaveLength(1000);
  });
});

describe('the links to big attachments', () => {
  const url = 'https://service.example/big/1';
  const block = (...urls: string[]) =>
    `<div class="__tervix__bigattach">${urls.map((href) => `<a href="${href}">f</a>`).join('')}</div>`;
  const wrapped = (html: string) => `<div class="__tervix_email_body_block">${html}</div>`;

  // A block is hidden only if it has links and all of them are known attachments. One wrapper
  // around the mail is allowed, with white space and comments beside it; a second wrapper, or text
  // next to the first, makes its content a quoted body.
  it.each([
    ['in the mail', `<p>a</p>${block(url)}`, true],
    ["in the mail's one wrapper", ` <!-- a -->${wrapped(`a${block(url)}`)}`, true],
    ['in a quoted body', wrapped(wrapped(block(url))), false],
    ['beside a quoted body', `a${wrapped(block(url))}`, false],
    ['in a quote', `<blockquote>${block(url)}</blockquote>`, false],
    ['with another link', block(url, 'https://x.example/'), false],
    ['without a link', block(), false],
  ])('%s', (_place, body, isHidden) => {
    const shown = hideBigAttachmentBlocksForDisplay({ body, attachmentUrls: [url] });
    // The `s` flag lets the dot cross line breaks, so the class is ruled out in the whole result.
    // A mail with nothing to hide must come back as the same string.
    if (isHidden) expect(shown).toMatch(/^<html>(?!.*__tervix__bigattach)/s);
    else expect(shown).toBe(body);
  });
});

it('gets through hostile mails in time', () => {
  const size = 1_000_000;
  const urls = 'url('.repeat(size / 4);
  // Together these cover a value full of unclosed `url(`, a class list of some 77,000 names, deep
  // nesting, many small elements, lone surrogates, and form fields named like node properties. No
  // duration is asserted; only the runner's time limit ends a step that takes too long.
  const mails = [
    `<p class="__tervix_node_has_bgimage" style="background-image: var(--a, '${urls}' )">`,
    `<div class="${'wordsection1 '.repeat(size / 13)}">`,
    '<div>'.repeat(2000),
    '<x-a>'.repeat(100) + '<b>a</b>'.repeat(size / 8),
    '\ud83d'.repeat(size),
    '<form><input name="childNodes"><input name="localName">text</form>',
  ];
  // The style purge catches its errors and returns the mail unchanged, so a failure would show
  // only in the console.
  const error = vi.spyOn(console, 'error');
  for (const mail of mails) {
    preProcessMailBodyHtml({ html: mail, processBackgroundImage: () => undefined });
    removeWordSectionStyle(mail);
    htmlMailContentPurgeStyle(mail, [{ property: 'position', value: 'fixed' }]);
    htmlLanguageSampler(mail);
  }
  expect(error).not.toHaveBeenCalled();
});

it('parses a mail with elements that are named like properties of its document', () => {
  const names = ['getAttribute', 'removeAttribute', 'attributes'];
  const inputs = names.map((name) => `<input name="${name}">`).join('');
  const form = `<form name="head" title="a">${inputs}</form><input form="f" id="attributes">`;
  const mail = parseInertHtml(`<img name="body"><img name="a" id="querySelector">${form}one`);
  expect(mail.body.textContent).toBe('one');
  expect(mail.head.tagName).toBe('HEAD');
  // The image loses its `id`, which would hide `querySelector` of the document, but keeps the
  // harmless name `a`.
  expect(mail.querySelector('[name=a]')?.tagName).toBe('IMG');
  // The form's own name `head` is gone as well, which leaves `title` as its only attribute.
  expect([...(mail.querySelector('form')?.attributes ?? [])].map(({ name }) => name)).toEqual([
    'title',
  ]);
  const fields = '<input name="getAttributeNames"><input name="a">';
  expect(removeExternalResources(`<form action="https://a.example">${fields}</form>`)).toBe(
    '<form><input><input name="a"></form>',
  );
});
