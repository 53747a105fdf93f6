/*
 * Runs the picture features of the editor in a real browser, from pasting and uploading to the
 * bar, the handles and the undo history. `openEditor` replaces the upload service with promises
 * that a test settles itself, and so decides when and how each upload ends. The tests then compare
 * the sources and sizes in the document with what the user should see. Pictures are mostly looked
 * up again after an undo, since it may put other elements in their place.
 */
import { mouse, pointIn } from 'corvane-testing/device';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Deferred } from '../../deferred/Deferred.ts';
import type { RavelinEditorConfig } from '../core/RavelinEditor.ts';
import '../../styles/index.css';
import { createTestEditor } from '../testing/createTestEditor.ts';
import { scaleImage } from './imageCommands.ts';

/**
 * Twice as wide as high, so the sizes expected below follow from 100 by 50.
 */
const picture =
  'data:image/svg+xml,%3Csvg xmlns="http://www.w3.org/2000/svg" width="100" height="50"/%3E';

/**
 * The `|` stands for the caret and is not part of the text. The uploader arguments come after
 * `config`, so a test can't override them.
 */
function openEditor(config: Partial<RavelinEditorConfig> = {}) {
  const uploads: Deferred<unknown>[] = [];
  const { editor } = createTestEditor('<div>See | here</div>', {
    ...config,
    cfg_image_uploader_args: {
      cfg_processsor_list: [
        () => {
          // Stays pending until a test settles it. The index in `uploads` is the order in which
          // the uploads started.
          const upload = new Deferred<unknown>();
          uploads.push(upload);
          return upload;
        },
      ],
    },
  });
  // What a host does.
  editor.on('InsertUploadImage', (result) => {
    // Inside `insertInPlaceOf` this changes the source of the waiting picture. Otherwise it
    // inserts a new one.
    editor.execCommand('insertimage', (result as { tempUrl: string }).tempUrl);
  });
  const sources = () => [...editor.getBody().querySelectorAll('img')].map(({ src }) => src);
  return { editor, uploads, sources };
}

test('a pasted picture shows at once, and survives a failed upload', async () => {
  const { editor, uploads, sources } = openEditor();
  const data = 'data:image/png;base64,AAAA';
  const clipboardData = new DataTransfer();
  for (const name of ['a', 'b', 'c', 'd']) {
    // The last byte runs from 0 to 3, so each file gets a data URL of its own. That of `a` has
    // three zero bytes, which are `AAAA` in base64.
    const content = Uint8Array.of(0, 0, name.charCodeAt(0) - 97);
    clipboardData.items.add(new File([content], `${name}.png`, { type: 'image/png' }));
  }
  editor.getBody().dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }));
  // Before they are read, so that the next words stand behind them.
  expect(sources()).toHaveLength(4);
  await vi.waitFor(() => expect(sources()[0]).toBe(data));
  const [, second, third, fourth] = sources();

  // The user goes on writing meanwhile.
  const text = editor.getBody().firstChild?.firstChild as Text;
  // Away from the pictures, so that a replacement that moved the caret would be noticed below.
  editor.selection.getRange().setStart(text, 1).collapse(true).select();
  const settle = async (index: number, finish: (upload: Deferred<unknown>) => void) => {
    // An upload need not have started when the test gets here.
    await vi.waitFor(() => expect(uploads[index]).toBeDefined());
    finish(uploads[index] as Deferred<unknown>);
  };
  // Four outcomes: the first picture gets the address of the service, the second and third keep
  // their data, and the fourth disappears.
  await settle(0, (upload) => upload.resolve({ fileName: 'a', tempUrl: 'http://localhost/a' }));
  await settle(1, (upload) => upload.resolve({ tempUrl: '', localDataUrl: second }));
  await settle(2, (upload) => upload.reject({ reason: 'NETWORK_REJECT' }));
  // The service has refused the last one.
  await settle(3, (upload) => upload.resolve(undefined));
  // Without this, three remaining pictures would not prove that one was removed.
  expect(fourth).toBeDefined();
  expect(sources()).toEqual(['http://localhost/a', second, third]);
  expect(editor.selection.getRange()).toMatchObject({ startContainer: text, startOffset: 1 });
  // The replacement is no step of its own, also not when it is repeated after an undo.
  editor.execCommand('inserthtml', '!');
  editor.execCommand('undo');
  await vi.waitFor(() => expect(sources()).toEqual(['http://localhost/a', second, third]));
  // The first undo took back the `!`, this one the whole paste. The two spaces left are those on
  // either side of the caret.
  editor.execCommand('undo');
  expect(editor.getBody().textContent).toBe('See  here');
  expect(sources()).toEqual([]);
  editor.execCommand('redo');
  await vi.waitFor(() => expect(sources()).toEqual(['http://localhost/a', second, third]));
  editor.execCommand('redo');
  expect(editor.getBody().textContent).toContain('!');
});

