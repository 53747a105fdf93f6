import { renderFeature, whenFormsKept } from 'corvane-testing/feature';
import { observable } from 'corvane-utils';
import { it, onTestFinished, vi } from 'vitest';
import { useFormBackup } from './useFormBackup.ts';

it('keeps edits that were undone and made again', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const exist = observable(false);
  const content = { text: 'Berth 3 is free' };
  function Form() {
    useFormBackup({ id: 'note:new', edits: { exist }, readContent: () => content });
    return null;
  }
  const { sdk } = await renderFeature(<Form />);
  for (const hasEdits of [true, false, true]) {
    exist.setValue(hasEdits);
    await whenFormsKept(sdk, hasEdits ? [content] : []);
  }
});
