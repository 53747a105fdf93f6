import { err, GlobalErrCode } from 'corvane-err-utils';
import type { TestBackend } from 'corvane-testing/browser';
import { renderFeature, whenFormsKept } from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { useFormBackup } from './useFormBackup.ts';
import { type UnsavedEdits, useUnsavedEdits } from './useUnsavedEdits.ts';

const content = { text: 'Berth 3 is free' };

async function renderForm({
  backend,
  kept = content,
}: {
  backend?: TestBackend;
  kept?: object;
} = {}) {
  let edits: UnsavedEdits | undefined;
  const restore = vi.fn(() => edits?.mark());
  function Form() {
    edits = useUnsavedEdits();
    useFormBackup({ id: 'note:new', edits, readContent: () => kept, restore });
    return null;
  }
  return { ...(await renderFeature(<Form />, { backend })), edits, restore };
}

it('keeps edits that were undone and made again', async () => {
  const { sdk, edits } = await renderForm();
  for (const hasEdits of [true, false, true]) {
    if (hasEdits) edits?.mark();
    else edits?.clear();
    await whenFormsKept(sdk, hasEdits ? [content] : []);
  }
});

it('tries again after a failed write, without another edit', async () => {
  const { sdk, edits } = await renderForm();
  const storage = await sdk.deps.getFormBackupStorage();
  const code = GlobalErrCode.INDEXEDDB_DRAFT_STORAGE_OPERATION_FAILED;
  const set = vi.spyOn(storage, 'set').mockResolvedValueOnce(err({ code, reason: 'Disk full' }));
  edits?.mark();
  await whenFormsKept(sdk, [content]);
  expect(set).toHaveBeenCalledTimes(2);
});

it('leaves a form alone if the one that ended had no changes', async () => {
  const { backend, sdk, edits, close } = await renderForm({ kept: {} });
  edits?.mark();
  await whenFormsKept(sdk, [{}]);
  close();
  const next = await renderForm({ backend });
  await whenFormsKept(next.sdk, []);
  expect(next.restore).not.toHaveBeenCalled();
});
