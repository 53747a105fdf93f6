import { err, ok } from 'corvane-err-utils';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  button,
  createHeldUploader,
  createPicture,
  inputMethod,
  menuItem,
  renderEditor,
  shownText,
} from '../testing/renderEditor.tsx';

const fileInput = (selector: string) =>
  document.querySelector(`input[type="file"]${selector}`) ?? expect.unreachable();
const sourcesIn = (root: ParentNode) => [...root.querySelectorAll('img')].map(({ src }) => src);
const previewPattern = expect.stringMatching(/^data:.{200}/);

it('previews pictures at once and uploads them in order, without moving the caret', async () => {
  const uploader = createHeldUploader();
  const [a, b, c] = await Promise.all([createPicture(120), createPicture(130), createPicture(140)]);
  const { root, body, select, text, handle, element } = await renderEditor(
    '<div>start end</div>',
    uploader,
  );
  select('start', 'end');
  await userEvent.upload(fileInput('[multiple]'), [a.file, b.file, c.file]);
  await expect
    .poll(() => sourcesIn(root))
    .toEqual([previewPattern, previewPattern, previewPattern]);
  const settled = handle.waitForPendingUploads().then(body);

  await element('img', 1).click();
  await page.getByRole('combobox', { name: 'Picture size' }).click();
  await menuItem('Medium').click();

  select(' end', 'start');
  await userEvent.keyboard('x');
  await uploader.finish(0, a.url);
  await expect.poll(() => sourcesIn(root)[0]).toBe(a.url);
  await userEvent.keyboard('y');
  await inputMethod.compose('ni');
  await uploader.finish(1, b.url);
  await inputMethod.compose('nihao');
  await inputMethod.commit('你好');
  await uploader.finish(2, undefined);

  const sent = await settled;
  expect(sourcesIn(sent)).toEqual([a.url, b.url, previewPattern]);
  expect(sent.querySelectorAll('img')[1]?.style.width).toBe('65px');
  expect(sent.innerHTML).not.toContain('pending');
  await userEvent.keyboard('z');
  expect(text()).toBe('startxy你好z end');
});

const pasteInto = (root: HTMLElement, fill: (data: DataTransfer) => void) => {
  const clipboardData = new DataTransfer();
  fill(clipboardData);
  const event = { clipboardData, bubbles: true, cancelable: true };
  root.dispatchEvent(new ClipboardEvent('paste', event));
};

it('pastes all pictures that were copied as files, but a picture of a text as the text', async () => {
  const pictures = await Promise.all([120, 130, 140].map((width) => createPicture(width)));
  const { root, select, text, handle } = await renderEditor('<div>see all</div>');
  const widths = () => [...root.querySelectorAll('img')].map(({ naturalWidth }) => naturalWidth);
  select('all');
  pasteInto(root, ({ items }) => {
    for (const { file } of pictures) items.add(file);
    // The browser's copy of a bitmap that is offered beside its file.
    items.add(new File([pictures[0]?.file ?? ''], 'image.png', { type: 'image/png' }));
  });
  // The user goes on writing before they have been read.
  document.execCommand('insertText', false, ':');
  await handle.waitForPendingUploads();
  await expect.poll(widths).toEqual([120, 130, 140]);
  expect(root.querySelector('img')?.style.maxWidth).toBe('100%');
  expect(root.querySelectorAll('img')[2]?.nextSibling?.textContent).toBe(':');

  pasteInto(root, (data) => {
    data.setData('text/plain', 'cells');
    for (const { file } of pictures) data.items.add(file);
  });
  await handle.waitForPendingUploads();
  expect([text(), widths()]).toEqual(['see :cells', [120, 130, 140]]);
});

it('says that the pictures of a word processor are missing, and leaves no frames', async () => {
  const { url } = await createPicture();
  const { body, root, select, text, handle } = await renderEditor('<div>a</div>');
  select('a', 'end');
  pasteInto(root, (data) => {
    data.setData('text/plain', 'bc');
    data.setData('text/html', `b<img src="file:///tmp/1.png" width="90">c<img src="${url}">`);
  });
  await handle.waitForPendingUploads();
  await expect.element(shownText("Some pictures couldn't be pasted")).toBeVisible();
  expect([text(), sourcesIn(body())]).toEqual(['abc', [url]]);
});

it('completes a placeholder that redo brings back', async () => {
  const { file, url } = await createPicture();
  const { body, handle, insertImageFiles } = await renderEditor('<div>text</div>', {
    uploadImage: async () => url,
  });
  insertImageFiles([file]);
  await handle.waitForPendingUploads();
  await button('Undo').click();
  expect(sourcesIn(body())).toEqual([]);
  await button('Redo').click();
  expect(sourcesIn(body())).toEqual([url]);
});

