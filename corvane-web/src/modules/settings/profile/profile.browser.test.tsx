import { unwrap } from 'corvane-testing/browser';
import { findAccessibilityFaults } from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import {
  button,
  choose,
  dialog,
  gone,
  pickRadio,
  poll,
  renderSettings,
  save,
  shown,
  text,
} from '../testing/renderSettings.tsx';
import { convertFileToUrl, cropAvatar } from './avatarImage.ts';

/** 200 × 100: red on the left, blue on the right. */
async function drawFlag() {
  const canvas = new OffscreenCanvas(200, 100);
  const context = canvas.getContext('2d');
  for (const [index, color] of ['#f00', '#00f'].entries()) {
    if (context) context.fillStyle = color;
    context?.fillRect(index * 100, 0, 100, 100);
  }
  return new File([await canvas.convertToBlob()], 'flag.png', { type: 'image/png' });
}

it('crops the turned picture, and refuses a file that is none', async () => {
  const src = unwrap(await convertFileToUrl(await drawFlag()));
  const lowerHalf = { x: 0, y: 100, width: 100, height: 100 };
  const context = new OffscreenCanvas(300, 300).getContext('2d');
  context?.drawImage(await createImageBitmap(unwrap(await cropAvatar(src, lowerHalf, 90))), 0, 0);
  expect([...(context?.getImageData(150, 150, 1, 1).data ?? [])]).toEqual([0, 0, 255, 255]);
  expect((await convertFileToUrl(new Blob(['text']))).isErr()).toBe(true);
});

it('sends the next mail with the chosen name and address, and refuses a blank name', async () => {
  const { sdk, getUserSetting } = await renderSettings('account-info');
  const name = page.getByRole('textbox', { name: 'Sender name' });
  await pickRadio('Another name');
  await expect.element(name).toHaveFocus();
  await name.fill('  ');
  await button('Save').click();
  await shown(text('Enter a name, or use the default one'));
  await name.fill(' Harbour desk ');
  await choose('Send from', 'operations@northmere.example');
  await save();
  const composer = sdk.mailSDK.createComposeNewMailRM({});
  await composer.init();
  expect(composer.value.mailData.from).toMatchObject({
    name: 'Harbour desk',
    email: 'operations@northmere.example',
  });
  composer.dispose();

  await pickRadio('Clara Whitfield (default)');
  await button('Save').click();
  await poll(() => getUserSetting().inscribedName).toBe('');
});

it('uploads a cropped picture', async () => {
  const { getUserSetting } = await renderSettings('account-info');
  const files = new DataTransfer();
  files.items.add(await drawFlag());
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementationOnce(function (
    this: HTMLInputElement,
  ) {
    this.files = files.files;
    this.dispatchEvent(new Event('change'));
  });
  await button('Change picture…').click();
  await button('Rotate').click();
  expect(await findAccessibilityFaults('[role="dialog"] form')).toEqual([]);
  await button('Save', dialog()).click();
  await gone(dialog());
  expect(getUserSetting().avatarAddr).toMatch(/^avatar/);
  await shown(page.getByRole('img', { name: 'Medium' }));
});
