/** A part of a picture, in shares of its width and height. */
export interface CutData {
  ratioX: number;
  ratioY: number;
  ratioWidth: number;
  ratioHeight: number;
}

/** Reads from a picture's URL which part of it is shown. */
export function getCutData(url: string): CutData {
  const query = new URLSearchParams(/\?([^#]*)/.exec(url)?.[1]);
  const read = (name: string, fallback: number) => {
    const text = query.get(name)?.trim();
    const number = Number(text);
    return text && Number.isFinite(number) ? number : fallback;
  };
  return {
    ratioX: read('ratioX', 0),
    ratioY: read('ratioY', 0),
    ratioWidth: read('ratioWidth', 1),
    ratioHeight: read('ratioHeight', 1),
  };
}

let canvas: HTMLCanvasElement | undefined;

/** Gives the memory of the last picture back. */
function clearCanvas(): void {
  if (canvas) Object.assign(canvas, { width: 0, height: 0 });
}

function drawAsPng(image: HTMLImageElement, url: string): Promise<Blob> {
  canvas ??= document.createElement('canvas');
  const surface = canvas;
  const { naturalWidth, naturalHeight } = image;
  const { ratioX, ratioY, ratioWidth, ratioHeight } = getCutData(url);
  const [width, height] = [naturalWidth * ratioWidth, naturalHeight * ratioHeight];
  Object.assign(surface, { width, height });
  const context = surface.getContext('2d');
  if (!context) throw new Error('The canvas returned no 2D context.');
  const source = [naturalWidth * ratioX, naturalHeight * ratioY, width, height] as const;
  context.drawImage(image, ...source, 0, 0, width, height);
  return new Promise((resolve, reject) => {
    surface.toBlob((blob) => {
      if (blob) resolve(blob);
      else reject(new Error(`There is no picture to copy in ${width} × ${height} pixels.`));
    }, 'image/png');
  });
}

/** Loads a picture, or the part of it that its URL tells, as PNG. */
export async function urlToBlob(url: string): Promise<Blob> {
  const image = new Image();
  image.crossOrigin = 'anonymous';
  try {
    await new Promise((resolve, reject) => {
      image.addEventListener('load', resolve);
      image.addEventListener('error', () =>
        reject(new Error('The picture could not be loaded for copying.')),
      );
      image.src = url;
    });
    return await drawAsPng(image, url);
  } finally {
    clearCanvas();
  }
}

export async function fileDataToBlob(data: string | Blob): Promise<Blob> {
  return data instanceof Blob ? data : urlToBlob(data);
}
