/*
 * Encodes PNG pictures in memory with nothing but zlib. `drawPicture` asks a callback for the
 * colour of each pixel, packs the rows and wraps them in the chunks that PNG needs; `drawBars`
 * builds a bar chart on top of it and caches the result.
 */
import { crc32, deflateSync } from 'node:zlib';

export type Color = [red: number, green: number, blue: number];

/** Draws a PNG picture; `colorAt` gets places from 0 to 1, left to right and top to bottom. */
export function drawPicture(
  width: number,
  height: number,
  colorAt: (x: number, y: number) => Color,
): Buffer {
  // Each row is one filter byte, left at 0 for "no filter", and three bytes per pixel. At width
  // 480 a row takes 1441 bytes, so pixel 2 of row 1 starts at 1441 + 1 + 6 = 1448.
  const rows = Buffer.alloc(height * (1 + width * 3));
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      rows.set(colorAt(x / width, y / height), y * (1 + width * 3) + 1 + x * 3);
    }
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // Eight bits per channel and colour type 2, plain RGB. The last three header bytes stay 0:
  // standard compression, standard filtering, no interlacing.
  header.set([8, 2], 8);
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
  const parts = [chunk('IHDR', header), chunk('IDAT', deflateSync(rows)), chunk('IEND')];
  return Buffer.concat([signature, ...parts]);
}

const drawnBars = new Map<string, Buffer>();

/** Draws bars of the given heights, from 0 to 1. Tests fill hundreds of samples with the same ones. */
export function drawBars(heights: number[]): Buffer {
  // Equal heights share one buffer, so callers must not change the bytes they get.
  const key = heights.join();
  const drawn = drawnBars.get(key);
  if (drawn) return drawn;
  const picture = drawPicture(480, 200, (x, y) => {
    // With four bars, x = 0.3 gives place 1.2: bar 1, a fifth of the way in and so past the gap.
    // As y grows downwards, 1 - y is the height above the base line.
    const place = x * heights.length;
    const isBar = place % 1 > 0.15 && place % 1 < 0.85;
    const isFilled = isBar && 1 - y < (heights[Math.floor(place)] ?? 0);
    return isFilled ? [57, 84, 228] : [240, 243, 250];
  });
  drawnBars.set(key, picture);
  return picture;
}

function chunk(type: string, data = Buffer.alloc(0)): Buffer {
  // The checksum covers type and data, while the length counts the data alone.
  const content = Buffer.concat([Buffer.from(type), data]);
  const length = Buffer.alloc(4);
  length.writeUInt32BE(data.length);
  const checksum = Buffer.alloc(4);
  checksum.writeUInt32BE(crc32(content));
  return Buffer.concat([length, content, checksum]);
}
