import { expect, it } from 'vitest';
import { renderSettings, save, toggle } from '../testing/renderSettings.tsx';

it('switches the clarity check off, and keeps the others', async () => {
  const { sdk } = await renderSettings('proofreading', {
    features: { enableEditorProofreading: true },
  });
  await toggle('Check clarity').click();
  await save();
  const { editorProofreadingSettings } = sdk.settingsSDK.settingsV2.peek([
    'editorProofreadingSettings',
  ]) ?? { editorProofreadingSettings: undefined };
  expect(JSON.parse(editorProofreadingSettings ?? '{}')).toEqual({
    en_US: {
      grammarChecker: { enabled: true, autoCorrect: true },
      clarityChecker: { enabled: false },
    },
  });
});
