/*
 * Checks that settings which can't be written leave the earlier ones whole, and that the next
 * start recovers by itself.
 */
import { mkdtempSync, readFileSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { prepareProfile } from './profile.ts';

it('keeps the settings of the last start on a full disk', () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'corvane-profile-'));
  onTestFinished(() => rmSync(dataFolder, { recursive: true }));
  const file = join(dataFolder, 'Default/Preferences');
  const read = () => readFileSync(file, 'utf8');
  prepareProfile(dataFolder, 'Default', ['first']);
  const settings = read();
  // Writing through this link fails as on a full disk. The failed attempt also removes the link,
  // so the third call can write.
  symlinkSync('/dev/full', `${file}.new`);
  prepareProfile(dataFolder, 'Default', ['second']);
  expect(read()).toBe(settings);
  prepareProfile(dataFolder, 'Default', ['second']);
  expect(read()).toContain('second');
});
