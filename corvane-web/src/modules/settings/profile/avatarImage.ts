import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { Area } from 'react-easy-crop';

const avatarSize = 300;

const failure = (reason: string, cause: unknown) =>
  err({ code: GlobalErrCode.GLOBAL_UPDATE_AVATAR_ERROR, reason, cause });

async function loadImage(src: string) {
  const image = Object.assign(new Image(), { src });
  await image.decode();
  return image;
}

/** Enough for the avatar at the greatest zoom. */
const maxCropSize = 1200;

/** A phone's picture would keep the page busy for seconds whenever it is painted. */
async function shrink(file: Blob): Promise<Blob> {
  const bitmap = await createImageBitmap(file);
  const scale = maxCropSize / Math.min(bitmap.width, bitmap.height);
  if (scale >= 1) return file;
  const canvas = new OffscreenCanvas(bitmap.width * scale, bitmap.height * scale);
  const context = canvas.getContext('2d');
  if (context) context.imageSmoothingQuality = 'high';
  context?.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
  bitmap.close();
  return canvas.convertToBlob({ type: 'image/webp', quality: 0.95 });
}

/** Returns a URL of a picture, to be revoked by the caller; fails for a file that is no picture. */
export async function convertFileToUrl(file: Blob): Promise<EitherResult<string>> {
  return shrink(file).then(
    (picture) => ok(URL.createObjectURL(picture)),
    (cause) => failure('The file is no picture.', cause),
  );
}

/** Cuts `area` out of the picture after turning it by `rotation`, a multiple of 90 degrees. */
export async function cropAvatar(
  src: string,
  area: Area,
  rotation: number,
): Promise<EitherResult<Blob>> {
  try {
    const image = await loadImage(src);
    const { naturalWidth: width, naturalHeight: height } = image;
    const [turnedWidth, turnedHeight] = rotation % 180 === 0 ? [width, height] : [height, width];
    const canvas = new OffscreenCanvas(avatarSize, avatarSize);
    const context = canvas.getContext('2d');
    if (!context) return failure('There is no canvas to crop on.', undefined);
    context.imageSmoothingQuality = 'high';
    context.scale(avatarSize / area.width, avatarSize / area.height);
    context.translate(turnedWidth / 2 - area.x, turnedHeight / 2 - area.y);
    context.rotate((rotation * Math.PI) / 180);
    context.drawImage(image, -width / 2, -height / 2);
    return ok(await canvas.convertToBlob({ type: 'image/png' }));
  } catch (cause) {
    return failure('The picture could not be cropped.', cause);
  }
}
