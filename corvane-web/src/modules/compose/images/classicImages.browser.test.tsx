import { renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { CompactComposePage } from '../index.ts';

const undo = '{Control>}z{/Control}';
const redo = '{Control>}y{/Control}';

it('uploads pasted pictures in the classic editor, and undoes what was typed around them', async () => {
  const features = { editorV2: { enable: false, toggle: () => expect.unreachable() } };
  const feature = await renderFeature(<div />, { features });
  const composer = feature.sdk.mailSDK.createComposeNewMailRM({
    to: [],
    body: { content: '<div>See </div>', contentType: 'html' },
  });
  feature.rerender(
    <div style={{ width: 1000, height: 680 }}>
      <CompactComposePage composer={composer} onClose={() => undefined} />
    </div>,
  );
  const frame = page.getByTitle('Message body');
  await expect.element(frame).toBeVisible();
  const view = (frame.element() as HTMLIFrameElement).contentWindow as Window & typeof globalThis;
  const { body } = view.document;
  const sources = () => [...body.querySelectorAll('img')].map(({ src }) => src);
  const areUploaded = () => sources().every((src) => !src.startsWith('data:'));

  const canvas = document.createElement('canvas');
  const paste = async (fill: (data: DataTransfer) => void) => {
    // What the browser passes to a frame belongs to the frame.
    const clipboardData = new view.DataTransfer();
    fill(clipboardData);
    const event = { clipboardData, bubbles: true, cancelable: true };
    body.dispatchEvent(new view.ClipboardEvent('paste', event));
  };
  const type = async (text: string) => {
    await userEvent.keyboard(text);
    // Typing becomes a step in its first pause.
    await new Promise((resolve) => setTimeout(resolve, 400));
  };

  await frame.click();
  await type('one ');
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
  const screenshot = new view.File([picture ?? ''], 'image.png', { type: 'image/png' });
  await paste((data) => data.items.add(screenshot));
  await expect.poll(() => sources().length).toBe(1);
  await expect.poll(areUploaded).toBe(true);
  await type('two ');

  canvas.width = 20;
  const html = `three <img src="${canvas.toDataURL()}"> four `;
  await paste((data) => data.setData('text/html', html));
  await expect.poll(() => sources().length).toBe(2);
  await expect.poll(areUploaded).toBe(true);
  await type('five ');

  const text = () => body.textContent.replace(/\s+/g, ' ').trim();
  const whole = text();
  for (const [left, pictures] of [
    [['one', 'two', 'three', 'four'], 2],
    [['one', 'two'], 1],
    [['one'], 1],
    [['one'], 0],
    [[], 0],
  ] as const) {
    await userEvent.keyboard(undo);
    await expect.poll(areUploaded).toBe(true);
    expect(text().match(/one|two|three|four|five/g) ?? []).toEqual(left);
    expect(sources()).toHaveLength(pictures);
  }
  await userEvent.keyboard(redo + redo + redo + redo + redo);
  expect(text()).toBe(whole);
  await expect.poll(areUploaded).toBe(true);
});
