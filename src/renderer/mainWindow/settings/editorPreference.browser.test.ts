/*
 * Checks how the editor preference is read from a fake storage, and that a storage that throws
 * gives an error value instead of an exception.
 */
import { expect, it } from 'vitest';
import { getDesktopEditorV2Enabled, setDesktopEditorV2Enabled } from './editorPreference.ts';

// A missing entry, null, counts as on. The comparison is exact, so 'TRUE' reads as off.
it.each([
  [null, true],
  ['true', true],
  ['false', false],
  ['TRUE', false],
])('reads the entry %j as %s', (entry, isEnabled) => {
  const storage = { getItem: () => entry, setItem: () => undefined };
  expect(getDesktopEditorV2Enabled({ storage }).value).toBe(isEnabled);
});

it('returns the failures of the storage', () => {
  const fail = () => {
    throw new Error('Access denied');
  };
  const storage = { getItem: fail, setItem: fail };
  expect(getDesktopEditorV2Enabled({ storage }).value).toMatchObject({
    code: 'DESKTOP_EDITOR_V2_STORAGE_READ_FAILED',
  });
  expect(setDesktopEditorV2Enabled({ storage, enabled: true }).value).toMatchObject({
    code: 'DESKTOP_EDITOR_V2_STORAGE_WRITE_FAILED',
  });
});
