/*
 * Plays a start whose data disk is gone, with a shell script as the host's dialog program. The
 * script saves the request it gets and prints the index of the button to press.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ok } from 'corvane-err-utils';
import { expect, it, onTestFinished, vi } from 'vitest';
import { openUserDataLocation, openUserDataRoot } from './index.ts';

it('lets a user whose disk is lost start without their data, for that time only', async () => {
  const home = await mkdtemp(join(tmpdir(), 'lost-disk-'));
  onTestFinished(async () => {
    vi.unstubAllEnvs();
    await rm(home, { recursive: true });
  });
  const location = await openUserDataLocation(join(home, 'CorVane'));
  const lost = join(home, 'disk/CorvaneData');
  // Nothing creates this directory, so the configured root cannot be opened.
  await location.writeActivePath(lost);

  const program = join(home, 'answer');
  vi.stubEnv('HOST_DIALOG_PROGRAM', program);
  const press = (button: number) =>
    writeFile(program, `#!/bin/sh\nprintf %s "$2" > '${home}/asked'\necho ${button}`, {
      mode: 0o755,
    });
  // Button 1 cancels; this first round also records the labels from which the next one finds its
  // button.
  await press(1);
  expect((await openUserDataRoot(location)).isErr()).toBe(true);
  const { message, buttons } = JSON.parse(await readFile(join(home, 'asked'), 'utf8'));
  expect(message).toContain(lost);
  await press(buttons.indexOf('Start without it'));
  expect(await openUserDataRoot(location)).toEqual(ok(join(home, 'CorVane')));
  // The choice must survive, so that a later start looks for the disk again.
  expect(await location.readConfiguredActivePath()).toEqual(ok(lost));
});
