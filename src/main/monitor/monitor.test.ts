/*
 * Tests the logging helpers, with real files in temporary directories where the disk matters. The
 * console is replaced by an event emitter and a mock that fails with EPIPE. Handling of uncaught
 * errors runs in a child process, because its listeners act on the whole process and one case has
 * to end it.
 */
import { execFile } from 'node:child_process';
import { EventEmitter, once } from 'node:events';
import { mkdtemp, mkdtempDisposable, readFile, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { guardConsoleTransport } from './guardConsoleTransport.ts';
import { createLogFile } from './logFile.ts';
import { requestErrorToString } from './requestErrorToString.ts';

const pipeError = Object.assign(new Error('write EPIPE'), { code: 'EPIPE' });

it('writes error records as text, with exceptions, big numbers and circles in them', () => {
  // Used twice below without forming a circle. The writer remembers each object it has met, so the
  // second use comes out as '[Circular]' as well.
  const shared = { a: 1 };
  const text = requestErrorToString({
    code: 'A',
    size: 2n ** 70n,
    cause: new TypeError('no'),
    one: shared,
    two: shared,
  });
  expect(JSON.parse(text)).toEqual({
    code: 'A',
    size: '1180591620717411303424',
    cause: { name: 'TypeError', message: 'no', stack: expect.any(String) },
    one: { a: 1 },
    two: '[Circular]',
  });
  const unwritable = { code: 'A', reason: 'b', toJSON: () => JSON.parse('') };
  expect(requestErrorToString(unwritable)).toContain('"code":"A","reason":"b"');
});

it('goes silent, and on working, once nobody reads the console', () => {
  const stdout = new EventEmitter() as unknown as NodeJS.WritableStream;
  const write = vi.fn(() => {
    throw pipeError;
  });
  const transport = Object.assign(write, { level: 'debug' as string | false });
  const guarded = guardConsoleTransport(transport, stdout, stdout);
  guarded('one');
  guarded('two');
  // The first write throws EPIPE, which marks the pipe as broken; the second message then returns
  // before it reaches the transport.
  expect(write).toHaveBeenCalledTimes(1);
  expect(guarded.level).toBe(false);
  // Errors other than EPIPE are rethrown, and emit calls its listeners synchronously, so this one
  // comes out of emit itself.
  expect(() => stdout.emit('error', new Error('another'))).toThrow('another');
});

it('writes lines for the owner only, and goes on when the disk takes none', async () => {
  const directory = await mkdtemp(join(tmpdir(), 'logs-'));
  const write = createLogFile(join(directory, 'logs'));
  write('one');
  // The count is now 4 + 5242881 = 5242885 bytes, line breaks included, which is above the limit
  // of 5242880. The size is checked before a write, so 'two' is what moves the full file away and
  // starts a new one.
  write('x'.repeat(5 * 1024 * 1024));
  write('two');
  const path = join(directory, 'logs/main.log');
  expect(await readFile(path, 'utf8')).toBe('two\n');
  expect((await stat(path)).mode & 0o777).toBe(0o600);
  await rm(directory, { recursive: true, maxRetries: 10 });
  // The append fails because the directory is gone, and the line is lost without an exception.
  expect(() => write('three')).not.toThrow();
});

it('logs what nobody catches, and lets an exception end the process only during the start', async () => {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'logs-'));
  const program = `
    const { startLogging } = await import('${join(import.meta.dirname, 'logger.ts')}');
    const { logUncaughtErrors, surviveExceptions } = await import('${join(import.meta.dirname, 'logUncaughtErrors.ts')}');
    startLogging('${folder.path}');
    logUncaughtErrors();
    void Promise.reject(new Error('survived'));
    const removeListeners = () => process.removeAllListeners('uncaughtException');
    setTimeout(() => { surviveExceptions(); throw new Error('harmless') }, 50);
    setTimeout(() => { removeListeners(); throw new Error('fatal') }, 100);
  `;
  const child = execFile(process.execPath, ['--input-type=module', '-e', program]);
  // Node exits with code 1 and no signal after an uncaught exception. The second timer removes the
  // listener that let the process outlive 'harmless', so 'fatal' ends it.
  expect(await once(child, 'exit')).toEqual([1, null]);
  const log = await readFile(join(folder.path, 'main.log'), 'utf8');
  // Each record is one line, since JSON escapes the line breaks of a stack, so the pattern can ask
  // for a single break between records.
  expect(log).toMatch(
    /unhandled rejection .*survived.*\n.*uncaught exception .*harmless.*\n.*uncaught exception .*fatal/,
  );
});
