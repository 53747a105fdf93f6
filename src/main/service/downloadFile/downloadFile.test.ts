/*
 * Tests downloads from the request to the finished file, with local HTTP servers and a fresh
 * temporary folder for each test. The first tests drive whole account downloads with their tokens,
 * redirects, repeats and block pages. Later ones feed streams straight into the savers to check
 * cancelling, the leftovers of a killed run, save dialogs, previews and the decision whether a
 * file may be opened. Several failures are checked by their error code and also by what the folder
 * holds, because a download is written to a neighbouring file first, which must not stay behind.
 */
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, readFile, rm, stat, utimes, writeFile } from 'node:fs/promises';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { PassThrough, Readable } from 'node:stream';
import { gzipSync } from 'node:zlib';
import { GlobalErrCode, ok } from 'corvane-err-utils';
import { unwrap } from 'corvane-testing/node';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { type HostDialogs, loadDialogs } from '../../host/index.ts';
import { createTranslation } from '../../utils/translation.ts';
import { createUnfinishedDownloads } from './createUnfinishedDownloads.ts';
import {
  createAccountDownloadFile,
  createPreviewSaver,
  createSaveAs,
  createSelectSavePathAndSaveReadableStream,
  isSafeToOpen,
  showSaveDialog,
  writeReadableStreamToFile,
} from './index.ts';

const { t } = createTranslation('en');
/**
 * Hands the work back unchanged, for the tests in which quitting plays no part.
 */
const quitGuard = { trackWork: <T>(work: Promise<T>) => work };
const write = writeReadableStreamToFile;

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'corvane-download-'));
  // Vitest runs the returned function after each test.
  return () => rm(folder, { recursive: true });
});

