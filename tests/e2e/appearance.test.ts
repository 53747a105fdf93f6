import { connectTestClient, sampleEmail, unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { setUpTestDesktop } from './support/desktop.ts';
import { waitForMail } from './support/mainWindow.ts';

const desktop = setUpTestDesktop();

it("shows the account's theme with its background picture", async () => {
  const { client, dispose } = connectTestClient(desktop.service, sampleEmail);
  const allSettings = JSON.stringify({ themeV5: 'seaside' });
  unwrap(await client.request('SettingGeneralUpdateSettings', { allSettings }));
  dispose();

  const { page } = await desktop.startSignedIn();
  await waitForMail(page);
  const pictureWidth = await page.evaluate(async () => {
    const picture = new Image();
    picture.src = /url\("(.*)"\)/.exec(getComputedStyle(document.body).backgroundImage)?.[1] ?? '';
    await picture.decode();
    return picture.naturalWidth;
  });
  expect(pictureWidth).toBe(1600);
});
