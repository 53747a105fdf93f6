// Generates the themes' covers and backgrounds: node scripts/icons/drawThemePictures.ts
import { mkdirSync, writeFileSync } from 'node:fs';
import * as sets from 'corvane-design-tokens';
import { drawPicture } from './drawPicture.ts';

const target = new URL('../../corvane-web/src/service/assets/image/', import.meta.url);

function write(folder: string, name: string, size: [number, number], content: string) {
  mkdirSync(new URL(folder, target), { recursive: true });
  const frame = `xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${size.join(' ')}" width="${size[0]}" height="${size[1]}"`;
  writeFileSync(
    new URL(`${folder}/${name}.svg`, target),
    `<svg ${frame} aria-hidden="true">${content}</svg>\n`,
  );
}

type Scene = { sky: [string, string]; ground: string; ink: string; motif: string; edge?: string };

const hills = 'M0 760C200 660 420 700 640 780S1180 860 1600 700V1000H0Z';
const waves = `M0 780${'q100-56 200 0t200 0'.repeat(4)}V1000H0Z`;
const peaks = 'M0 820 130 640 260 780 420 600 700 840 980 660 1200 820 1420 620 1600 780V1000H0Z';

// Pale throughout, because the header's and the navigation's text lies on them.
const scenes: Record<string, Scene> = {
  flower: { sky: ['#FBE3EA', '#FDF3EC'], ground: '#F3B9CB', ink: '#DE7FA0', motif: 'flower' },
  leaf: { sky: ['#DCEFD9', '#F4F8E6'], ground: '#AFD7A3', ink: '#62A761', motif: 'leaf' },
  animal: { sky: ['#FBE8CF', '#FDF6EA'], ground: '#EFCB9A', ink: '#CE9550', motif: 'paw-print' },
  plant: { sky: ['#D5EDE6', '#F0F8F2'], ground: '#9FD3C0', ink: '#4BA489', motif: 'plant' },
  car: { sky: ['#DDE3F2', '#F7EEE8'], ground: '#B7C1DC', ink: '#7886B5', motif: 'car-profile' },
  seaside: {
    sky: ['#CFE9F8', '#FDF5E2'],
    ground: '#8FCFEA',
    ink: '#3E9CC7',
    motif: 'sailboat',
    edge: waves,
  },
  shell: {
    sky: ['#EAE2F5', '#FCF0E6'],
    ground: '#E4C9D6',
    ink: '#AB86BF',
    motif: 'spiral',
    edge: waves,
  },
  glacier: {
    sky: ['#D3E4F5', '#F3F8FD'],
    ground: '#ABC9E8',
    ink: '#6C9CCD',
    motif: 'snowflake',
    edge: peaks,
  },
};

/** Along the top and the left, which the window's columns leave uncovered: x, y, scale, angle. */
const motifPlaces = [
  [60, 800, 1.2, -8],
  [20, 620, 0.6, 12],
  [150, 540, 0.4, -14],
  [420, 10, 0.5, 10],
  [1080, 0, 0.7, -10],
  [1260, 30, 0.4, 14],
  [1380, 760, 1.4, 6],
];

function drawScene({ sky, ground, ink, motif, edge = hills }: Scene): string {
  const motifs = motifPlaces.map(
    ([x, y, scale, angle]) =>
      `<use href="#m" transform="translate(${x} ${y}) scale(${scale}) rotate(${angle})"/>`,
  );
  return [
    `<defs><linearGradient id="s" x2=".3" y2="1"><stop stop-color="${sky[0]}"/><stop offset="1" stop-color="${sky[1]}"/></linearGradient>`,
    `<path id="e" d="${edge}"/><path id="m" d="${drawPicture(motif, 100, 'fill').join('')}"/></defs>`,
    '<path d="M0 0h1600v1000H0z" fill="url(#s)"/>',
    `<g fill="${ground}" fill-opacity=".4"><use href="#e"/><use href="#e" transform="matrix(-1 0 0 1 1600 90)"/></g>`,
    `<g fill="${ink}" fill-opacity=".3">${motifs.join('')}</g>`,
  ].join('');
}

const moon = (x: number, y: number, radius: number) =>
  `<g fill="#FBE7A8"><circle cx="${x}" cy="${y}" r="${radius * 1.7}" opacity=".1"/><circle cx="${x}" cy="${y}" r="${radius}" opacity=".85"/></g>`;

/** A miniature window in the theme's colours. */
function drawCover(tokens: sets.TokenSet, ground: string, ornament = ''): string {
  const rows = [34, 52, 70, 88].map(
    (y) =>
      `<circle cx="57" cy="${y}" r="4"/><rect x="66" y="${y - 2}" width="${y % 4 ? 70 : 52}" height="4" rx="2"/>`,
  );
  return [
    ground,
    `<path d="M0 0h160v20H0z" fill="${tokens.headerColorBackground}"/>${ornament}`,
    `<rect x="56" y="7" width="48" height="6" rx="3" fill="${tokens.headerIconColor}" opacity=".35"/>`,
    `<rect x="8" y="28" width="30" height="9" rx="3" fill="${tokens.colorPrimary}"/>`,
    `<path d="M46 20h114v80H46z" fill="#fff" opacity=".8"/><g fill="${tokens.colorBorderSecondary}">${rows.join('')}</g>`,
  ].join('');
}

const { tokens, blue, silver, red, gold, green, lakeBlue, pink, midAutumn } = sets;
const plainThemes = { default: tokens, blue, silver, red, gold, green, lakeBlue, pink, midAutumn };
for (const [name, theme] of Object.entries(plainThemes)) {
  const ground = `<path d="M0 0h160v100H0z" fill="${theme.colorBackgroundLayout}"/>`;
  const ornament = theme === midAutumn ? moon(132, 10, 5) : '';
  write('themeCover', name, [160, 100], drawCover(theme, ground, ornament));
}

for (const [name, scene] of Object.entries(scenes)) {
  const picture = drawScene(scene);
  write('appBg', name, [1600, 1000], picture);
  const motif = `<use href="#m" fill="${scene.ink}" opacity=".8" transform="translate(54 24) scale(.52)"/>`;
  write('themeCover', name, [160, 100], `<g transform="scale(.1)">${picture}</g>${motif}`);
}

const stars = [260, 340, 470, 1010, 1090, 1210, 1290].map(
  (x, index) => `<circle cx="${x}" cy="${10 + ((index * 17) % 30)}" r="1"/>`,
);
write(
  'headerBg',
  'midAutumn',
  [1600, 48],
  `<g fill="#fff" opacity=".6">${stars.join('')}</g>${moon(400, 24, 11)}`,
);
