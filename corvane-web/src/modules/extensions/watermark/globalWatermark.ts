import type { ExtensionHost } from '../extensionTypes.ts';
import { loadOnce, requestField } from './watermarkRequests.ts';

const redrawDelayMs = 200;

export function createGetGlobalWatermark(
  getPermissions: (host: ExtensionHost) => Promise<{ invisible: boolean }>,
) {
  return loadOnce(async (host) => {
    if (!(await getPermissions(host)).invisible) return undefined;
    const data = await requestField(host, 'data', '/v2/features/glyph-i');
    return typeof data === 'string' ? data : undefined;
  });
}

export function drawTiledWatermark(container: HTMLElement, image: HTMLImageElement): void {
  const ratio = window.devicePixelRatio || 1;
  const canvas = document.createElement('canvas');
  canvas.width = window.innerWidth * ratio;
  canvas.height = window.innerHeight * ratio;
  const context = canvas.getContext('2d');
  const { naturalWidth: width, naturalHeight: height } = image;
  if (!context || !width || !height) return;
  context.imageSmoothingEnabled = false;

  const columns = Math.ceil(canvas.width / width);
  const rows = Math.ceil(canvas.height / height);
  const rowShift = Math.round(width / 160);
  for (let row = 0; row < rows; row++) {
    for (let column = -1; column < columns; column++) {
      context.drawImage(image, column * width - row * rowShift, row * height);
    }
  }
  container.style.backgroundImage = `url(${canvas.toDataURL('image/png')})`;
  container.style.backgroundSize = '100%';
}

export function createMountGlobalWatermark(
  getGlobalWatermark: (host: ExtensionHost) => Promise<string | undefined>,
) {
  return (container: HTMLElement, host: ExtensionHost) => {
    const lifetime = new AbortController();
    const { signal } = lifetime;
    const image = new Image();
    let timer: number | undefined;

    const draw = () => drawTiledWatermark(container, image);
    function redrawSoon() {
      clearTimeout(timer);
      timer = window.setTimeout(draw, redrawDelayMs);
    }
    function start() {
      draw();
      window.addEventListener('resize', redrawSoon, { signal });
    }
    image.addEventListener('load', start, { signal });
    void getGlobalWatermark(host).then((data) => {
      if (data) image.src = data.startsWith('data:') ? data : `data:image/png;base64,${data}`;
    });

    return () => {
      lifetime.abort();
      clearTimeout(timer);
      container.style.removeProperty('background-image');
      container.style.removeProperty('background-size');
    };
  };
}
