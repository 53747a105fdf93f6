/*
 * Runs the transfer server for real and fetches from it over HTTP. The first test starts a new
 * process for each run, because keeping a URL only means something across restarts. The other two
 * work in this process, with a place for the port's state that can't be written.
 */
import { execFile } from 'node:child_process';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, it, onTestFinished } from 'vitest';
import { LoopbackTransfer } from './loopbackTransfer.ts';
import { openTransferPort } from './transferPort.ts';

const run = promisify(execFile);

/**
 * The imports are absolute and the file names relative, so the child finds the modules here but
 * works in the test's folder. It fetches twice at once because a shared URL, unlike an offered
 * one, must survive its first use.
 */
const shareOnce = `
  const { LoopbackTransfer } = await import('${join(import.meta.dirname, 'loopbackTransfer.ts')}');
  const { openTransferPort } = await import('${join(import.meta.dirname, 'transferPort.ts')}');
  const transfer = new LoopbackTransfer(await openTransferPort('transfer.json'));
  const url = await transfer.share('script.js', { 'Content-Type': 'text/javascript' });
  const responses = await Promise.all([fetch(url), fetch(url)]);
  const texts = await Promise.all(responses.map((response) => response.text()));
  console.log(JSON.stringify({ url, texts }));
  process.exit();
`;

it('keeps the URL of a file over restarts until the file changes', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'transfer-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  const start = async (): Promise<{ url: string; texts: string[] }> => {
    const { stdout } = await run(process.execPath, ['--input-type=module', '-e', shareOnce], {
      cwd: folder,
    });
    return JSON.parse(stdout);
  };

  await writeFile(join(folder, 'script.js'), 'one');
  const first = await start();
  expect(first.texts).toEqual(['one', 'one']);
  // Equal URLs need both the same port and the same key, as the path is an HMAC of name,
  // modification time and size.
  expect(await start()).toEqual(first);

  // The new text also differs in length, 6 bytes after 3, so the URL changes even if the clock is
  // too coarse to tell the writes apart.
  await writeFile(join(folder, 'script.js'), 'second');
  const changed = await start();
  expect(changed.texts).toEqual(['second', 'second']);
  expect(changed.url).not.toBe(first.url);

  const { port, pathname } = new URL(changed.url);
  const other = createServer();
  // With the port taken, the next start has to move to another one, while the path stays because
  // key and file are the same.
  await new Promise<void>((resolve) => other.listen(Number(port), '127.0.0.1', resolve));
  onTestFinished(() => void other.close());
  const elsewhere = await start();
  expect(elsewhere.texts).toEqual(['second', 'second']);
  expect(new URL(elsewhere.url).port).not.toBe(port);
  expect(new URL(elsewhere.url).pathname).toBe(pathname);
});

it('starts although its place can not be saved', async () => {
  const transfer = new LoopbackTransfer(
    await openTransferPort(join(tmpdir(), 'missing-folder/transfer.json')),
  );
  expect(await (await fetch(transfer.offer(['content']))).text()).toBe('content');
});

it('receives into the memory that is given back, never into memory that is still in use', async () => {
  const transfer = new LoopbackTransfer(
    await openTransferPort(join(tmpdir(), 'missing-folder/transfer.json')),
  );
  async function send(filling: number, size = 1024 * 1024): Promise<Buffer> {
    const { promise, resolve } = Promise.withResolvers<Buffer>();
    const body = new Uint8Array(size).fill(filling);
    await fetch(transfer.expect(resolve), { method: 'POST', body });
    const content = await promise;
    expect(content.equals(body)).toBe(true);
    return content;
  }
  const first = await send(1);
  transfer.reuse(first);
  // Giving the same memory back twice must count once, or the second and third contents would
  // share it. The content sent next is one byte larger, so it doesn't fit the spare and leaves it
  // to the second.
  transfer.reuse(first);
  const other = await send(2, 1024 * 1024 + 1);
  const second = await send(3);
  const third = await send(4);
  expect(second.buffer).toBe(first.buffer);
  expect(new Set([other.buffer, second.buffer, third.buffer]).size).toBe(3);
  expect([other[0], second[0], third[0]]).toEqual([2, 3, 4]);
});
