import { colleagueEmail, sampleEmail } from 'corvane-testing/browser';
import { renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { PrefetchCompose } from '../index.ts';

it('inserts the styles of a new mail before the first one opens', async () => {
  const hasStyles = () =>
    [...document.styleSheets].some(({ ownerNode }) =>
      ownerNode?.textContent?.includes('.ant-btn{'),
    );
  const { rerender } = await renderFeature(null);
  expect(hasStyles()).toBe(false);
  await rerender(<PrefetchCompose />);
  await expect.poll(hasStyles).toBe(true);
});

it('loads the signatures of all accounts before the first mail opens', async () => {
  const { backend } = await renderFeature(<PrefetchCompose />, {
    accounts: [sampleEmail, colleagueEmail],
  });
  await expect
    .poll(async () => (await backend.control.countRequests({})).SettingGeneralGetSignatureExtList)
    .toBe(2);
});