test('a picture that the service has refused can be pasted again', async () => {
  const { editor, uploads, sources } = openEditor();
  // The same file twice, first refused and then accepted.
  for (const result of [undefined, { tempUrl: 'http://localhost/a' }]) {
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File(['a'], 'a.png', { type: 'image/png' }));
    const event = new ClipboardEvent('paste', { clipboardData, cancelable: true });
    editor.getBody().dispatchEvent(event);
    // The second paste has to start an upload of its own. If the refusal were remembered, the
    // count would stay at 1.
    await vi.waitFor(() => expect(uploads).toHaveLength(result ? 2 : 1));
    uploads.at(-1)?.resolve(result);
    await vi.waitFor(() => expect(sources()).toEqual(result ? [result.tempUrl] : []));
  }
});

test('the bar above a picture changes its size and removes it', async () => {
  const { editor } = openEditor();
  editor.execCommand('insertimage', picture);
  const image = editor.getBody().querySelector('img') as HTMLImageElement;
  // Zooming starts from the size on the screen, which is not known before the picture has loaded.
  await image.decode();
  image.click();
  const press = (command: string) =>
    editor.getEditorContainer().querySelector<HTMLElement>(`[_clk=${command}]`)?.click();
  const size = () => [image.getAttribute('width'), image.getAttribute('height')];
  press('zoomin');
  // One step is a factor of 1.2: 100 becomes 120 and 50 becomes 60.
  expect(size()).toEqual(['120', '60']);
  const width = editor.getEditorContainer().querySelector('input[name=width]') as HTMLInputElement;
  expect(width.value).toBe('120');
  width.value = '60';
  // Setting `value` from a script fires no event. Only the width is given, and the height follows
  // as 30.
  width.dispatchEvent(new Event('change', { bubbles: true }));
  expect(size()).toEqual(['60', '30']);
  press('restore');
  expect(size()).toEqual([null, null]);
  press('remove');
  expect(editor.getBody().querySelector('img')).toBeNull();
  expect(editor.getEditorContainer().querySelector('.e_quick_image')).toBeNull();
  editor.execCommand('undo');
  expect(editor.getBody().querySelector('img')).not.toBeNull();
});

test.each(['Delete', 'Backspace'])(
  '%s removes the clicked picture, not the text at the caret',
  async (key) => {
    const { editor } = openEditor();
    editor.execCommand('inserthtml', `The price is 1200<img src='${picture}'>`);
    const [image] = editor.getBody().querySelectorAll('img');
    const text = image?.previousSibling as Text;
    // The text has at least 17 characters, so there are some on both sides of offset 16, and
    // either key would change it if the old caret still counted.
    editor.selection.getRange().setStart(text, 16).collapse(true).select(true);
    image?.click();
    await userEvent.keyboard(`{${key}}`);
    // `\s` also matches a no-break space, which an editor may put beside an inserted element.
    expect(editor.getBody().textContent).toMatch(/^See The price is 1200\shere$/);
    expect(editor.getBody().querySelector('img')).toBeNull();
    editor.execCommand('undo');
    expect(editor.getBody().querySelector('img')).not.toBeNull();
  },
);

