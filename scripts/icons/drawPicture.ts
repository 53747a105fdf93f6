import { readFileSync } from 'node:fs';
import svgpath from 'svgpath';
import type { Picture, Piece, Weight } from './pictures.ts';
import { pixelShifts } from './pixelShifts.ts';

const library = new URL('../../node_modules/@phosphor-icons/core/assets/', import.meta.url);

function readLibraryPath(name: string, weight: Weight): string {
  const file = weight === 'regular' ? `${name}.svg` : `${name}-${weight}.svg`;
  const svg = readFileSync(new URL(`${weight}/${file}`, library), 'utf8');
  return Array.from(svg.matchAll(/ d="([^"]+)"/g), (match) => match[1]).join('');
}

/** The path data of each piece of a picture, brought to a square grid of the given size. */
export function drawPicture(picture: Picture, grid: number, weight: Weight): string[] {
  const pieces: Piece[] =
    typeof picture === 'string'
      ? [{ from: picture, move: weight === 'regular' ? pixelShifts[picture] : undefined }]
      : picture;
  return pieces.map((piece) => {
    const path = 'from' in piece ? readLibraryPath(piece.from, piece.weight ?? weight) : piece.path;
    const { scale = 1, move = [0, 0] } = piece;
    return svgpath(path)
      .translate(-128, -128)
      .scale(scale)
      .translate(128 + move[0], 128 + move[1])
      .scale(grid / 256)
      .round(grid > 100 ? 0 : 2)
      .toString();
  });
}
