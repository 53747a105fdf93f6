// Regenerates the file type pictures: node scripts/icons/drawFileTypes.ts
import { writeFileSync } from 'node:fs';
import { drawPicture } from './drawPicture.ts';
import type { Picture } from './pictures.ts';

const target = new URL('../../corvane-web/src/service/assets/image/filetypes/', import.meta.url);

const kinds: Record<string, [color: string, sign?: string]> = {
  archive: ['#B87A12', 'package'],
  audio: ['#D0497F', 'music-note'],
  code: ['#4A7385', 'code'],
  design: ['#C2478F', 'pen-nib'],
  document: ['#3F68D0', 'text-align-left'],
  font: ['#5D6675', 'text-aa'],
  image: ['#8257CC', 'image'],
  mail: ['#3F68D0', 'envelope-simple'],
  mindmap: ['#C4504A', 'tree-structure'],
  model: ['#26869E', 'cube'],
  other: ['#8A93A1'],
  pdf: ['#D2403B', 'pdf'],
  sheet: ['#1E8F59', 'table'],
  slides: ['#D36A24', 'presentation'],
  text: ['#6B7482', 'text-align-left'],
  video: ['#6658D3', 'play'],
};

const page = 'M7 2h12l8 8v17a3 3 0 0 1-3 3H7a3 3 0 0 1-3-3V5a3 3 0 0 1 3-3Z';
const fold = 'M19 2l8 8h-5a3 3 0 0 1-3-3Z';

// The letters of the library's drawing of a PDF file, without its sheet of paper.
const pdfLetters =
  'M200,164v8h12a12,12,0,0,1,0,24H200v12a12,12,0,0,1-24,0V152a12,12,0,0,1,12-12h32a12,12,0,0,1,0,24Z' +
  'M92,172a32,32,0,0,1-32,32H56v4a12,12,0,0,1-24,0V152a12,12,0,0,1,12-12H60A32,32,0,0,1,92,172Z' +
  'm-24,0a8,8,0,0,0-8-8H56v16h4A8,8,0,0,0,68,172Z' +
  'm100,8a40,40,0,0,1-40,40H112a12,12,0,0,1-12-12V152a12,12,0,0,1,12-12h16A40,40,0,0,1,168,180Z' +
  'm-24,0a16,16,0,0,0-16-16h-4v32h4A16,16,0,0,0,144,180Z';

function drawSign(sign: string): string {
  const picture: Picture =
    sign === 'pdf'
      ? [{ path: pdfLetters, scale: 0.76, move: [-6, 6] }]
      : [{ from: sign, weight: 'bold', scale: 0.5, move: [-4, 36] }];
  return drawPicture(picture, 32, 'bold').join('');
}

for (const [kind, [color, sign]] of Object.entries(kinds)) {
  const parts = [
    `<path fill="${color}" d="${page}"/>`,
    `<path fill="#fff" fill-opacity=".4" d="${fold}"/>`,
    sign ? `<path fill="#fff" d="${drawSign(sign)}"/>` : '',
  ];
  const svg = `<svg aria-hidden="true" xmlns="http://www.w3.org/2000/svg" width="32" height="32" viewBox="0 0 32 32">${parts.join('')}</svg>\n`;
  writeFileSync(new URL(`${kind}.svg`, target), svg);
}
