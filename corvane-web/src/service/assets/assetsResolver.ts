import { MainModuleScriptId } from '#web/utils/pageConstants.ts';

/** The application's own pictures are vectors, whatever extension a caller names. */
const pictures = {
  ...import.meta.glob<string>(['./image/**/*.svg', '!./image/{appBg,headerBg,themeCover}/*'], {
    eager: true,
    query: '?url',
    import: 'default',
  }),
  // Few users see these, so they stay out of the scripts.
  ...import.meta.glob<string>('./image/{appBg,headerBg,themeCover}/*.svg', {
    eager: true,
    query: '?url&no-inline',
    import: 'default',
  }),
};

export const assetsResolver = {
  /**
   * The absolute URL of an asset, which also works in frames. Anything but a bundled picture is
   * expected in the "assets" directory beside the page's main script.
   */
  resolve(assetPath: string): string {
    const path = assetPath.replace(/^\//, '');
    if (path.startsWith('..')) throw new Error('not support ../ asset path');
    const picture = pictures[`./${path.replace(/\.\w+$/, '.svg')}`];
    if (picture) return new URL(picture, import.meta.url).href;

    const script = document.getElementById(MainModuleScriptId);
    if (!(script instanceof HTMLScriptElement)) {
      throw new Error(`cannot find script#${MainModuleScriptId}`);
    }
    return new URL(`assets/${path}`, script.src).href;
  },
};
