import { describe, expect, it } from 'vitest';
import { createMailParser } from '../../../dom/htmlParser.ts';
import { removeBigAttachmentLinks } from './bigAttachmentLinks.ts';
import { getMailBodyWithQuotes, getQuotedEventMailData } from './defaultBody.ts';
import { resolveMailBodyMentionedEmails } from './mentions.ts';
import { htmlToPlain, plainToHtml } from './plainText.ts';
import { toEditableHtml, transformQuotedHtml } from './transformQuotedHtml.ts';

const htmlParser = createMailParser('https://mail.example/api');
const parse = (html: string) => new DOMParser().parseFromString(html, 'text/html');
const mention = (email: string) => `<a class="__tervix_at_block_" title=" ${email} ">@</a>`;

describe('plain text', () => {
  it.each([
    ['<p>see the\n   report</p>\n<p>\n  next</p>', 'see the report\nnext\n'],
    ['a<br />b<BR clear="all">c<br/>d', 'a\nb\nc\nd'],
    ['<title>T</title><style>p>a{color:red}</style><!-- a > b --><script>x<1</script>ok', 'ok'],
    ['<b>one</b>\n<i>two</i>', 'one two'],
    ['&lt;b&gt; &amp;amp; &eacute;&#x4e2d; 1 < 2', '<b> &amp; é中 1 < 2'],
    ['<div><br></div><div>x</div>', '\n\nx\n'],
    [
      '<pre class="log">\nif x:\n  <b style="color: red;\n  margin: 0">run</b>\n\nend</pre><p>then\nfor</p>',
      'if x:\n  run\n\nend\nthen for\n',
    ],
    [
      '<ul>\n<li>one<ul><li>sub</li></ul></li></ul>then<h2>Sums</h2>for',
      '- one\n   - sub\n\nthen\nSums\nfor',
    ],
    [
      `<ol start="3"><li><div>x</div></li><ol style="list-style-type: lower-alpha"><li>\n <p>y</p><p>z</p></li></ol>
        <li style="list-style-type:none">w</li><li>v</li></ol><ol type="I"><li value="9">u</ol>`,
      '3. x\n   a. y\nz\nw\n4. v\nIX. u',
    ],
    [
      '<div>Ask <input type="button" value="@Ann &lt;b&gt; &amp; Co" title="a@a.example">&nbsp;today</div>',
      'Ask @Ann <b> & Co\u00a0today\n',
    ],
    [
      '<table><tr>\n<td>1</td>\n<td></td><td>2</td></tr><tr><td><p>3</p></td><td>4</td></tr></table>',
      '1\t\t2\n3\t4',
    ],
  ])('converts %j', (html, text) => {
    expect(htmlToPlain(html, htmlParser)).toBe(text);
  });

  it('keeps lines and runs of spaces in HTML', () => {
    expect(plainToHtml("<a>    'b'\r\nc")).toBe('&lt;a&gt;&nbsp; &nbsp; &apos;b&apos;<br>c');
  });
});

const link = (name: string) => `<a href="/?a&amp;${name}">${name}</a>`;

it.each([
  [`<i>Files</i><p>${link('1')} (5 MB)</p>${link('2')}`, `<i>Files</i>${link('2')}`],
  [link('1') + link('2'), link('2')],
  [`<p>${link('1')} (5 MB)</p>`, undefined],
  [`<p>${link('1')} (5 MB)Typed</p>`, '<p> (5 MB)Typed</p>'],
  ['<p>No link</p>', '<p>No link</p>'],
])('removes a link only from the blocks of big attachments, here %s', (rows, left) => {
  const toBody = (content?: string) => {
    const block = content && `<div class="x __tervix__bigattach">${content}</div>`;
    return `<style>b{}</style>Mine: ${link('1')}${block ?? ''}`;
  };
  const removed = { urls: ['/?a&1'], initialHtml: toBody(rows.replace('Typed', '')) };
  expect(removeBigAttachmentLinks(toBody(rows), removed, htmlParser)).toBe(toBody(left));
});

