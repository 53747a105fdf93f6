import { readFile } from 'node:fs/promises';

/** An image as the desktop takes it: one 0xAARRGGBB number per pixel, row by row. */
export interface Icon {
  width: number;
  height: number;
  pixels: Uint32Array;
}

/** Decodes a small PNG file. */
export async function readIcon(path: string): Promise<Icon> {
  const [{ PNG }, file] = await Promise.all([import('pngjs'), readFile(path)]);
  const { width, height, data } = PNG.sync.read(file);
  const pixels = new Uint32Array(width * height).map((_, index) => {
    const rgba = data.readUInt32BE(index * 4);
    return (rgba << 24) | (rgba >>> 8);
  });
  return { width, height, pixels };
}
