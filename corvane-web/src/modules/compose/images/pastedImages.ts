import { imageUploadPlaceholder } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import type { FeatureSet } from '#web/hooks/index.ts';
import { replacedImageKey, type UploadImage, uploadedImageKey } from '#web/modules/editor/index.ts';
import type { BodyImage, BodyInstance } from '#web/service/bodyEditor/index.ts';

/**
 * What became of a pasted source. Formatting rebuilds image elements, so each image is found again by a
 * mark value of its own.
 */
export interface FinishedImage {
  src: string;
  interimSrc: string;
  mark: string;
  id: string;
  finalSrc: string;
}

type Body = Pick<BodyInstance, 'updateImages'> & {
  toDisplaySrc: (src: string) => string;
  /** Kept as long as the editor: undo can bring back an earlier source at any time. */
  finished: FinishedImage[];
};

const extensions: Partial<Record<string, string>> = {
  'image/svg+xml': 'svg',
  'image/x-icon': 'ico',
  'image/vnd.microsoft.icon': 'ico',
};

export function dataUrlToFile(dataUrl: string): File | undefined {
  const [header, type, subtype] = /^data:(image\/([^;,]*))[^,]*;base64,/i.exec(dataUrl) ?? [];
  if (!header || !type) return undefined;
  const extension = extensions[type.toLowerCase()] ?? (subtype || 'png');
  const name = `pasted-image-${Date.now()}-${Math.random().toString(36).slice(2, 8)}.${extension}`;
  try {
    const text = atob(dataUrl.slice(header.length));
    const bytes = new Uint8Array(text.length).map((_, index) => text.charCodeAt(index));
    return new File([bytes], name, { type });
  } catch {
    return undefined;
  }
}

/** Gives images their final source, including those that undo has brought back without it. */
export async function completePastedImages({
  updateImages,
  finished,
}: Pick<Body, 'updateImages' | 'finished'>): Promise<void> {
  const find = (image: Readonly<BodyImage>) =>
    finished.findLast(
      ({ src, interimSrc, mark, id }) =>
        image.src === src || (image.src === interimSrc && image.dataset[mark] === id),
    );
  if (finished.length === 0) return;
  await updateImages(
    (image) => find(image) !== undefined,
    (image) => {
      const result = find(image);
      if (!result) return;
      image.src = result.finalSrc;
      image.dataset[result.mark] = result.id;
    },
  );
}

/** Marks the unmarked images with a source, and returns a function that sets their source. */
function claim(body: Body, src: string, mark: string, interimSrc = src) {
  const id = crypto.randomUUID();
  const marked = body.updateImages(
    (image) => image.src === src && !image.dataset[mark],
    (image) => {
      image.dataset[mark] = id;
      image.src = interimSrc;
    },
  );
  return async (nextSrc: string) => {
    await marked;
    body.finished.push({ src, interimSrc, mark, id, finalSrc: body.toDisplaySrc(nextSrc) });
    await completePastedImages(body);
  };
}

function getUnmarkedSources(imgs: readonly HTMLImageElement[], marks: readonly string[]) {
  const unmarked = imgs.filter(({ dataset }) => !marks.some((mark) => dataset[mark]));
  return [...new Set(unmarked.map((image) => image.getAttribute('src') ?? ''))];
}

/** A failed upload leaves the data URL in place and is not repeated. */
export async function uploadPastedDataImages(
  body: Body,
  imgs: readonly HTMLImageElement[],
  uploadImage: UploadImage,
): Promise<void> {
  await Promise.all(
    getUnmarkedSources(imgs, [replacedImageKey, uploadedImageKey]).map(async (src) => {
      const file = src !== imageUploadPlaceholder && dataUrlToFile(src);
      if (!file) return;
      const setSrc = claim(body, src, uploadedImageKey);
      const url = await uploadImage(file);
      if (url) await setSrc(url);
    }),
  );
}

/** Fetches anew the images that the replacer claims. Resolves to the first failure, if any. */
export async function replacePastedImageSrcs(
  body: Body,
  imgs: readonly HTMLImageElement[],
  replacer: FeatureSet['replaceEditorImageSrcAfterPaste'],
): Promise<BasicError | undefined> {
  let firstError: BasicError | undefined;
  await Promise.all(
    getUnmarkedSources(imgs, [replacedImageKey]).map(async (src) => {
      const fetchImage = replacer?.(src);
      if (!fetchImage) return;
      const setSrc = claim(body, src, replacedImageKey, imageUploadPlaceholder);
      const result = await fetchImage();
      if (result.isErr()) firstError ??= result.value;
      await setSrc(result.isOk() ? result.value : 'data:null');
    }),
  );
  return firstError;
}
