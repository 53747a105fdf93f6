/*
 * Runs the dialog and the trigger in a real browser, with real timers, so the start of an upload
 * and the preview are waited for. `choose` stands in for the system's file dialog, and
 * `openDialog` collects a deferred for each upload along with the results that the dialog fires.
 * Once a deferred is settled, its effects are expected at once.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import { fileUploadComboTpl } from '../templates/controls.ts';
import { ImageUploadDialog } from './ImageUploadDialog.ts';
import type { QueuedFile, UploadFile } from './QueuedFile.ts';
import { UploadTrigger } from './UploadTrigger.ts';

beforeEach(() => document.body.replaceChildren());

const find = (selector: string) => domUtils.find(document, selector) as HTMLElement;

/** What the file dialog does. */
function choose(...files: File[]): void {
  // Looked up for each choice, since the trigger replaces its input. Used inputs in the hidden
  // forms come later in the document, so the first match is the fresh one.
  const input = find('input[type=file]') as HTMLInputElement;
  const transfer = new DataTransfer();
  for (const file of files) transfer.items.add(file);
  input.files = transfer.files;
  // Setting `files` from a script fires no event, so it is sent by hand.
  input.dispatchEvent(new Event('change'));
}

const image = (name: string, size = 4) => new File([new Uint8Array(size)], name);

function openDialog() {
  const uploads: Deferred<string>[] = [];
  const dialog = new ImageUploadDialog({
    cfg_animation: 0,
    cfg_component: {
      args: {
        cfg_uploader_args: {
          cfg_single_upload: 0,
          cfg_processsor_list: [
            (bean: QueuedFile) => {
              const upload = new Deferred<string>();
              uploads.push(upload);
              // The result is the file's name, whatever value the test resolves with.
              return upload.then(() => bean.getFileName());
            },
          ],
        },
      },
    },
  });
  const results: unknown[] = [];
  // One listener for both events keeps their order in a single list.
  dialog.on('UploadImageSuccess UploadImageError', (result) => results.push(result));
  dialog.show();
  return { dialog, uploads, results };
}

test('previews an image, uploads it on OK, and closes only when that is done', async () => {
  const { dialog, uploads, results } = openDialog();
  choose(image('old.png'));
  choose(image('new.png'));
  expect(find('.file_upload_name').textContent).toBe('new.png');
  await vi.waitFor(() => expect(find('.img_upload_preview').style.backgroundImage).toMatch(/^url/));

  await userEvent.click(find('[_clk=ok]'));
  // The upload starts at the controller's next tick, up to 200 ms after the click.
  await vi.waitFor(() => expect(uploads).toHaveLength(1));
  uploads[0]?.progress(0.5);
  expect(domUtils.isShown(find('[_load_t]'))).toBe(true);
  // Both ways to close are tried while the upload is under way, and neither may work.
  find('[_clk=cancel]').click();
  await userEvent.keyboard('{Escape}');
  expect(dialog.isShown()).toBe(true);
  uploads[0]?.resolve('');
  expect(results).toEqual(['new.png']);
  expect(domUtils.isShown(find('[_load_t]'))).toBe(false);
  await userEvent.click(find('[_clk=cancel]'));
  expect(dialog.isShown()).toBe(false);
});

test('OK tries again what has failed', async () => {
  const { uploads, results } = openDialog();
  choose(image('a.png'));
  await userEvent.click(find('[_clk=ok]'));
  await vi.waitFor(() => expect(uploads).toHaveLength(1));
  uploads[0]?.reject('offline');
  await userEvent.click(find('[_clk=ok]'));
  await vi.waitFor(() => expect(uploads).toHaveLength(2));
  // This progress belongs to the new bean that the second OK made, which shows that the indicator
  // follows the retry.
  uploads[1]?.progress(0.5);
  expect(domUtils.isShown(find('[_load_t]'))).toBe(true);
  uploads[1]?.resolve('');
  expect(results).toEqual(['offline', 'a.png']);
});

test('images that are chosen together all arrive, and too large ones have no preview', async () => {
  const { uploads, results } = openDialog();
  // The first file has 11,534,336 bytes, which is over the preview limit. Only the first of the
  // chosen files is previewed, so there is one error.
  choose(image('a.png', 11 * 1024 * 1024), image('b.gif'), image('c.jpg'));
  expect(results).toEqual([
    { reason: 'IMAGE_SIZE_LIMIT_REJECT', msg: 'This picture is too large for a preview' },
  ]);
  await userEvent.click(find('[_clk=ok]'));
  // The next upload appears only after the one before has settled, so the count grows by one each
  // time.
  for (const count of [1, 2, 3]) {
    await vi.waitFor(() => expect(uploads).toHaveLength(count));
    uploads[count - 1]?.resolve('');
  }
  // The first entry is the preview error. It did not keep `a.png` from being uploaded.
  expect(results.slice(1)).toEqual(['a.png', 'b.gif', 'c.jpg']);
});

test('the same file can be chosen twice, also where it is passed on as a form', async () => {
  // `HTML5` passes on the files; any other mode takes the path with the hidden form.
  for (const cfg_upload_mode of ['HTML5', 'FORM']) {
    document.body.replaceChildren();
    const trigger = new UploadTrigger({
      cfg_dom_node: domUtils.append(document.body, fileUploadComboTpl()),
      cfg_accept_type: 'image/*',
      cfg_upload_mode,
    });
    const events: string[] = [];
    trigger.on('FileDialogComplete', () => events.push('complete'));
    trigger.on('ChangeFile', (files: ArrayLike<UploadFile>) => {
      events.push(...Array.from(files, ({ name }) => name));
    });
    choose(image('a.png'));
    choose(image('a.png'));
    expect(events).toEqual(['complete', 'a.png', 'complete', 'a.png']);
    // By now the input has been replaced twice and still has the attribute, which was set before
    // its HTML was saved.
    expect((find('input[type=file]') as HTMLInputElement).accept).toBe('image/*');
  }
});
