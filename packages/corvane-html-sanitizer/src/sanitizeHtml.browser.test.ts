import { expect, it } from 'vitest';
import {
  answerProfile,
  editorProfile,
  fragmentProfile,
  mailDocumentProfile,
  printProfile,
} from './profiles.ts';
import { sanitizeHtml, sanitizeHtmlToDocument, sanitizeHtmlToFragment } from './sanitizeHtml.ts';
import { sanitizeHtmlInSteps } from './sanitizeHtmlInSteps.ts';

const attacks = [
  '<script>attack()</script>',
  '<img src="x" onerror="attack()">',
  '<a href=" jAva\tscript:attack()">link</a>',
  '<iframe src="javascript:attack()" srcdoc="<script>attack()</script>"></iframe>',
  '<form action="https://attack.test"><button formaction="javascript:attack()">go</button></form>',
  '<svg><a><set attributeName="href" to="javascript:attack()"/><text>go</text></a></svg>',
  '<object data="attack.swf"></object><embed src="attack.swf">',
  '<base href="https://attack.test"><meta http-equiv="refresh" content="0;url=//attack.test">',
  '<link rel="stylesheet" href="https://attack.test/a.css">',
];

const profiles = {
  mailDocumentProfile,
  printProfile,
  fragmentProfile,
  answerProfile,
  editorProfile,
};

it.each(Object.entries(profiles))('%s removes active content', (_name, profile) => {
  for (const attack of attacks) {
    const clean = sanitizeHtml(`<p>kept</p>${attack}`, profile);
    expect(clean).toContain('<p>kept</p>');
    expect(clean).not.toContain('attack');
  }
});

it('keeps head styles and body attributes only for a document of its own', () => {
  const html = '<head><style>p{color:red}</style></head><body bgcolor="#eee"><p>Hi</p></body>';
  const { head, body } = sanitizeHtmlToDocument(html, mailDocumentProfile);
  expect(head.innerHTML).toBe('<style>p{color:red}</style>');
  expect(body.outerHTML).toBe('<body bgcolor="#eee"><p>Hi</p></body>');
  expect(sanitizeHtml(`${html}<style>b{}</style>`, fragmentProfile)).toBe('<p>Hi</p>');
});

it.each([
  `<style>${'a{'.repeat(30_000)}</style>`,
  `<p title="<" style="color:${'color-mix(in srgb,red,'.repeat(40)}">`,
])('keeps the text of HTML whose styles would crash or freeze the page, case %#', (start) => {
  const html = `${start}<b>One &lt;i&gt;</b><<b>img src="x">`;
  const text = sanitizeHtml(html, fragmentProfile).trim();
  expect(text).toBe('One &lt;i&gt; &lt; img src="x">');
  expect(sanitizeHtmlToDocument(html, mailDocumentProfile).body.children).toHaveLength(0);
});

it.each(['', 'plain', '<frameset><frame src="a"></frameset>'])('returns a body for %j', (html) => {
  expect(sanitizeHtmlToDocument(html, mailDocumentProfile).body.tagName).toBe('BODY');
});

it('allows a custom scheme for images and backgrounds only, and only for that call', () => {
  const html = '<img src="own://a"><p background="own://a"></p><a href="own://a">a</a>';
  const isAllowedImageSrc = (src: string) => src.startsWith('own:');
  expect(sanitizeHtml(html, { isAllowedImageSrc })).toBe(
    '<img src="own://a"><p background="own://a"></p><a>a</a>',
  );
  expect(sanitizeHtml(html, fragmentProfile)).toBe('<img><p></p><a>a</a>');
});

it('keeps the text of a form whose fields are named like its properties', () => {
  const names = ['attributes', 'nodeName', 'textContent', 'querySelectorAll', 'a'];
  const html = `<form>${names.map((name) => `<input name="${name}">`).join('')}<p>One</p></form>`;
  const { body } = sanitizeHtmlToDocument(html, mailDocumentProfile);
  expect(body.textContent).toBe('One');
  expect(sanitizeHtml(html, fragmentProfile)).toContain('<input name="a"><p>One</p>');
});

it('keeps a style sheet that is wrapped in comment marks', () => {
  const html = '<style><!-- p.MsoNormal{margin:0} --></style><p class="MsoNormal">Hi</p>';
  expect(sanitizeHtml(html, mailDocumentProfile)).toContain('p.MsoNormal{margin:0}');
});

it('drops what can make an inline SVG take minutes to paint', () => {
  const costly = ['pattern', 'mask', 'clipPath', 'filter', 'marker'];
  const content = '<g id="costly"><rect fill="url(#b)"></rect></g>';
  const html = `<svg>${costly.map((name) => `<${name} id="a">${content}</${name}>`).join('')}<rect width="9"></rect></svg>`;
  expect(sanitizeHtml(html, mailDocumentProfile)).toContain('<svg><rect width="9"></rect></svg>');
});

const plainContent = [
  ' \n text <!-- note --><!--[if mso]><b>one</b><![endif]--><b>two</b><br>',
  '<p class=MsoNormal style=" margin:0 " lang=DE onclick="attack()">one<o:p>&nbsp;</o:p></p>',
  '<a href=" jAva\tscript:attack()" id=cookie name=forms target=_blank>link</a>',
  '<a href=" https://a.test " rel=x ping="https://attack.test" data-a="1" aria-label="a">link</a>',
  '<a href="data:text/html,a">link</a><a href="own:a">link</a><a href="blob:a">link</a>',
  '<img src="blob:a" alt="</style>"><img src="blob:</style>"><img src="data:image/png;base64,AA">',
  '<img src=x onerror="attack()"><td background="blob:a" title="-->">',
  `<table width=9 border=0 background="blob:a"><tr><td ${'x=y '.repeat(99)}height="20">1</table>`,
  '<img name="body"><img name="createRange"><img name="createNodeIterator"><b>one</b>',
  '<font color="red" face="a:b"><u>one</u></font><p is="x-a" contenteditable="false" _quote="1">',
  '',
];

it.each(plainContent)('gives plain content the result of the full sanitiser: %j', (html) => {
  const toHtml = (fragment: DocumentFragment) => {
    const holder = document.createElement('div');
    holder.append(fragment);
    return holder.innerHTML;
  };
  for (const profile of [editorProfile, fragmentProfile, answerProfile]) {
    // This element is not plain.
    const full = toHtml(sanitizeHtmlToFragment(`${html}<label></label>`, profile));
    const result = toHtml(sanitizeHtmlToFragment(html, profile));
    expect(result).toBe(full.replace('<label></label>', ''));
  }
});

it('sanitises a large body in steps to the same result', () => {
  const row = `<tr><td onclick="attack()">a<td><a href="javascript:attack()">b</a>${attacks.join('')}`;
  const names = ['body', 'documentElement', 'createElement'].map((name) => `<img name="${name}">`);
  const html = `<style>p{}</style><body bgcolor="#eee">start${names.join('')}<form><div class="wide" onclick="attack()">
    <table>${row.repeat(300)}</table><svg>${'<g onload="attack()"></g>'.repeat(600)}</svg>
    <wbr data-sanitizer-step="1">${'<p>text</p><!-- note -->'.repeat(900)}</div></form>end`;
  const steps = sanitizeHtmlInSteps(html, mailDocumentProfile);
  let count = 0;
  let step = steps.next();
  for (; !step.done; step = steps.next()) count++;
  expect(count).toBeGreaterThan(5);
  const expected = sanitizeHtmlToDocument(html, mailDocumentProfile);
  expect(step.value.documentElement.outerHTML).toBe(expected.documentElement.outerHTML);
});
