/*
 * Tests how the application takes over files and links from the desktop, and what it needs to show
 * or deliver them. The command line cases use real files in a temporary folder, because the code
 * under test checks that a file exists. The other cases record what the callbacks receive, or
 * compare returned values directly.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { GlobalErrCode } from 'corvane-err-utils';
import { afterAll, describe, expect, it, test } from 'vitest';
import {
  createMailToUriHandler,
  createOpenFileHandler,
  createWaitForAppStatusReady,
  parseKnownParamsFromArgv,
  resolvePreviewEmlDisplayConfig,
} from './index.ts';

describe('a command line', () => {
  // Created while the tests are collected, since the table below already needs the path.
  const folder = mkdtempSync(join(tmpdir(), 'hand-off-'));
  afterAll(() => rmSync(folder, { recursive: true }));
  const mail = join(folder, 'a mail.eml');
  writeFileSync(mail, '');
  writeFileSync(join(folder, 'LOUD.EML'), '');

  const eml = { type: 'eml', filePath: mail };
  // Just the first argument ending in ".eml" counts, so a missing file hides a good one after it.
  // The extension must be in lower case, while the mailto scheme may be in any. "mailto:x/../a
  // mail.eml" would lead to the existing file if it were resolved as a path, so it shows that a
  // scheme is recognized first.
  test.each([
    [[mail], eml],
    [['a mail.eml'], eml],
    [['--flag', pathToFileURL(mail).href, 'mailto:ann@x.example'], eml],
    [['file:///a%2Fb.eml'], { type: 'unknown' }],
    [['missing.eml', mail], { type: 'unknown' }],
    [['mailto:x/../a mail.eml'], { type: 'mailto', uri: 'mailto:x/../a mail.eml' }],
    [['LOUD.EML'], { type: 'unknown' }],
    [['missing.eml', 'MAILTO:ann@x.example'], { type: 'mailto', uri: 'MAILTO:ann@x.example' }],
    [[], { type: 'unknown' }],
  ])('%j requests %j', async (argv, handOff) => {
    expect(await parseKnownParamsFromArgv(argv, folder)).toEqual(handOff);
  });
});

it('opens files as soon as somebody can, in the order in which they came', () => {
  const opened: string[] = [];
  const { openFile, register, unregister, has } = createOpenFileHandler();
  for (const name of ['/1.eml', '/2.txt', '/3.eml']) openFile(name);
  register('.eml', (path) => opened.push(`first ${path}`));
  openFile('/4.eml');
  expect(opened).toEqual(['first /1.eml', 'first /3.eml', 'first /4.eml']);

  // From here "/5.eml" has to wait, as "/2.txt" has done since the start, and each is delivered
  // when its own extension is registered.
  unregister('.eml');
  expect(has('.eml')).toBe(false);
  openFile('/5.eml');
  register('.txt', (path) => opened.push(path));
  register('.eml', (path) => opened.push(`second ${path}`));
  expect(opened.slice(3)).toEqual(['/2.txt', 'second /5.eml']);
});

describe('a mailto link', () => {
  const compose = (uri: string) => {
    const mails: unknown[] = [];
    const handle = createMailToUriHandler({ composeMail: (mail) => mails.push(mail) });
    return { result: handle(uri), mail: mails[0] };
  };

  it('becomes a new mail, its text without any markup of its own', () => {
    const uri =
      'mailto:ann@x.example?cc=Bo%20Li%20%3Cbo+list@x.example%3E&subject=R%26D&body=a%0D%0A%3Cb%3E';
    expect(compose(uri).mail).toEqual({
      to: [{ name: 'ann', email: 'ann@x.example' }],
      cc: [{ name: 'Bo Li', email: 'bo+list@x.example' }],
      subject: 'R&D',
      body: { content: 'a<br>&lt;b&gt;', contentType: 'html' },
    });
    // toEqual ignores properties that are undefined, so this shows that empty fields are left
    // unset rather than set to empty lists or strings.
    expect(compose('mailto:').mail).toEqual({});
  });

  it('names the files that only the user may attach', () => {
    const { mail } = compose('mailto:?attach=/home/ann/report.pdf');
    expect(mail).toEqual({ missingFileNames: ['report.pdf'] });
  });

  it('that is no URL changes nothing', () => {
    // The last escape is cut short, so the link cannot be decoded and composeMail is not reached.
    const { result, mail } = compose('mailto:%E0%A4%A');
    expect(result.value).toMatchObject({ code: GlobalErrCode.INVALID_URL });
    expect(mail).toBeUndefined();
  });
});

it('waits for each home page again, and loses nobody who waits already', async () => {
  const status = createWaitForAppStatusReady();
  const order: string[] = [];
  const early = status.homepageLoaded().then(() => order.push('early'));
  // Nothing has loaded yet, so this reset must keep the promise that the early waiter holds; a new
  // one would leave it waiting forever.
  status.resetHomepageLoad();
  status.setHomepageLoadDone();
  await early;

  status.resetHomepageLoad();
  const late = status.homepageLoaded().then(() => order.push('late'));
  status.resetHomepageLoad();
  // Gives a waiter that was wrongly released the chance to show up in the order.
  await Promise.resolve();
  expect(order).toEqual(['early']);
  status.setHomepageLoadDone();
  await late;
});

// The old setting, Tokyo at 540 minutes, applies when the version is too low or empty, or the zone
// is unknown. Berlin gives 120 because the month counts from zero: 6 is July, in summer time.
test.each([
  ['4.9.0', 'Europe/Berlin', 'Asia/Tokyo', 540],
  ['5.1.0', 'Europe/Berlin', 'Europe/Berlin', 120],
  ['5.1.0', 'Mars/Olympus', 'Asia/Tokyo', 540],
  ['', 'Europe/Berlin', 'Asia/Tokyo', 540],
])('a mail file of an account at service %j with zone %s', (version, id, zone, offset) => {
  const config = resolvePreviewEmlDisplayConfig({
    timeZone: { id: 'Asia/Tokyo', offset: 540 * 60_000 },
    timeZoneIdV2: id,
    serviceVersion: version,
    now: Date.UTC(2026, 6, 1),
  });
  expect(config).toEqual({
    timeZone: { timeZone: zone, utcOffsetMinutes: offset },
    attachmentPosition: 'BOTTOM',
  });
});
