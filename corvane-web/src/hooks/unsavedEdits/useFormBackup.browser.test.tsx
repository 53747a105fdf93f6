import { renderFeature, whenFormsKept } from 'corvane-testing/feature';
import { it } from 'vitest';
import { useFormBackup } from './useFormBackup.ts';
import { type UnsavedEdits, useUnsavedEdits } from './useUnsavedEdits.ts';

it('keeps edits that were undone and made again', async () => {
  const content = { text: 'Berth 3 is free' };
  let edits: UnsavedEdits | undefined;
  function Form() {
    edits = useUnsavedEdits();
    useFormBackup({ id: 'note:new', edits, readContent: () => content });
    return null;
  }
  const { sdk } = await renderFeature(<Form />);
  for (const hasEdits of [true, false, true]) {
    if (hasEdits) edits?.mark();
    else edits?.clear();
    await whenFormsKept(sdk, hasEdits ? [content] : []);
  }
});
