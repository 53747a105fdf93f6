/*
 * Tests that unusable stored text yields defaults, that partial updates are merged, and that a
 * failed read prevents the write. The update tests use a test SDK's store, disposed of by `await
 * using` when each test ends.
 */
import { err } from 'corvane-err-utils';
import { startTestSdk, unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import {
  readEditorProofreadingSettings,
  updateEditorProofreadingSettings,
} from './editorProofreadingSettings.ts';

// The last case is a valid object, but 7 is no object for `grammarChecker`, so the whole "en_US"
// entry falls back.
it.each([undefined, '', 'no JSON', '[1]', '"text"', '{"en_US":{"grammarChecker":7}}'])(
  'has defaults for the stored text %j',
  (stored) => {
    expect(readEditorProofreadingSettings(stored).en_US).toEqual({
      grammarChecker: { enabled: true, autoCorrect: true },
      clarityChecker: { enabled: true },
    });
  },
);

it('changes only the given fields, and keeps other languages', async () => {
  await using test = await startTestSdk();
  const store = test.sdk.settingsSDK.settingsV2;
  // The array and `tone` are unknown to the schema, and both must survive.
  const stored = { fr_FR: [1], en_US: { tone: 'calm', grammarChecker: { autoCorrect: false } } };
  await store.update({ editorProofreadingSettings: JSON.stringify(stored) });

  // Both start without waiting for each other. If they also read at the same time, the later write
  // would undo the earlier one.
  const results = await Promise.all([
    updateEditorProofreadingSettings(store, { grammarChecker: { enabled: false } }),
    updateEditorProofreadingSettings(store, { clarityChecker: { enabled: false } }),
  ]);
  expect(results.every((result) => result.isOk())).toBe(true);
  const saved = unwrap(await store.get(['editorProofreadingSettings']));
  expect(JSON.parse(saved.editorProofreadingSettings ?? '')).toEqual({
    fr_FR: [1],
    en_US: {
      tone: 'calm',
      grammarChecker: { enabled: false, autoCorrect: false },
      clarityChecker: { enabled: false },
    },
  });
});

it('writes nothing when the stored settings could not be read', async () => {
  await using test = await startTestSdk();
  const store = test.sdk.settingsSDK.settingsV2;
  test.interceptNext('SettingsV2GetSettings', async () =>
    err({ code: 'http:503', reason: 'Down' }),
  );
  const result = await updateEditorProofreadingSettings(store, {
    clarityChecker: { enabled: false },
  });
  expect(result.isErr()).toBe(true);
  // The error alone wouldn't prove that the stored text was left as it was.
  expect(test.sent('SettingsV2UpdateSettings')).toEqual([]);
});
