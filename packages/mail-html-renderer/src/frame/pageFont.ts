import fontUrl from '@fontsource-variable/inter/files/inter-latin-wght-normal.woff2?url';

let loading: Promise<void> | undefined;
let pageFont: FontFace | undefined;

async function loadPageFont() {
  const response = await fetch(fontUrl);
  const face = new FontFace('Inter Variable', await response.arrayBuffer(), { weight: '100 900' });
  pageFont = await face.load();
}

/** A frame shares no web font with the page around it, and may not request one from the page. */
export async function addPageFont({ fonts }: Document): Promise<void> {
  if (!pageFont) {
    loading ??= loadPageFont();
    try {
      await loading;
    } catch (error) {
      loading = undefined;
      console.warn('Mail uses a system font, because the page font has not loaded.', error);
    }
  }
  if (pageFont) fonts.add(pageFont);
}
