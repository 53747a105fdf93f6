import { imageUploadPlaceholder } from 'corvane-component';
import { deserializeResult, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { EditorClipboardBridge } from '#common/bridge/editorClipboard.ts';
import { removeImageMarks } from '../images/imageMarks.ts';

export type CopyAction = 'cut' | 'copy';

/** Writes a selection that holds images to the clipboard, with the images embedded. */
export type CopyEditorImages = (request: {
  /** A detached copy of the selection; its images still have their display URLs. */
  selection: HTMLElement;
  root: HTMLElement;
  text: string;
  action: CopyAction;
  /** False once the user has moved on and the copy is no longer wanted. */
  isCurrent: () => boolean;
  /** Works only while the copy event is being dispatched. */
  writeSync: (html: string, text: string) => boolean;
}) => Promise<EitherResult<undefined>>;

export interface EditorClipboardHost {
  begin(): Promise<EitherResult<string>>;
  readImage(url: string): Promise<EitherResult<string>>;
  write(token: string, html: string, text: string): Promise<EitherResult<undefined>>;
}

async function callHost<T>(
  stage: keyof EditorClipboardBridge,
  call: () => Promise<EitherResult<T>>,
) {
  try {
    return await call();
  } catch (thrown) {
    return err({
      code: GlobalErrCode.EDITOR_COPY_HOST_FAILED,
      reason: `Clipboard IPC ${stage} failed`,
      cause: thrown instanceof Error ? thrown : new Error(String(thrown)),
    });
  }
}

/** Takes the `editorClipboard` namespace of the bridge. */
export function createEditorClipboardClient(bridge: EditorClipboardBridge): EditorClipboardHost {
  return {
    begin: () => callHost('begin', async () => ok(await bridge.begin())),
    readImage: (url) =>
      callHost('readImage', async () => deserializeResult(await bridge.readImage(url))),
    write: (token, html, text) =>
      callHost('write', async () => deserializeResult(await bridge.write(token, html, text))),
  };
}

/** Embeds the images of a copied selection, so that other applications can show them. */
export async function prepareImagesForCopy(
  selection: HTMLElement,
  root: HTMLElement,
  readImage: EditorClipboardHost['readImage'],
): Promise<EitherResult<undefined>> {
  const images = [...selection.querySelectorAll('img')];
  if (images.some(({ src }) => src === imageUploadPlaceholder)) {
    return err({
      code: GlobalErrCode.EDITOR_COPY_IMAGE_PENDING,
      reason: 'An image is not ready yet',
    });
  }
  // An image that is broken in the body must not stop the user from copying the text around it.
  const broken = [...root.querySelectorAll('img')].filter((it) => it.complete && !it.naturalWidth);
  const sources = new Map(broken.map(({ src }) => [src, src]));

  for (const source of selection.querySelectorAll('picture > source')) source.remove();
  for (const image of images) {
    image.removeAttribute('srcset');
    removeImageMarks(image);
    const { src } = image;
    // The URL of an image without a source is that of the page.
    if (!image.getAttribute('src') || src.startsWith('data:')) continue;
    if (!sources.has(src)) {
      const read = await readImage(src);
      if (read.isErr()) return read;
      sources.set(src, read.value);
    }
    image.src = sources.get(src) ?? src;
  }
  return ok();
}

/** The desktop's `copyEditorImages`, over the clipboard transaction of the main process. */
export function createCopyEditorImages(host: EditorClipboardHost): CopyEditorImages {
  const superseded = () =>
    err({
      code: GlobalErrCode.EDITOR_COPY_SUPERSEDED,
      reason: 'The pending editor copy is no longer current',
    });
  return async ({ selection, root, text, isCurrent }) => {
    const token = await host.begin();
    if (token.isErr()) return token;
    if (!isCurrent()) return superseded();
    const prepared = await prepareImagesForCopy(selection, root, host.readImage);
    if (prepared.isErr()) return prepared;
    if (!isCurrent()) return superseded();
    return host.write(token.value, selection.innerHTML, text);
  };
}