test('turns a picture of a server, which has to be read first, and reports a failure', async () => {
  const read = vi.fn(async () => picture);
  const { editor } = openEditor({ cfg_image_rotatable: true, cfg_read_image_func: read });
  // Shown at 80 by 40, while the picture that `read` returns is 100 by 50. The two sizes tell the
  // shown one from the real one below.
  editor.execCommand('inserthtml', '<img src="http://localhost:1/a.png" width="80" height="40">');
  const image = editor.getBody().querySelector('img') as HTMLImageElement;
  image.dataset.uploaded = '1';
  image.click();
  const press = (command: string) =>
    editor.getEditorContainer().querySelector<HTMLElement>(`[_clk=${command}]`)?.click();
  press('rotateleft');
  await expect.poll(() => image.src).toMatch(/^data:image\/png/);
  expect(read).toHaveBeenCalledWith('http://localhost:1/a.png');
  // A quarter turn swaps the shown sides, and the notes in `dataset` are dropped, as they belonged
  // to the old source.
  expect(image).toMatchObject({ width: 40, height: 80, dataset: {} });
  await image.decode();
  // The canvas takes the full size of what was read, with its sides swapped, not the 80 by 40
  // shown.
  expect([image.naturalWidth, image.naturalHeight]).toEqual([50, 100]);
  const shownWidth = editor.getEditorContainer().querySelector<HTMLInputElement>('[name=width]');
  expect(shownWidth?.value).toBe('40');
  editor.execCommand('undo');
  expect(editor.getBody().querySelector('img')?.src).toBe('http://localhost:1/a.png');

  editor.getBody().querySelector('img')?.click();
  // From here on reading fails, so the turn ends in the error tip.
  read.mockRejectedValue(new Error());
  press('rotateright');
  const notice = () => document.querySelector('.e_title_tips_error');
  await expect.poll(() => notice()?.textContent).toMatch(/rotated/);
  // Keeps the notice from showing up in a later test.
  notice()?.remove();
});

test('the handles of a clicked picture change its size, and the corner keeps the proportions', async () => {
  const { editor } = openEditor();
  editor.getIframe().style.cssText = 'width: 600px; height: 400px; border: 0';
  editor.execCommand('insertimage', picture);
  const image = editor.getBody().querySelector('img') as HTMLImageElement;
  await image.decode();
  image.click();
  const find = (side: string) =>
    editor.getEditorContainer().querySelector(`.e_img_resize_${side}`) as HTMLElement;
  const drag = async (side: string, x: number, y: number) => {
    const from = pointIn(find(side));
    await mouse.drag(from, { x: from.x + x / 2, y: from.y }, { x: from.x + x, y: from.y + y });
    return [image.width, image.height];
  };
  // The corner moves only sideways, yet the height grows by the same factor: 150 / 100 × 50 = 75.
  expect(await drag('es', 50, 0)).toEqual([150, 75]);
  // The lower handle changes the height alone, from 75 to 100. Each drag is an undo level, hence
  // the two undos.
  expect(await drag('s', 0, 25)).toEqual([150, 100]);
  editor.execCommand('undo');
  editor.execCommand('undo');
  const restored = editor.getBody().querySelector('img');
  expect([restored?.width, restored?.height]).toEqual([100, 50]);
  expect(find('box').checkVisibility()).toBe(false);
});

test('a picture that is uploaded while the HTML source is edited is no data afterwards', async () => {
  const { editor, uploads, sources } = openEditor();
  editor.fire('PasteImages', [new File(['a'], 'a.png', { type: 'image/png' })]);
  await vi.waitFor(() => expect(uploads).toHaveLength(1));
  editor.execCommand('source');
  // Ends while the document is open as text in the textarea, so the new address has to reach the
  // picture after the return.
  uploads[0]?.resolve({ fileName: 'a', tempUrl: 'http://localhost/a' });
  const source = editor.getBodyHolder().querySelector('textarea') as HTMLTextAreaElement;
  source.value = source.value.replace('See', 'Look');
  editor.fire('CloseSource');
  expect(editor.getBody().textContent).toContain('Look');
  await vi.waitFor(() => expect(sources()).toEqual(['http://localhost/a']));
});

test('a picture never shrinks to nothing', () => {
  const image = new Image(100, 50);
  // Outside the document its measured size would be 0, and scaling would start from that.
  document.body.append(image);
  scaleImage(image);
  // 100 / 1.2 is 83.3 and 50 / 1.2 is 41.7, and both are cut, not rounded.
  expect([image.width, image.height]).toEqual([83, 41]);
  image.height = 1;
  scaleImage(image);
  // 1 / 1.2 would be cut to 0, but `setImageSize` stops at 1.
  expect(image.height).toBe(1);
  image.remove();
});