it('takes a pasted picture back in one step, however often its source has changed', async () => {
  const { file, url } = await createPicture();
  const editor = await renderEditor('<div>text</div>');
  const { body, text, root, select, handle } = editor;
  select('text', 'end');
  await userEvent.keyboard('!');
  pasteInto(root, ({ items }) => void items.add(file));
  await handle.waitForPendingUploads();
  // The page uploads it.
  await editor.updateImages(
    () => true,
    (image) => {
      image.src = url;
    },
  );
  await userEvent.keyboard('?');
  const undo = () => userEvent.keyboard('{Control>}z{/Control}');
  await undo();
  expect([text(), sourcesIn(body())]).toEqual(['text!', [url]]);
  await undo();
  expect([text(), sourcesIn(body())]).toEqual(['text!', []]);
  await userEvent.keyboard('{Control>}yy{/Control}');
  expect([text(), sourcesIn(body())]).toEqual(['text!?', [url]]);
});

it('explains a broken or huge picture and leaves the text alone', async () => {
  const { body, text, select, handle, insertImageFiles } = await renderEditor('<div>text</div>');
  select('te', 'end');
  insertImageFiles([
    new File(['not a picture'], 'broken.png', { type: 'image/png' }),
    new File([new Uint8Array(31 * 1024 * 1024)], 'huge.png', { type: 'image/png' }),
  ]);
  await handle.waitForPendingUploads();
  await expect.element(shownText('“broken.png” is damaged')).toBeVisible();
  await expect.element(shownText('“huge.png” is larger than 30 MB')).toBeVisible();
  expect([text(), sourcesIn(body())]).toEqual(['text', []]);
});

it('goes on behind pictures that have not loaded, also right above a horizontal line', async () => {
  const { root, editor, html, insertHtml } = await renderEditor('<hr>');
  const range = new Range();
  range.setStart(root, 0);
  editor.focus();
  editor.setDOMSelection({ type: 'range', range, isReverted: false });
  for (const name of ['a', 'b']) insertHtml(`<img src="https://example.test/${name}.gif">`);
  await userEvent.keyboard('text');
  expect(html()).toMatch(/a\.gif.*b\.gif.*text.*<hr>/);
});

it('inserts a loaded picture beside the selection, and nothing when the loader fails', async () => {
  const { url } = await createPicture();
  const { body, text, select, insertImage } = await renderEditor('<div>keep this</div>');
  select('this');
  expect((await insertImage(async () => err({ code: 'no', reason: 'No' }))).isErr()).toBe(true);
  expect(sourcesIn(body())).toEqual([]);
  await expect.element(button('Undo')).toBeDisabled();

  select('this');
  await insertImage(async () => ok(url));
  expect([text(), sourcesIn(body())]).toEqual(['keep this', [url]]);
  await button('Undo').click();
  expect([text(), sourcesIn(body())]).toEqual(['keep this', []]);
});

it('replaces a picture at the width it has by then, while the user types beside it', async () => {
  const uploader = createHeldUploader();
  const [old, tall] = await Promise.all([createPicture(200, 100), createPicture(50, 100)]);
  const { body, text, select, handle, element } = await renderEditor(
    `<div>a<img src="${old.url}">b c</div>`,
    uploader,
  );
  await element('img').click();
  await userEvent.upload(fileInput(':not([multiple])'), tall.file);
  await page.getByRole('combobox', { name: 'Picture size' }).click();
  await menuItem('Medium').click();
  select('b', 'end');
  await userEvent.keyboard('1');
  await uploader.finish(0, tall.url);
  await handle.waitForPendingUploads();
  await userEvent.keyboard('2');
  expect(body().querySelector('img')).toMatchObject({ src: tall.url, width: 100, height: 200 });
  expect(text()).toBe('ab12 c');
});

it('resizes by a corner, moves by dragging and deletes', async () => {
  const { url } = await createPicture(200, 100);
  const { body, element } = await renderEditor(
    `<div>first</div><ul><li><img src="${url}"></li></ul><p>last</p>`,
  );
  await element('img').click();
  await userEvent.dragAndDrop(page.getByTestId('image-resize-se'), element('img'));
  await expect.poll(() => body().querySelector('img')?.width).toBeLessThan(110);

  await userEvent.dragAndDrop(element('img'), element('p'));
  await expect.poll(() => body().querySelector('p > img, p > * > img')).not.toBeNull();
  expect(sourcesIn(body())).toEqual([url]);
  await button('Undo').click();

  await element('li img').click();
  await button('Delete picture').click();
  await userEvent.keyboard('x');
  expect(sourcesIn(body())).toEqual([]);
  expect(body().textContent).toMatch(/^first.*last$/);
  expect(body().textContent).toContain('x');
});

it('docks the quick toolbar on a picture that scrolls out, and hides it with the picture', async () => {
  const { url } = await createPicture(300, 400);
  const { root, element } = await renderEditor(`<img src="${url}">${'<p>line</p>'.repeat(40)}`);
  const area = root.parentElement ?? expect.unreachable();
  const toolbar = page.getByRole('toolbar', { name: 'Picture' });
  await element('img').click();
  area.scrollTop = 200;
  await expect
    .poll(() => toolbar.element().getBoundingClientRect().top - area.getBoundingClientRect().top)
    .toBe(4);
  area.scrollTop = 600;
  await expect.element(toolbar).not.toBeInTheDocument();
  area.scrollTop = 0;
  await expect.element(toolbar).toBeVisible();
});
