/*
 * Checks that a focus event reloads the contact folders only after enough time has passed. The new
 * folder is created through the backend, so the page can learn of it only by loading again.
 */
import { connectPageSdk, connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { expect, it, onTestFinished, vi } from 'vitest';
import { refreshOnReturn } from './refreshOnReturn.ts';

it("shows another computer's changes when the user returns after some minutes", async () => {
  const backend = await connectTestBackend();
  const { sdk } = await connectPageSdk();
  const folders = sdk.peopleSDK.getContactsFoldersRM();
  onTestFinished(folders.onUpdate(() => undefined));
  const getNames = () => folders.value.dataList.map(({ name }) => name);
  await expect.poll(getNames).toContain('Carriers');
  onTestFinished(refreshOnReturn());
  await backend.requestAs(sampleEmail, 'ContactsCreateContactFolder', {
    storageOwner: sampleEmail,
    storageType: 'corvane_mt_personalcontact',
    funcName: 'contactAddTag',
    parameters: JSON.stringify({ name: 'Tugs' }),
  });

  const countLoads = async () =>
    (await backend.control.countRequests({})).ContactsQueryContactsFolders;
  const loads = await countLoads();
  window.dispatchEvent(new Event('focus'));
  // The first focus comes right after the initial load and must not cause another one.
  expect(await countLoads()).toBe(loads);
  // Moves only the date, ten minutes ahead. Timers stay real, so the polling below still works.
  vi.setSystemTime(Date.now() + 10 * 60_000);
  onTestFinished(() => void vi.useRealTimers());
  window.dispatchEvent(new Event('focus'));
  await expect.poll(getNames).toContain('Tugs');
});
