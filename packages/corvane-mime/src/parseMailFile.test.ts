/*
 * Feeds whole mails, written as lines, to `parseMailFile` and compares what comes out. Strings
 * stand for bytes, one character each, so that wrong or undeclared charsets can be written with
 * escapes. The tables hold damaged or unusual spellings of a mail that must still give its plain
 * reading.
 */
import { unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { parseMailFile } from './parseMailFile.ts';

/**
 * With latin1, "\xe9" arrives as one byte and "\xc3\xa9" as the two UTF-8 bytes of é. A character
 * above "\xff" would lose its upper bits. The line end added at the end is why many tests trim the
 * body.
 */
const parse = async (...lines: string[]) =>
  unwrap(await parseMailFile(Buffer.from(`${lines.join('\r\n')}\r\n`, 'latin1')));

/**
 * The parameters are appended as they stand, so they must bring their own semicolon and may
 * contain line breaks.
 */
const multipart = (parameters: string) => `Content-Type: multipart/mixed${parameters}`;

// The two rows without an encoded word hold raw bytes and no charset: "\xe7" alone is not valid
// UTF-8, "\xc3\xa9" is. In the last row, the base64 text ends with a null, which must go.
it.each([
  ['=?iso-8859-1?Q?Gr\xfc\xdfe_aus_K=F6ln?=', 'Grüße aus Köln'],
  ['=?koi8-r?q?\xf0\xd2\xc9\xd7\xc5\xd4?=', 'Привет'],
  ['=?utf-7?Q?Hi_+ZeVnLIqe-_1+-1?=', 'Hi 日本語 1+1'],
  [`=?UTF-7?B?${btoa('+AKM-5')}?=`, '£5'],
  ['Forma\xe7\xe3o', 'Formação'],
  ['Caf\xc3\xa9', 'Café'],
  ['=?UTF-8?B?SGVsbG8A?=', 'Hello'],
])('decodes the subject %s', async (subject, expected) => {
  expect((await parse(`Subject: ${subject}`, '', 'text')).subject).toBe(expected);
});

// Only a UTF-7 body may have its plus runs decoded; in UTF-8, "+ImIDkQ" is ordinary text. Encoded
// words belong to headers, so the one in the body stays too.
it.each([
  ['unicode-1-1-utf-7', 'A+ImIDkQ. 1+-1', 'A≢Α. 1+1'],
  ['utf-8', 'C++ and A+ImIDkQ. =?x?Q?\xc3\xa9?=', 'C++ and A+ImIDkQ. =?x?Q?é?='],
])('decodes a body in %s', async (charset, body, expected) => {
  const mail = await parse('Content-Type: text/plain;', ` charset="${charset}"`, '', body);
  expect(mail.body.trim()).toBe(expected);
});

// The bytes decide where the header is silent or wrong: "K\xc3\xb6ln" is valid UTF-8 despite
// us-ascii, while "K\xf6ln" is not. In the HTML row, only the meta tag names the charset.
it.each([
  ['text/plain', '8bit', 'K\xf6ln', 'Köln'],
  [
    'text/plain; charset=us-ascii; format=fixed',
    '8bit',
    'K\xc3\xb6ln\n-----\nK\xc3\xb6ln',
    'Köln\n-----\nKöln',
  ],
  ['text/plain; charset="unknown-8bit"', 'quoted-printable', 'K=F6ln', 'Köln'],
  ['text/html', '8bit', '<meta charset="koi8-r">\xf0\xd2', '<meta charset="koi8-r">Пр'],
  ['text/plain', 'base64', btoa('K\xc3\xb6ln'), 'Köln'],
])('finds out the charset of %s in %s', async (type, encoding, body, expected) => {
  const part = [`Content-Type: ${type}`, `Content-Transfer-Encoding: ${encoding}`, '', body];
  expect((await parse(...part)).body.trim()).toBe(expected);
  // The same part again inside a multipart, where its type and encoding no longer stand in the
  // mail's own header.
  const nested = ['Content-Type: multipart/mixed; boundary=b', '', '--b', ...part, '--b--'];
  expect((await parse(...nested)).body.trim()).toBe(expected);
});

// With delsp=yes, the last blank of a wrapped line is deleted, so "One" needs two to keep one.
// "three" is not joined to "four" because their quote marks differ. The blank before ">five" is
// stuffing: it marks the ">" as text, not as a quote.
it.each([
  ['no', ['>> One ', '>> two', '> three ', 'four ', ' >five', '', '-- ', 'Ann ', 'Lee']],
  ['yes', ['>> One  ', '>> two', '> three ', 'four  ', ' >five', '', '-- ', 'Ann  ', 'Lee']],
])('joins wrapped lines without their quote marks, with delsp=%s', async (delsp, lines) => {
  const type = `Content-Type: text/plain; charset=utf-8; format=flowed; delsp=${delsp}`;
  const { body } = await parse(type, '', ...lines);
  expect(body.trimEnd().split('\n')).toEqual([
    '>> One two',
    '> three ',
    'four >five',
    '',
    '-- ',
    'Ann Lee',
  ]);
});

// The header names b, but the text has only a single "--c" line, which must stay visible as text.
it('reads a file with blank lines before it and a boundary that stands nowhere', async () => {
  const mail = await parse(
    ...['\xef\xbb\xbf', '  ', 'From: a@b.example'],
    ...['Content-Type: multipart/mixed; boundary=b', '', '--c', '', 'Text', '', 'More'],
  );
  expect(mail).toMatchObject({ from: { email: 'a@b.example' } });
  expect(mail.body.trim()).toBe('--c\n\nText\n\nMore');
});

it('shows nothing of a mail whose only part is empty', async () => {
  const type = 'Content-Type: multipart/mixed; boundary="b c"';
  const mail = await parse(type, '', '--b c', 'Content-Type: text/plain', '', '--b c--');
  expect(mail.body).toBe('');
});

// These sizes make any step that takes quadratic time run into the test's timeout. The last row
// has 30,000 lines that look like boundaries, though no header names one.
it.each([
  ['header', [`Content-Type: text/${'a'.repeat(1_000_000)}`, '', 'text']],
  ['markup', ['Content-Type: text/html', '', '\xe4', '<meta '.repeat(160_000)]],
  [
    'parts',
    Array.from({ length: 30_000 }, (_, part) => `\n--${part}\nContent-Type: text/a\n\n\xe4`),
  ],
])('reads a megabyte of %s without a hang', async (_, lines) => {
  expect((await parse('Subject: Plan', ...lines)).subject).toBe('Plan');
});

it('treats a related part as inline only if the body shows it', async () => {
  const part = (type: string, id: string, disposition: string) => [
    '--b',
    `Content-Type: ${type}`,
    `Content-ID: <${id}>`,
    `Content-Disposition: ${disposition}; filename="${id}"`,
    '',
    'data',
  ];
  const { attachments } = await parse(
    ...['Content-Type: multipart/related; boundary=b', '', '--b', 'Content-Type: text/html', ''],
    '<img src="cid:logo.png">',
    ...part('image/png', 'logo.png', 'inline'),
    ...part('application/pdf', 'offer.pdf', 'attachment'),
    ...part('application/exe', 'invoice\xe2\x80\xaefdp.exe', 'attachment'),
    '--b--',
  );
  // Only the logo is referred to by a cid link in the HTML. The last name held U+202E, which shows
  // the text after it from right to left, so that "fdp.exe" would read as "exe.pdf"; it must be
  // dropped.
  expect(attachments.map(({ name, contentId }) => [name, contentId])).toEqual([
    ['logo.png', 'logo.png'],
    ['offer.pdf', undefined],
    ['invoicefdp.exe', undefined],
  ]);
});

// The first extension comes from the table of known types, the second from the image's subtype;
// the last type offers neither.
it.each([
  ['message/rfc822', 'attachment.eml'],
  ['image/png', 'attachment.png'],
  ['application/octet-stream', 'attachment'],
])('names a nameless part of type %s %s', async (type, name) => {
  const { attachments } = await parse(
    ...['Content-Type: multipart/mixed; boundary=b', '', '--b', `Content-Type: ${type}`],
    ...['Content-Disposition: attachment', '', 'Subject: Plan', '', 'data', '--b--'],
  );
  expect(attachments).toMatchObject([{ name }]);
});

/**
 * Has line ends at both edges, a lone CR and LF, a null, a byte above 127 and two hyphens, so
 * trimming, changing line ends or mistaking a boundary would show.
 */
const binary = '\r\n%PDF\n\r\r\n\x00\xff--\r\n';

// In the uuencoded row, "#" is 35 - 32 = 3 bytes, and "0V%T" gives 16, 54, 5, 52, which pack into
// "Cat". The first base64 row has a list footer to cut off; the second pads both its lines, so
// they must be decoded separately.
it.each([
  ['binary', binary, binary],
  ['7bit', 'a\r\nb', 'a\r\nb'],
  ['quoted-printable', 'a=\r\n=3D \r\nb=0A', 'a=\r\nb\n'],
  ['x-uuencode', '\r\nbegin 644 a.txt\r\n#0V%T\r\n`\r\nend', 'Cat'],
  ['base64', 'Q2F0\r\n--\r\nA list\r\n', 'Cat'],
  ['base64', 'Qw==\r\nYXQ=', 'Cat'],
])('keeps an attachment in %s as it was sent', async (encoding, body, expected) => {
  // A text type must keep its bytes just like a binary one, with no change of charset or line
  // ends.
  for (const type of ['application/pdf', 'text/calendar']) {
    const { attachments } = await parse(
      ...['Content-Type: multipart/mixed; boundary=b', '', '--b', `Content-Type: ${type}`],
      ...[`Content-Transfer-Encoding: ${encoding}`, '', body, '--b--'],
    );
    expect(attachments.map(({ data }) => Buffer.from(data).toString('latin1'))).toEqual([expected]);
  }
});

// Whatever the damage, the outcome is the same: the text is shown, and no part turns into a file.
// In the last row, the HTML holds just a no-break space, so the plain text wins.
it.each([
  ['a type without semicolon', ['Content-Type: TEXT/PLAIN charset=utf-8', '', 'Text \xc3\xa9']],
  ['a type without subtype', ['Content-Type: text', '', 'Text \xe9']],
  [
    'a boundary that is not indented',
    [multipart(';\r\nboundary=b'), '', '--b', '', 'Text \xe9', '--b--'],
  ],
  [
    'no empty line',
    [multipart('; boundary=b'), '', '--b', 'Content-Type: text/plain', 'Text \xe9'],
  ],
  [
    'blanks in the empty line',
    [multipart('; boundary=b'), ' ', '--b', 'Content-Type: text/plain', ' \t', 'Text \xe9'],
  ],
  [
    'blanks between two lines of its header',
    [
      'Subject: Plan',
      ' ',
      'Importance: high',
      multipart('; boundary=b'),
      '',
      '--b',
      '',
      'Text \xe9',
    ],
  ],
  ['a boundary that only ends it', [multipart('; boundary=b'), '', 'Text \xe9', '--b--']],
  [
    'an inner boundary that only ends it',
    [
      ...[multipart('; boundary=b'), '', '--b', multipart('; boundary=c'), '', 'Text \xe9'],
      ...['--c--', '--b--'],
    ],
  ],
  ['words behind its boundary', [multipart('; boundary=b'), '', '--b One', '', 'Text \xe9']],
  [
    'a nested boundary that is not named',
    [
      ...[multipart('; boundary=b'), '', '--b', multipart(''), '', '--c'],
      ...['Content-Type: text/plain', '', 'Text \xe9', '--c--', '--b--'],
    ],
  ],
  [
    'a nested boundary that stands nowhere',
    [
      ...[multipart('; boundary=b'), '', '--b', multipart('; boundary=x'), '', '--c'],
      ...['Content-Type: text/plain', '', 'Text \xe9', '--c--', '--b--'],
    ],
  ],
  ['another charset', ['Content-Type: text/plain; charset=iso-2022-jp', '', 'Text \xc3\xa9']],
  [
    'an empty HTML part',
    [
      ...[
        'Content-Type: multipart/alternative; boundary=b',
        '',
        '--b',
        '',
        'Text \xe9',
        '--b',
        'Content-Type: text/html',
        '',
      ],
      ...['<html><p>&nbsp;</p></html>', '--b--'],
    ],
  ],
])('reads a text with %s', async (_name, lines) => {
  const { body, isHtml, attachments } = await parse(...lines);
  expect([body.trim(), isHtml, attachments]).toEqual(['Text é', false, []]);
});

// The parts are separated by "--XX-1" in all rows. The encoded one yields "XX-" from "XX%2D" after
// its charset and language, then "1" from the second piece.
it.each([
  ['no boundary', ''],
  ['an empty boundary', '; boundary=""'],
  ['another boundary', '; boundary=YY'],
  ['a boundary in single quotes', "; boundary='XX-1'"],
  ['a boundary in pieces', ';\r\n boundary*0="XX";\r\n boundary*1="-1"'],
  ['an encoded boundary', "; boundary*0*=us-ascii'en'XX%2D; boundary*1=1"],
])('finds the parts of a mail whose header names %s', async (_name, parameters) => {
  const pdf = ['Content-Type: application/pdf; name=a.pdf', '', 'data'];
  const parts = ['Preamble', '--XX-1', '', 'Text', '--XX-1', ...pdf, '--XX-1--'];
  const { body, attachments } = await parse(multipart(parameters), '', ...parts);
  // Compared without trimming: neither the preamble nor the line end before a boundary belongs to
  // the text.
  expect([body, attachments.map(({ name }) => name)]).toEqual(['Text', ['a.pdf']]);
});

// "Second" keeps its own line end, since only the one directly before the boundary is cut off.
it('shows attached mails and texts, and lists them as files', async () => {
  const inner = ['Subject: Inner', '', 'First'].join('\r\n');
  const { body, attachments } = await parse(
    ...[multipart('; boundary=b'), '', '--b', '', 'Text', '--b', 'Content-Type: message/rfc822'],
    ...['', inner, '--b', 'Content-Type: text/plain; name="a.patch"', '', 'Second\r\n', '--b--'],
  );
  expect(body).toMatch(/Text.*Inner.*First.*Second/s);
  const files = attachments.map(({ name, data }) => [name, Buffer.from(data).toString()]);
  expect(files).toEqual([
    ['attachment.eml', inner],
    ['a.patch', 'Second\r\n'],
  ]);
});

// ü is C3 BC and ß is C3 9F, and each row splits one of these pairs. The bytes must therefore be
// joined before they are decoded, or both halves would be unreadable.
it.each([
  ['filename="Gr\xc3\r\n \xbc\xc3\x9fe.txt"'],
  ['filename*0="Gr\xc3";\r\n filename*1="\xbc\xc3\x9fe.txt"'],
  ["filename*0*=utf-8''Gr%C3;\r\n filename*1*=%BC%C3%9Fe.txt"],
  ['filename="=?utf-8?B?R3LDvMM=?=\r\n =?utf-8?B?n2UudHh0?="'],
  ['filename*0="=?utf-8?B?R3LDvMM=?=";\r\n filename*1="=?utf-8?B?n2UudHh0?="'],
  ['filename="=?utf-8?Q?Gr=C3?=\r\n =?utf-8?Q?=BC=C3=9Fe.txt?="'],
])('reads a file name that is cut within a letter: %j', async (name) => {
  // A text part with a file name is listed as a file even if it is marked inline.
  for (const disposition of ['inline', 'attachment']) {
    const { attachments } = await parse(
      ...[multipart('; boundary=b'), '', '--b', '', 'Text', '--b', 'Content-Type: text/plain'],
      ...[`Content-Disposition: ${disposition}; ${name}`, '', 'data', '--b--'],
    );
    expect(attachments).toMatchObject([{ name: 'Grüße.txt' }]);
  }
});

// A numeric offset wins over the words behind it. "Pacific Standard Time" is read by its initials,
// PST, so 10:00 becomes 18:00 UTC; CEST is unknown to the date parser and counts as UTC.
it.each([
  ['10:00:00 +0100 Central European Time', 9],
  ['10:00 +-0500 (EST) via relay', 15],
  ['10:00:00 PST, by relay', 18],
  ['10:00:00 Pacific Standard Time', 18],
  ['10:00:00 CEST', 10],
])('reads the time %s', async (time, hour) => {
  const { date } = await parse(`Date: Mon, 21 Dec 2026 ${time}`, '', 'Text');
  expect(date).toBe(Date.UTC(2026, 11, 21, hour));
});

// The comma and brackets in the encoded name must not be taken for address syntax. The subject's
// last byte, "\xa0", is a no-break space in Latin-1, so trimming before decoding would destroy the
// letter. 21:48:08 EDT is 01:48:08 UTC on the next day.
it('reads damaged headers', async () => {
  const mail = await parse(
    ...['From: =?utf-8?Q?Ann_(Lee),_=C3=A9_:)?= <a@b.example>', 'To: c@d.example ((Bo Ek))'],
    ...['Subject: =??Q?=E9t=E9?= \xd7\xa0', 'Date: Fri, 30 Aug 02 21:48:08 Eastern Daylight Time'],
    ...['Content-Type: text/plain; charset=utf-8', '', 'Text'],
  );
  expect(mail).toMatchObject({
    from: { name: 'Ann (Lee), é :)', email: 'a@b.example' },
    to: [{ name: 'Bo Ek', email: 'c@d.example' }],
    subject: 'été \u05e0',
    date: Date.UTC(2002, 7, 31, 1, 48, 8),
  });
  // The raw subject has no charset of its own; the one in the Content-Type field must serve for
  // it.
  const korean = ['Subject: \xb1\xa4\xb0\xed', 'Content-Type: text/plain; charset=euc-kr', '', 'a'];
  expect((await parse(...korean)).subject).toBe('광고');
  // Here lone carriage returns end the lines. `Buffer.from` writes UTF-8 this time, which changes
  // the subject's bytes, so only the body is compared.
  expect(unwrap(await parseMailFile(Buffer.from(korean.join('\r')))).body.trim()).toBe('a');
});

it.each([0, 4096])('rejects %i bytes that are no mail', async (length) => {
  // The formula gives the same scattered bytes on each run, so a failure can be repeated.
  const bytes = Uint8Array.from({ length }, (_, index) => (index * 7919) % 251);
  expect((await parseMailFile(bytes)).isErr()).toBe(true);
});

it('takes no time for long runs of blanks and words', async () => {
  const mail = await parse(
    ...[`Date:${' a'.repeat(100_000)}!`, 'Content-Transfer-Encoding: quoted-printable', ''],
    ...[`1${' '.repeat(100_000)}2`, 'a \t'],
  );
  // Blanks inside a line stay and are shortened here just for the comparison; those at the end of
  // "a" are dropped by the quoted-printable decoding.
  expect(mail.body.replace(/ +/, ' ')).toBe('1 2\na\n');
});