async function listen(listener: RequestListener): Promise<string> {
  // Port 0 lets the system pick a free one, so that servers don't collide.
  const server = createServer(listener).listen(0, '127.0.0.1');
  await once(server, 'listening');
  // Connections that are kept alive would hold the server open after `close`.
  onTestFinished(() => server.close().closeAllConnections());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

/**
 * The account's first token is `s3cret`, and a renewed one names the token that was refused, so
 * the recorded headers show what led to what. Files go straight into the test folder under the
 * suggested name, without a dialog.
 */
function createDownload(apiHost: string, lifecycleSignal = new AbortController().signal) {
  const accessTokenManager = {
    getAccessToken: async () => ok('s3cret'),
    refreshAccessToken: async (refused?: string) => ok(`renewed ${refused}`),
  };
  const account = {
    lifecycleSignal,
    accessTokenManager,
    serverInfo: { apiHost },
    userAgent: 'test',
  };
  const download = createAccountDownloadFile({
    getAccount: async () => ok(account),
    saveStream: createSelectSavePathAndSaveReadableStream(async (name) => ok(join(folder, name))),
  });
  return (url: string, filename?: string) => download({ accountId: 'a', url, filename });
}

it('sends the token to the API origin only, on every hop of a redirect', async () => {
  const seen: string[] = [];
  // The two servers redirect to each other. `api` is read only when a request arrives, and by then
  // both are listening.
  const other: string = await listen(({ headers }, response) => {
    seen.push(`other ${headers.authorization}`);
    response.writeHead(307, { location: `${api}/end` }).end();
  });
  const api: string = await listen(({ url, headers }, response) => {
    seen.push(`api ${headers.authorization}`);
    // The blank and the capitals in the encoding are deliberate: the body has to be unpacked all
    // the same.
    if (url === '/end')
      response.writeHead(200, { 'content-encoding': ' GZIP' }).end(gzipSync('hi'));
    else response.writeHead(302, { location: other }).end();
  });
  const saved = unwrap(await createDownload(api)('/files/a%20b.txt'));
  // The hop in the middle goes without a token, and the way back to the API origin has it again.
  expect(seen).toEqual(['api Bearer s3cret', 'other undefined', 'api Bearer s3cret']);
  expect(saved.filename).toBe('a%20b.txt');
  expect(await readFile(saved.downloadedFilePath, 'utf8')).toBe('hi');
});

it('renews a refused token once, and accepts an empty file that is called compressed', async () => {
  const seen: unknown[] = [];
  const api = await listen(({ url, headers }, response) => {
    seen.push(headers.authorization);
    const isRefused = url === '/never' || headers.authorization === 'Bearer s3cret';
    // No bytes at all are not a valid gzip stream, so unpacking this body blindly would fail.
    const emptyFile = { 'content-encoding': 'gzip', 'content-length': 0 };
    response.writeHead(isRefused ? 401 : 200, emptyFile).end();
  });
  const saved = unwrap(await createDownload(api)('/empty'));
  expect(await readFile(saved.downloadedFilePath, 'utf8')).toBe('');
  expect((await createDownload(api)('/never')).value).toMatchObject({ code: 'http:401' });
  // Two requests for each URL: the renewed token is tried once, and a second 401 is final.
  const attempts = ['Bearer s3cret', 'Bearer renewed s3cret'];
  expect(seen).toEqual([...attempts, ...attempts]);
});

it('never touches the file that a failed download was to replace', async () => {
  const api = await listen(({ url = '' }, response) => {
    // The path tells the server what to do: /status/206 gives the kind `status` and the value 206.
    const [, kind, value = ''] = url.split('/');
    const redirect = (location: string) => response.writeHead(302, { location }).end();
    // Counts down by one with each redirect, so /hops/11 takes eleven of them. /hops/0 matches
    // none of the kinds and answers "new".
    if (kind === 'hops' && value !== '0') redirect(`/hops/${Number(value) - 1}`);
    else if (kind === 'to') redirect(decodeURIComponent(value));
    else if (kind === 'status') response.writeHead(Number(value)).end('x');
    else if (kind === 'encoding') response.writeHead(200, { 'content-encoding': value }).end('xyz');
    else if (kind === 'cut') response.write('half', () => response.destroy());
    else response.end('new');
  });
  const download = createDownload(api);
  const { DOWNLOAD_FILE_REQUEST_ERROR: request, DOWNLOAD_FILE_FROM_REMOTE_FAILED: body } =
    GlobalErrCode;
  // Every failing download below aims at this file, which has to keep its old content.
  await writeFile(join(folder, 'report'), 'old');
  // Eleven redirects are one too many, while ten succeed at the end. Redirects to another scheme
  // or to an address with a user name are refused. A 206, or a 302 without a location, is reported
  // by its status. `br` is not an encoding that is unpacked, and "xyz" is not gzip.
  for (const [url, code] of [
    ['/hops/11', request],
    [`/to/${encodeURIComponent('ftp://x.example/')}`, request],
    [`/to/${encodeURIComponent('http://user@x.example/')}`, request],
    ['/status/206', 'http:206'],
    ['/status/302', 'http:302'],
    ['/encoding/br', body],
    ['/encoding/gzip', body],
    ['/cut', body],
  ] as const) {
    // The URL is passed as the message, so that a failure names its case.
    expect((await download(url, 'report')).value, url).toMatchObject({ code, filename: 'report' });
    expect(await readdir(folder)).toEqual(['report']);
    expect(await readFile(join(folder, 'report'), 'utf8')).toBe('old');
  }
  expect((await createDownload(api, AbortSignal.abort())('/hops/0')).value).toMatchObject({
    code: GlobalErrCode.DESKTOP_ACCOUNT_INSTANCE_NOT_REGISTERED,
  });
  unwrap(await download('/hops/10', 'report'));
  expect(await readFile(join(folder, 'report'), 'utf8')).toBe('new');
});

it('downloads a file again that the connection has cut, once it is back', async () => {
  let attempts = 0;
  const api = await listen((_request, response) => {
    // The first answer breaks off, the second is a 503 and the third is complete. The file must
    // hold "whole" alone, with nothing of the first attempt before it.
    attempts += 1;
    if (attempts === 1) response.write('half', () => response.destroy());
    else if (attempts === 2) response.writeHead(503).end();
    else response.end('whole');
  });
  const saved = unwrap(await createDownload(api)('/report'));
  expect(await readFile(saved.downloadedFilePath, 'utf8')).toBe('whole');
  expect(await readdir(folder)).toEqual(['report']);
});

it('opens a whole file, although the connection was lost in the middle', async () => {
  const lost = Object.assign(new Error('aborted'), { code: 'ECONNRESET' });
  // The first stream is already broken when it is handed out, so the saver has to ask for another
  // one.
  const streams = [new PassThrough().destroy(lost), Readable.from(['whole'])];
  const getStream = async () => ok(streams.shift() ?? Readable.from([]));
  const opened = unwrap(await createPreviewSaver(folder)({ filename: 'a.txt', getStream }));
  expect(await readFile(opened.filePath, 'utf8')).toBe('whole');
});

it('saves a web page, but not the one with which the gateway blocks a download', async () => {
  // Long enough to arrive in several chunks; comparing the whole text shows that none is lost
  // while the answer is examined.
  const webPage = `<p>${'x'.repeat(200_000)}</p>`;
  const api = await listen(({ url }, response) => {
    // The uuid in the address ends up in the error code: `uuid=q1` gives `KELTO_BLOCKED:q1`.
    const blockPage =
      '<script>window._config_ = {"url": "/v?uuid=q1"}</script><i x="rgv587_flag:sm">';
    response.writeHead(200, { 'content-type': 'text/html; charset=utf-8' });
    if (url === '/cut') response.write('<p>', () => response.destroy());
    else response.end(url === '/blocked' ? blockPage : webPage);
  });
  const download = createDownload(api);
  expect((await download('/blocked', 'plan.pdf')).value).toMatchObject({
    code: 'KELTO_BLOCKED:q1',
  });
  // A page that breaks off at its start is an error as well, and not a short page to be saved.
  expect((await download('/cut', 'plan.pdf')).isErr()).toBe(true);
  expect(await readdir(folder)).toEqual([]);
  const saved = unwrap(await download('/page', 'page.html'));
  expect(await readFile(saved.downloadedFilePath, 'utf8')).toBe(webPage);
});

it('repeats a request that meets a connection the server has just closed', async () => {
  const used = new Set<unknown>();
  // A connection serves one request and is destroyed at the next, as happens when a server closes
  // an idle connection just while the client is using it again. The second download has to get
  // through on a new one.
  const api = await listen(({ socket }, response) => {
    if (used.has(socket)) socket.destroy();
    else response.end('content');
    used.add(socket);
  });
  for (const name of ['/first', '/second']) unwrap(await createDownload(api)(name));
});

it('writes two downloads to the same target one after the other', async () => {
  // Both streams share the target and so also the neighbouring file that is written first.
  const finalFilePath = join(folder, 'twice');
  const [first, second] = [new PassThrough(), new PassThrough()];
  const writes = [first, second].map((stream) =>
    writeReadableStreamToFile({ stream, finalFilePath }),
  );
  first.write('aaaaaaaa');
  // The second download is complete before the first, and shorter. If it didn't wait, its two
  // bytes would mix with those of the first.
  second.end('bb');
  // Only the bytes of the first are on disk, although the second has ended.
  await vi.waitFor(async () =>
    expect(await readFile(`${finalFilePath}.corvanedownloading`, 'utf8')).toBe('aaaaaaaa'),
  );
  first.end('aaaa');
  for (const write of writes) unwrap(await write);
  // The second one finishes last, so its content stays.
  expect(await readFile(finalFilePath, 'utf8')).toBe('bb');
});

it('deletes at the next start what a killed application has left of a download', async () => {
  const notesPath = join(folder, 'notes');
  const killed = createUnfinishedDownloads(notesPath);
  const lost = new PassThrough();
  // The stream never ends and nobody waits for the result, which leaves the same traces as a
  // killed process.
  void killed.write({ stream: lost, finalFilePath: join(folder, 'lost') });
  await vi.waitFor(async () => expect(await readdir(notesPath)).toHaveLength(1));
  // This note names a file that the next run is writing again at that moment, so the file has to
  // survive the cleaning.
  await writeFile(join(notesPath, 'again'), join(folder, 'again.corvanedownloading'));
  // No note names this file, so it isn't ours to delete, whatever its ending.
  await writeFile(join(folder, 'other.corvanedownloading'), '');

  const next = createUnfinishedDownloads(notesPath);
  const stream = new PassThrough();
  const saving = next.write({ stream, finalFilePath: join(folder, 'again') });
  // Runs while `again` is still being saved.
  await next.deleteLeftovers();
  stream.end('whole');
  unwrap(await saving);
  expect((await readdir(folder)).sort()).toEqual(['again', 'notes', 'other.corvanedownloading']);
});

it('deletes the other leftovers if one is on an unplugged drive, and another cannot be deleted', async () => {
  const notesPath = join(folder, 'notes');
  const drivePath = join(folder, 'drive');
  const leave = (note: string, path: string) =>
    writeFile(join(notesPath, note), `${path}.corvanedownloading`);
  await mkdir(notesPath);
  await leave('1', join(folder, 'stuck'));
  // A folder in place of the file can't be removed without `recursive`, so this leftover fails
  // each time.
  await mkdir(join(folder, 'stuck.corvanedownloading'));
  // The drive's folder doesn't exist yet, as with a drive that is unplugged.
  await leave('2', join(drivePath, 'unplugged'));
  await leave('3', join(folder, 'lost'));
  await writeFile(join(folder, 'lost.corvanedownloading'), '');
  const { deleteLeftovers } = createUnfinishedDownloads(notesPath);
  await deleteLeftovers();
  // The third leftover is gone, although the two before it failed.
  expect((await readdir(folder)).sort()).toEqual(['notes', 'stuck.corvanedownloading']);

  // The drive is back. Its note was kept, so the second run finds the file and deletes it.
  await mkdir(drivePath);
  await writeFile(join(drivePath, 'unplugged.corvanedownloading'), '');
  await deleteLeftovers();
  // Only the note of the stuck leftover remains, for another try at a later start.
  expect([await readdir(drivePath), await readdir(notesPath)]).toEqual([[], ['1']]);
});

it('leaves nothing behind when the user cancels a download', async () => {
  const control = new AbortController();
  const save = createSelectSavePathAndSaveReadableStream(async (name) => ok(join(folder, name)));
  // Never ended, so that only the abort can finish the download.
  const stream = new PassThrough();
  const saving = save({
    filename: 'long',
    getStream: async () => ok(stream),
    control: { signal: control.signal, onStart: () => stream.write('half') },
  });
  // Cancelling has to wait until the partial file exists, or there would be nothing to clean up.
  await vi.waitFor(async () => expect(await readdir(folder)).toHaveLength(1));
  control.abort();
  expect((await saving).value).toMatchObject({
    code: GlobalErrCode.ATTACHMENT_DOWNLOAD_USER_CANCEL_SELECT_FILE,
  });
  // The source is destroyed too; otherwise its connection would stay open.
  expect([await readdir(folder), stream.destroyed]).toEqual([[], true]);
});

it('makes no request when the dialog is cancelled', async () => {
  const getStream = vi.fn();
  // A dialog without a path means that the user has cancelled, and gives the same code as an abort
  // during the download.
  const save = createSelectSavePathAndSaveReadableStream(async () => ok(undefined));
  expect((await save({ filename: 'a', getStream })).value).toMatchObject({
    code: GlobalErrCode.ATTACHMENT_DOWNLOAD_USER_CANCEL_SELECT_FILE,
  });
  expect(getStream).not.toHaveBeenCalled();
});

// Text that looks like a path keeps only its last part, with either kind of slash, but the slash
// in "Offer 12/2026.pdf" becomes an underscore. A line break gives one underscore and a NUL
// another. U+202E turns the direction of the text, so that the name would be shown as
// "invoiceexe.pdf"; it is dropped. Windows alone replaces ":" and "?" and gets a filter, made from
// the ending or for all files.
it.each([
  ['../.ssh/authorized_keys', false, '/downloads/authorized_keys', undefined],
  ['..', false, '/downloads', undefined],
  ['Offer 12/2026.pdf', false, '/downloads/Offer 12_2026.pdf', undefined],
  ['C:\\Users\\ann\\plan.pdf', false, '/downloads/plan.pdf', undefined],
  ['Plan\r\nB\0.pdf', false, '/downloads/Plan_B_.pdf', undefined],
  ['invoice\u202efdp.exe', false, '/downloads/invoicefdp.exe', undefined],
  ['a:b?.pdf', false, '/downloads/a:b?.pdf', undefined],
  ['a:b?.pdf', true, '/downloads/a_b_.pdf', [{ name: 'pdf (*.pdf)', extensions: ['pdf'] }]],
  ['..\\notes', true, '/downloads/notes', [{ name: 'All Files (*.*)', extensions: ['*'] }]],
])('suggests a safe name for %s (Windows: %s)', async (name, forWindows, defaultPath, filters) => {
  const dialogs = { showSaveDialog: vi.fn() };
  const request = { title: '', directory: '/downloads', defaultFilename: name };
  await showSaveDialog(dialogs, request, t, forWindows);
  expect(dialogs.showSaveDialog).toHaveBeenCalledWith({ title: '', defaultPath, filters });
});

it('names the missing program when no save dialog can open', async () => {
  // The search path holds just an empty folder, so no program for dialogs can be found.
  const dialogs = await loadDialogs({ PATH: folder });
  const selected = await showSaveDialog(dialogs, { title: '', directory: folder }, t);
  expect(selected.value).toMatchObject({ message: expect.stringContaining('zenity') });
});

it('starts each save dialog in the folder of the latest saved file, if that still exists', async () => {
  const downloadsPath = join(folder, 'downloads');
  const projectPath = join(folder, 'project');
  for (const path of [downloadsPath, projectPath]) await mkdir(path);
  const showSaveDialog = vi.fn<HostDialogs['showSaveDialog']>();
  const saveAs = createSaveAs({ dialogs: { showSaveDialog }, downloadsPath, quitGuard, write, t });
  // Without a path the dialog counts as cancelled.
  const save = (path: string | undefined) => {
    showSaveDialog.mockResolvedValueOnce(path);
    return saveAs({ filename: 'a.txt', getStream: async () => ok(Readable.from(['content'])) });
  };
  unwrap(await save(join(projectPath, 'a.txt')));
  await save(undefined);
  // The folder doesn't exist, so writing fails there after the dialog has succeeded.
  await save(join(folder, 'missing', 'a.txt'));
  await rm(projectPath, { recursive: true });
  await save(undefined);
  const starts = showSaveDialog.mock.calls.map(([{ defaultPath = '' }]) => dirname(defaultPath));
  // The first save moves the start to the project folder. Neither the cancelled dialog nor the
  // failed save changes it, and once the folder is deleted the dialog returns to the downloads.
  expect(starts).toEqual([downloadsPath, projectPath, projectPath, downloadsPath]);
});

it('has quitting ask about a download that still waits for its connection', async () => {
  const trackWork = vi.fn(quitGuard.trackWork);
  const saveAs = createSaveAs({
    dialogs: { showSaveDialog: async () => join(folder, 'a.txt') },
    downloadsPath: folder,
    quitGuard: { trackWork: trackWork as typeof quitGuard.trackWork },
    write,
    t,
  });
  const connected = Promise.withResolvers<void>();
  const getStream = async () => {
    await connected.promise;
    return ok(Readable.from(['content']));
  };
  const saving = saveAs({ filename: 'a.txt', getStream });
  // `getStream` is still waiting here, so the work must be tracked before any data flows.
  await vi.waitFor(() => expect(trackWork).toHaveBeenCalledOnce());
  connected.resolve();
  unwrap(await saving);
});

it('opens the save dialog elsewhere while the latest folder is out of reach', async () => {
  const sharePath = join(folder, 'share');
  await mkdir(sharePath);
  const showSaveDialog = vi.fn<HostDialogs['showSaveDialog']>();
  const saveAs = createSaveAs({
    dialogs: { showSaveDialog },
    downloadsPath: folder,
    quitGuard,
    write,
    t,
  });
  const save = () =>
    saveAs({ filename: 'a.txt', getStream: async () => ok(Readable.from(['content'])) });
  showSaveDialog.mockResolvedValueOnce(join(sharePath, 'a.txt'));
  unwrap(await save());

  // Only the timers are replaced; the disk is still read for real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // Not awaited yet: the call sets its timer before it returns, and the clock can then be moved
  // past the limit.
  const slow = save();
  // The time is up before the disk can respond.
  vi.advanceTimersByTime(1000);
  await slow;
  // The share could answer in time again, but running out of time has made the dialog forget it,
  // so this one starts in the downloads too.
  await save();
  const starts = showSaveDialog.mock.calls.map(([{ defaultPath = '' }]) => dirname(defaultPath));
  expect(starts).toEqual([folder, folder, folder]);
});

// A full disk and a place that can't be written to get a text of their own. A lost connection gets
// none, which the empty pattern checks.
it.each([
  ['ENOSPC', /^The disk is full/],
  ['EROFS', /^The file can't be saved there/],
  ['ECONNRESET', /^$/],
])('tells the user what they can do about %s', async (code, text) => {
  const saveAs = createSaveAs({
    dialogs: { showSaveDialog: async () => join(folder, 'a.txt') },
    downloadsPath: folder,
    quitGuard,
    write,
    t,
  });
  const failure = Object.assign(new Error(), { code });
  const saved = await saveAs({
    filename: 'a.txt',
    // The error comes from the source here, not from the disk: the code alone decides on the text.
    // Each attempt gets a new broken stream.
    getStream: async () => ok(new PassThrough().destroy(failure)),
  });
  const { code: reported, message = '' } = saved.isErr() ? saved.value : {};
  expect([reported, message]).toEqual([
    'DOWNLOAD_FILE_FROM_REMOTE_FAILED',
    expect.stringMatching(text),
  ]);
});

it('keeps previews apart, inside the cache, and only the newest of them', async () => {
  const preview = (filename: string, content: string) =>
    createPreviewSaver(folder, { limit: 2 })({
      filename,
      getStream: async () => ok(Readable.from([content])),
    });
  // No file name is left of "..", so it is refused rather than replaced.
  expect((await preview('..', '')).value).toMatchObject({ reason: 'invalid file name: ..' });
  const oldest = unwrap(await preview('../../a.txt', '1'));
  // Dated one second after the start of 1970, so that it is surely the oldest; previews saved in
  // quick succession could have equal times.
  await utimes(dirname(oldest.filePath), 1, 1);
  const newer = [unwrap(await preview('a.txt', '2')), unwrap(await preview('a.txt', '3'))];
  // The "../../" has no effect: each preview has a folder of its own directly inside the cache.
  expect(dirname(dirname(oldest.filePath))).toBe(folder);
  // Each has a note beside it.
  expect(await readdir(folder)).toHaveLength(4);
  const contents = newer.map(({ filePath }) => readFile(filePath, 'utf8'));
  expect(await Promise.all(contents)).toEqual(['2', '3']);
});

it('limits the size of the previews of earlier days, and keeps those of today', async () => {
  const save = createPreviewSaver(folder, { maxBytes: 3 });
  const preview = async (filename: string, day?: number) => {
    const getStream = async () => ok(Readable.from(['12']));
    const { filePath } = unwrap(await save({ filename, getStream }));
    // The numbers are seconds since 1970, so both previews belong to an earlier day, and the first
    // is older.
    if (day) await utimes(dirname(filePath), day, day);
    return filePath;
  };
  const paths = [await preview('a.txt', 1), await preview('b.txt', 2), await preview('c.txt')];
  // Each preview has 2 bytes and the limit is 3, so the oldest has to go.
  expect(paths.map(existsSync)).toEqual([false, true, true]);
  paths.push(await preview('d.txt'), await preview('e.txt'));
  // The last earlier preview has gone as well. Those of today stay, although their 6 bytes are
  // twice the limit.
  expect(paths.map(existsSync)).toEqual([false, false, true, true, true]);
});

it('lets only saved files be edited, as edits of a preview would be lost with the cache', async () => {
  const source = { filename: 'a.txt', getStream: async () => ok(Readable.from(['content'])) };
  // The mask covers the write permission of owner, group and others; one of them is enough.
  const isWritable = async (path: string) => ((await stat(path)).mode & 0o222) !== 0;
  const preview = unwrap(await createPreviewSaver(folder)(source));
  expect(await isWritable(preview.filePath)).toBe(false);
  const saveAs = createSelectSavePathAndSaveReadableStream(async (name) => ok(join(folder, name)));
  expect(await isWritable(unwrap(await saveAs(source)).downloadedFilePath)).toBe(true);
});

// Names without a known ending are refused, as are an invisible character or a blank after `.exe`,
// and a name that is nothing but an ending. With a harmless ending the content decides: "MZ"
// begins a Windows program, "#!" a script, and "[Desktop Entry]" a launcher, even after a comment
// line. In `a.exe.PDF` only the last ending counts, in capitals too.
it.each([
  ['Invoice 2214', 'MZ', false],
  ['Invoice.2214', 'MZ', false],
  ['setup.exe\u200b', 'MZ', false],
  ['setup.exe ', '', false],
  ['page.url', '', false],
  ['.pdf', '%PDF', false],
  ['a.pdf', 'MZ\x90', false],
  ['a.txt', '#!/bin/sh', false],
  ['a.txt', '\n# Notes\n[Desktop Entry]\nExec=sh', false],
  ['a.exe.PDF', '%PDF', true],
  ['a.txt', '', true],
])('judges %j that begins with %j: safe to open is %s', async (name, content, isSafe) => {
  const { filePath } = unwrap(
    await createPreviewSaver(folder)({
      filename: name,
      getStream: async () => ok(Readable.from([content])),
    }),
  );
  expect(await isSafeToOpen(filePath)).toBe(isSafe);
});

it('saves a file whose name is longer than the file system takes', async () => {
  // Each of these characters takes 3 bytes in UTF-8, so the name has 720 bytes before its ending;
  // common file systems take 255.
  const { filePath } = unwrap(
    await createPreviewSaver(folder)({
      filename: `${'季度报告'.repeat(60)}.xlsx`,
      getStream: async () => ok(Readable.from(['content'])),
    }),
  );
  // The name is cut between characters, never inside one: whole phrases, then up to three
  // characters of the next. The ending has to survive, as it decides which program opens the file.
  expect(filePath).toMatch(/\/(季度报告)+季?度?报?\.xlsx$/);
  expect(await readFile(filePath, 'utf8')).toBe('content');
});