describe('quoting', () => {
  it('keeps quoted content from floating, and its styles from other text', () => {
    const quoted = transformQuotedHtml(
      `<style>@media screen{.a{position:fixed;color:red}} b{color:green}</style>
      <b class="a">a</b><p style="position:absolute;color:blue">b</p><i style="position:relative">c</i>`,
      htmlParser,
    );
    expect(quoted).not.toMatch(/fixed|absolute|<style/);
    expect(quoted).toMatch(/color: red.*color: blue.*position:relative/s);
  });

  it('keeps the look of the body element, without its scripts', () => {
    const quoted = transformQuotedHtml(
      `<html><head><style>body{font-family:Georgia;height:100%} body>p{margin:3px}</style></head>
      <body bgcolor="#101820" text="#f5f5f5" link="#77ffdd" onload="run()">
      <p>Night</p><a href="https://a.example/" onclick="run()">Day</a><script>run()</script>
      <!--[if mso]><table><tr><td><![endif]--><!--[if mso]><p>Only in Outlook</p><![endif]-->`,
      htmlParser,
    );
    const { firstElementChild: page, textContent } = parse(quoted).body;
    expect((page as HTMLElement).style.cssText).toBe(
      'font-family: Georgia; background-color: rgb(16, 24, 32); color: rgb(245, 245, 245);',
    );
    expect(page?.querySelector('p')?.style.margin).toBe('3px');
    expect(page?.querySelector('a')?.style.color).toBe('rgb(119, 255, 221)');
    expect(quoted).not.toMatch(/run|Only in/);
    expect(quoted).toContain('<!--[if mso]><table><tr><td><![endif]-->');
    expect(textContent.trim()).toMatch(/^Night\s*Day$/);
  });

  it('keeps pictures beside a hidden line, and text that appears or lies on a picture', () => {
    const quoted = transformQuotedHtml(
      `<style>@keyframes in{to{opacity:1}} .in{opacity:0;animation:in 1s forwards}
        @media screen{@supports(color:red){.w{color:#fff}}}</style>
      <table><tr><td><div style="display:none">secret 1</div><img src="https://a.example/b.png"></td></tr></table>
      <p class="in">faded in</p><p class="w">secret 2</p>
      <div style="background:url(https://a.example/c.png)"><p class="w">on a picture</p></div>
      <div style="background:#333"><p class="w">on a dark box</p></div>
      <div style="position:relative">secret 3<b style="position:absolute;inset:0;background:#fff"></b></div>
      <div style="position:relative;background:#333;height:50px"></div>
      <p class="w" style="position:relative;margin-top:-40px">over a dark box</p>
      <p style="background:linear-gradient(red,blue) text;color:transparent">in colours</p>`,
      htmlParser,
    );
    expect(quoted.match(/secret \d/g)).toBeNull();
    expect(parse(quoted).querySelector('td > img')).not.toBeNull();
    for (const text of [
      'faded in',
      'on a picture',
      'on a dark box',
      'over a dark box',
      'in colours',
    ]) {
      expect(quoted).toContain(text);
    }
    expect(quoted).toMatch(/opacity: 1[^<]*>faded in/);
  });

  it.each([
    { name: 'a mail from a phone with a dark theme', mail: '<div class="w">Yes, on Monday</div>' },
    {
      name: 'a line above an earlier mail',
      mail: `<div class="w">Yes</div><div id="divRplyFwdMsg">From: Ida</div><div>Can you come on Monday?</div>`,
      isHidden: true,
    },
    {
      name: 'a preview line of a newsletter',
      mail: `<div class="w">Our offers</div><p>Twenty new cranes for your berth</p>`,
      isHidden: true,
    },
    {
      name: 'a preview line above a picture',
      mail: '<div class="w">Our offers</div><img src="a.png" width="600" height="400">',
      isHidden: true,
    },
    {
      name: 'a preview line above a picture without a height',
      mail: '<div class="w">Our offers</div><img src="a.png" width="600" style="height: auto">',
      isHidden: true,
    },
    {
      name: 'white text in a white box',
      mail: '<div style="background:#fff"><div class="w">Our offers</div></div>',
      isHidden: true,
    },
  ])('tells white text that is meant to be read from hidden text: $name', ({ mail, isHidden }) => {
    const quoted = transformQuotedHtml(`<style>.w{color:#fff}</style>${mail}`, htmlParser);
    const text = parse(quoted).querySelector<HTMLElement>('.w');
    expect(text?.textContent.trim() === '').toBe(isHidden ?? false);
    if (!isHidden) expect(text?.style.color).toBe('rgb(0, 0, 0)');
  });

  it.each([
    ['quoted', transformQuotedHtml],
    ['opened', toEditableHtml],
  ])('names the host of pictures that only the service has in a mail that is %s', (_, prepare) => {
    const others = [
      '<img src="/attachment/downloadex?m=1&amp;f=2">',
      '<img src="//a.example/b.png"><img src="cid:c">',
    ].join('');
    expect(prepare(`<img src="/a.png">${others}`, htmlParser)).toBe(
      `<img src="https://mail.example/a.png">${others}`,
    );
  });

  it('keeps colours that are set by CSS variables', () => {
    const quoted = transformQuotedHtml(
      `<style>:root{--ink:#102030;--box:#ddeeff} .a{color:var(--ink);background:var(--box)}</style>
      <p class="a">a</p><p style="background:var(--box);color:var(--none, #102030)">b</p>`,
      htmlParser,
    );
    for (const { style } of parse(quoted).querySelectorAll('p')) {
      expect(style.color).toBe('rgb(16, 32, 48)');
      expect(style.backgroundColor).toBe('rgb(221, 238, 255)');
    }
  });

  it('keeps wide text that is read from the right', () => {
    const cells = '<td>one</td><td>two</td><td>three</td>';
    const html = `<div dir="rtl"><table width="1200"><tr>${cells}</tr></table></div>`;
    expect(parse(transformQuotedHtml(html, htmlParser)).body.textContent).toBe('onetwothree');
    const hidden = '<p dir="rtl" style="text-indent:9999px;white-space:nowrap">secret</p>';
    expect(transformQuotedHtml(`${hidden}<p>Hi</p>`, htmlParser)).not.toContain('secret');
  });

  it("passes on no links that start programs, but opens the user's own", () => {
    const links = ['ms-msdt:/id', 'search-ms:a', 'file:///a', 'https://a.example/', 'mailto:a@b.c'];
    const html = links.map((url) => `<a href="${url}">a</a>`).join('');
    const getLinks = (prepared: string) =>
      [...parse(prepared).querySelectorAll('a[href]')].map((link) => link.getAttribute('href'));
    expect(getLinks(transformQuotedHtml(html, htmlParser))).toEqual(links.slice(3));
    expect(getLinks(toEditableHtml(html, htmlParser))).toEqual(links);
    const received = toEditableHtml(html, htmlParser, { isReceived: true });
    expect(getLinks(received)).toEqual(links.slice(3));
  });

  it('opens a stored mail with all that its author wrote', () => {
    const own = '<p style="color:#fff">Written in the dark</p>';
    expect(toEditableHtml(`<html><body>${own}</body></html>`, htmlParser)).toContain('dark');
    const reply = `${own}<blockquote class="corvane-quote"><style>p{display:none}</style></blockquote>`;
    expect(toEditableHtml(reply, htmlParser)).toBe(reply);
  });

  it.each(['corvane-quote', 'corvane-edited-copy'])(
    'opens a stored mail without code, though the editor sends its %s as it is',
    (name) => {
      const html = `<div class="${name}"><!--[if mso]><td><![endif]--><p style="zoom:1">Hi</p>`;
      const attack = '<img onerror="attack()"><script>attack()</script>';
      const opened = toEditableHtml(`${html}${attack}</div>`, htmlParser);
      expect(opened).toBe(`${html}<img></div>`);
    },
  );

  it('opens a stored mail that would freeze the page as its text', () => {
    const attack = '<script>attack()</script><form><img onerror="attack()">';
    const cells = '<tr><td>Berth</td><td>12</td></tr>';
    const html = `<blockquote class="corvane-quote">${attack}${cells}${'<div>'.repeat(4000)}&lt;b&gt;`;
    expect(toEditableHtml(html, htmlParser)).toBe('Berth 12<br>&lt;b&gt;');
  });

  it('leaves out what the reading pane does not show', () => {
    const shown = [
      'plain',
      'screen only',
      'inside hidden',
      'clipped frame',
      'unfolded',
      'in a form',
    ];
    const quoted = transformQuotedHtml(
      `<style>@media screen { .a { display: none } .b { display: block !important } }
        @media print { .c { display: none } } .d { position: absolute; left: -5000px }</style>
      <p class="a">secret 1</p><p class="b" style="display: none">${shown[1]}</p><p class="c">${shown[0]}</p>
      <p class="d">secret 2</p><p style="font-size: 0">secret 3</p><p style="opacity: 0">secret 4</p>
      <div style="height: 0; overflow: hidden"><p>secret 5</p></div>
      <div style="visibility: hidden">secret 6<b style="visibility: visible">${shown[2]}</b></div>
      <div style="height: 20px; overflow: hidden"><span style="overflow: hidden">${shown[3]}</span></div>
      <form><input name="parentElement"><input name="childNodes">in a form</form>
      <details><summary>More</summary>${shown[4]}</details>`,
      htmlParser,
    );
    for (const text of shown) expect(quoted).toContain(text);
    expect(quoted.match(/secret \d/g)).toBeNull();
  });

  it('leaves out what an effect hides, and keeps what it only shapes', () => {
    const hidingStyles = [
      ...[
        'clip-path: inset(100%)',
        'transform: scale(0)',
        'filter: opacity(0)',
        'color: transparent',
      ],
      ...['mask: linear-gradient(#0000, #0000)', 'content-visibility: hidden'],
      '-webkit-text-fill-color: #fff',
    ];
    const shapingStyles = [
      'clip-path: inset(0 round 4px)',
      'filter: sepia(1)',
      'transform: scale(.9)',
    ];
    const quoted = transformQuotedHtml(
      [
        ...hidingStyles.map((style) => `<div style="${style}"><p>secret ${style}</p></div>`),
        ...shapingStyles.map((style) => `<div style="${style}"><p>shown</p></div>`),
      ].join(''),
      htmlParser,
    );
    expect(quoted.match(/secret [^<]*|shown/g)).toEqual(shapingStyles.map(() => 'shown'));
  });

  it('quotes the text of a mail whose styles would crash the page', () => {
    const html = `<style>${'a{'.repeat(30_000)}</style><p>One</p>Two &lt;b&gt;`;
    expect(transformQuotedHtml(html, htmlParser)).toBe('One<br>Two &lt;b&gt;');
  });

  it.each([
    ['<blockquote>a</blockquote>', '0px'],
    ['<blockquote style="margin-left:8px">a</blockquote>', '8px'],
    ['<div style="margin:14px 40px"><div class="">a</div></div>', '0px'],
    ['<div style="margin:14px 40px"><div>a</div></div>', '40px'],
  ])('normalises the margin of %s', (html, margin) => {
    const element = parse(transformQuotedHtml(html, htmlParser)).body.firstElementChild;
    expect(element instanceof HTMLElement && element.style.marginLeft).toBe(margin);
  });

  it('marks only the new signature, quote and mentions as current', () => {
    const body = getMailBodyWithQuotes(
      {
        initialBody: { html: true, content: `<table><tr><td>${mention('new@a.example')}` },
        signature: { html: false, content: 'Best,\nClara' },
        quotedMailBody: {
          html: true,
          content: `</blockquote>${mention('old@a.example')}<div class="corvane-signature corvane-quote">old</div>`,
        },
        quotedHeaderInfo: {
          from: { name: 'A<b>', email: 'a@a.example' },
          to: [],
          cc: [],
          sendTime: 'noon',
        },
      },
      {
        from: 'From: ',
        sendTime: 'Sent: ',
        to: 'To: ',
        cc: 'Cc: ',
        subject: 'Subject: ',
        noSubject: '(none)',
      },
      { family: '"Open Sans"' },
      htmlParser,
    );
    const mail = parse(body);
    const signatures = [...mail.querySelectorAll<HTMLElement>('body > .corvane-signature')];
    expect(signatures.map(({ innerHTML, style }) => [innerHTML, style.fontFamily])).toEqual([
      ['Best,<br>Clara', '"Open Sans"'],
    ]);
    expect(mail.querySelectorAll('.corvane-signature, .corvane-quote')).toHaveLength(2);
    expect(mail.querySelector('body > .corvane-quote')?.textContent).toBe(
      `${'-'.repeat(66)}From: "A<b>"<a@a.example>Sent: noonSubject: (none)@old`,
    );
    expect(resolveMailBodyMentionedEmails(htmlParser, body)).toEqual(['new@a.example']);
  });

  it('leaves the empty lines out of an event header, except the location', () => {
    const body = getQuotedEventMailData(
      {
        body: { html: false, content: 'Agenda' },
        headerInfo: {
          subject: 'Plan',
          required: [{ name: '', email: 'a@a.example' }],
          optional: [],
        },
      },
      {
        from: 'F:',
        required: 'R:',
        optional: 'O:',
        subject: 'S:',
        eventTime: 'T:',
        eventLocation: 'L:',
        noSubject: '',
        noEventLocation: 'none',
      },
      undefined,
      htmlParser,
    );
    expect(parse(body).body.textContent).toBe(`${'-'.repeat(66)}R:a@a.exampleS:PlanL:noneAgenda`);
  });
});
