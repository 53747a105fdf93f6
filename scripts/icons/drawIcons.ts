// Regenerates the icons of the component kit: node scripts/icons/drawIcons.ts
import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { drawPicture } from './drawPicture.ts';
import {
  kitPictures,
  nonZeroIcons,
  setPictures,
  twoColorPictures,
  veldraPictures,
} from './pictures.ts';

const packages = new URL('../../packages/', import.meta.url);
const kitFolder = new URL('corvane-component/src/icons/drawn/', packages);
const heading = '// Drawn by scripts/icons/drawIcons.ts; change the pictures there.\n';

function write(
  file: string,
  imports: string[],
  names: string[],
  define: (name: string) => string,
  folder = kitFolder,
) {
  const constants = names
    .sort()
    .map((name) => `export const ${name} = /* @__PURE__ */ ${define(name)};`);
  const path = fileURLToPath(new URL(file, folder));
  writeFileSync(path, [heading, ...imports, '', ...constants, ''].join('\n'));
  execFileSync('biome', ['check', '--write', path], { stdio: 'inherit' });
}

function gridOf(name: string): number {
  if (/L(Light)?(Filled|Outlined)$/.test(name)) return 24;
  return /S(Filled|Outlined)$/.test(name) ? 16 : 48;
}

const viewBoxes: Record<string, string> = {
  TagsLFilled: '0 0 23.999 23.999',
  TagsLOutlined: '0 0 23.999 23.999',
  UploadOneLOutlined: '0 0 24 23.998',
};

function defineSetIcon(name: string): string {
  const grid = gridOf(name);
  const viewBox = viewBoxes[name] ?? `0 0 ${grid} ${grid}`;
  const twoColors = twoColorPictures[name];
  if (twoColors) {
    const [bar, ...rest] = drawPicture(twoColors, grid, 'regular');
    return `createTwoColorSetIcon('${viewBox}', '${bar}', '${rest.join('')}')`;
  }
  const path = drawPicture(
    setPictures[name] ?? [],
    grid,
    name.endsWith('Filled') ? 'fill' : 'regular',
  ).join('');
  const rule = nonZeroIcons.has(name) ? 'nonzero' : 'evenodd';
  return `createSetIcon('${viewBox}', '${rule}', '${path}')`;
}

const setNames = [...Object.keys(setPictures), ...Object.keys(twoColorPictures)];
write(
  'setIcons.ts',
  ["import { createSetIcon, createTwoColorSetIcon } from '../createSetIcon.tsx';"],
  setNames,
  defineSetIcon,
);
write(
  'pallIcons.ts',
  [
    "import { patchPallIcon } from '../patchPallIcon.tsx';",
    `import { ${setNames.join(', ')} } from './setIcons.ts';`,
  ],
  setNames.map((name) => `${name}Icon`),
  (name) => `patchPallIcon(${name.replace(/Icon$/, '')})`,
);

write(
  'veldraIcons.ts',
  ["import { createVeldraIcon } from './createVeldraIcon.tsx';"],
  Object.keys(veldraPictures),
  (name) =>
    `createVeldraIcon('_${name.toLowerCase()}', '${drawPicture(veldraPictures[name] ?? [], 20, 'regular').join('')}'${name === 'Delete20' ? ', { isClipped: true }' : ''})`,
  new URL('veldra-next/src/icons/', packages),
);

write(
  'kitIcons.ts',
  ["import { createKitIcon } from '../createSvgIcon.tsx';"],
  Object.keys(kitPictures),
  (name) => {
    const hyphened = name
      .replace(/\d$/, '')
      .replace(/\B[A-Z]/g, '-$&')
      .toLowerCase();
    const paths = drawPicture(kitPictures[name] ?? [], 1024, 'regular');
    return `createKitIcon('${hyphened}', [${paths.map((path) => `'${path}'`).join(', ')}])`;
  },
);
