import { deleteNode } from '../table/contentOperations.ts';
import type { Editor } from '../types.ts';

export interface ImageSize {
  width: number;
  height: number;
}

/** How much larger or smaller a picture gets with each step. */
export const SCALE = 1.2;

/** Makes the picture larger or smaller by one step. */
export function scaleImage(
  image: HTMLImageElement | null | undefined,
  isEnlarging?: boolean,
  factor = SCALE,
): void {
  if (!image) return;
  const { width, height } = image.getBoundingClientRect();
  const scale = isEnlarging ? factor : 1 / factor;
  setImageSize(image, { width: width * scale, height: height * scale });
}

/** Never less than a pixel: from a size of 0 there would be no way back. */
export function setImageSize(image: HTMLImageElement, { width, height }: ImageSize): void {
  image.style.width = '';
  image.style.height = '';
  image.width = Math.max(1, Math.trunc(width));
  image.height = Math.max(1, Math.trunc(height));
}

function restoreImage(image: HTMLImageElement): void {
  image.style.width = '';
  image.style.height = '';
  image.removeAttribute('width');
  image.removeAttribute('height');
}

/** Turns the picture itself, since mail clients ignore transforms. */
function rotateImage(image: HTMLImageElement, degrees: number, source = image): void {
  const { width, height } = image;
  const { naturalWidth, naturalHeight } = source;
  const canvas = document.createElement('canvas');
  const isUpright = degrees % 180 === 0;
  canvas.width = isUpright ? naturalWidth : naturalHeight;
  canvas.height = isUpright ? naturalHeight : naturalWidth;
  const context = canvas.getContext('2d');
  if (!context) return;
  context.translate(canvas.width / 2, canvas.height / 2);
  context.rotate((degrees * Math.PI) / 180);
  context.drawImage(source, -naturalWidth / 2, -naturalHeight / 2);
  const isPhoto = /^data:image\/jpeg|\.jpe?g\b/i.test(source.src);
  // Throws for a picture of another server, which the page may show but not read.
  const turned = canvas.toDataURL(isPhoto ? 'image/jpeg' : 'image/png', 0.92);
  image.src = turned;
  image.removeAttribute('srcset');
  // What was noted about the picture is about another one now.
  for (const name of Object.keys(image.dataset)) delete image.dataset[name];
  if (!isUpright) setImageSize(image, { width: height, height: width });
}

/** Adds the commands for a picture, which is their first argument. */
export function addImageCommands({ commands }: Editor): void {
  commands.imageresize = {
    execCommand: (_name, image: HTMLImageElement, size: ImageSize) => setImageSize(image, size),
  };
  commands.imagezoom = {
    execCommand: (_name, image: HTMLImageElement, isEnlarging?: boolean) =>
      scaleImage(image, isEnlarging),
  };
  commands.imagerestore = {
    execCommand: (_name, image: HTMLImageElement) => restoreImage(image),
  };
  commands.imagerotate = {
    execCommand: (_name, image: HTMLImageElement, degrees: number, source?: HTMLImageElement) =>
      rotateImage(image, degrees, source),
  };
  commands.deleteimage = {
    execCommand(_name, image: HTMLImageElement) {
      deleteNode(this, image);
    },
  };
}
