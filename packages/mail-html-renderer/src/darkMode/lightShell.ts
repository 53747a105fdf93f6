/*
 * Holds a mail to the light colour scheme through inline schemes on its root and body. A body that
 * is dark even then gets its own scheme back, and its opaque blocks are marked and pinned by a
 * style sheet instead. That path reads the computed colours twice, under the override and after
 * undoing it, so each read must stay on its side of the undo.
 */
import {
  COLOR_SCHEME,
  isDarkBackground,
  isDarkCapable,
  isOnlyLight,
  OPAQUE_SRGB_COLOR,
  readComputedScheme,
  readInlineScheme,
  solidBackground,
  TRANSPARENT_COLOR,
  writeInlineScheme,
} from './colors.ts';

const COLOR_SURFACE = 'data-mail-color-surface';
const onlyLight = 'only light';

type SurfacePalette = { kind: 'light' | 'dark' | 'adaptive'; scheme: string; scope: string };

const FIXED_LIGHT_SURFACE: SurfacePalette = { kind: 'light', scheme: onlyLight, scope: '' };
const FIXED_DARK_SURFACE: SurfacePalette = { kind: 'dark', scheme: 'dark', scope: '' };

/** Holds a document to the light scheme. Returns a function that does the same for a preview. */
export function applyLightMailShell({ documentElement: root, body }: Document) {
  writeInlineScheme(root, { ...readInlineScheme(root), value: onlyLight });
  overrideDarkColorScheme(root);
  applyLightBody(body);
  // Read back after the override, so that a preview starts with the priority the root ended up
  // with.
  const rootScheme = { ...readInlineScheme(root), value: onlyLight };
  const bodyScheme = readInlineScheme(body);

  return (preview: Document) => {
    writeInlineScheme(preview.documentElement, rootScheme);
    if (isOnlyLight(bodyScheme.value)) writeInlineScheme(preview.body, bodyScheme);
    overrideDarkColorScheme(preview.documentElement);
    applyLightBody(preview.body);
  };
}

/** Returns a function that undoes the override, or undefined when none was needed. */
function overrideDarkColorScheme(element: HTMLElement) {
  if (!isDarkCapable(readComputedScheme(element))) return undefined;
  const own = readInlineScheme(element);
  writeInlineScheme(element, { value: onlyLight, priority: 'important' });
  return () => writeInlineScheme(element, own);
}

/** A body that stays dark in the light scheme keeps its own; its opaque blocks are pinned instead. */
function applyLightBody(body: HTMLElement): void {
  const restore = overrideDarkColorScheme(body);
  if (!restore || !isDarkBackground(getComputedStyle(body).backgroundColor)) return;

  const elements = [...body.querySelectorAll('*')];
  for (const element of elements) element.removeAttribute(COLOR_SURFACE);
  const opaqueBlocks = elements
    .map((element) => {
      // Computed styles are live, so the colours are taken as strings before the body's scheme is
      // restored.
      const style = getComputedStyle(element);
      return { element, background: solidBackground(style), lightInk: style.color };
    })
    .filter(({ background }) => OPAQUE_SRGB_COLOR.test(background));

  restore();
  const surfaces = opaqueBlocks.flatMap((block) => {
    const style = getComputedStyle(block.element);
    const palette = resolveSurfacePalette(block.background, style);
    return palette ? [{ ...block, palette, darkInk: style.color }] : [];
  });
  if (surfaces.length === 0) return;

  const rules = surfaces.map(({ element, palette, lightInk, darkInk }, index) => {
    // The index keeps the marks unique: a light block that comes first becomes light-0.
    const mark = `${palette.kind}-${index}`;
    element.setAttribute(COLOR_SURFACE, mark);
    // A block pinned light resolves this to lightInk, one pinned dark to darkInk.
    const declarations = `${COLOR_SCHEME}: ${palette.scheme}; color: light-dark(${lightInk}, ${darkInk});`;
    return `${palette.scope}[${COLOR_SURFACE}="${mark}"] { ${declarations} }`;
  });
  const sheet = body.ownerDocument.createElement('style');
  // Layered, so that every rule of the mail wins.
  sheet.textContent = `@layer {\n${rules.join('\n')}\n}`;
  body.ownerDocument.head.prepend(sheet);
}

function resolveSurfacePalette(
  lightBackground: string,
  darkStyle: CSSStyleDeclaration,
): SurfacePalette | undefined {
  const darkBackground = solidBackground(darkStyle);
  // A block without a background in the body's own scheme has no surface to pin.
  if (TRANSPARENT_COLOR.test(darkBackground)) return undefined;
  if (darkBackground !== lightBackground) {
    // A background that changes with the scheme only needs a rule inside a light block, whose
    // pinned scheme it would otherwise inherit. The trailing space makes the scope an ancestor:
    // light-0 matches, dark-1 doesn't.
    const scope = `[${COLOR_SURFACE}^="light-"] `;
    return { kind: 'adaptive', scheme: darkStyle.getPropertyValue(COLOR_SCHEME), scope };
  }
  return isDarkBackground(lightBackground) ? FIXED_DARK_SURFACE : FIXED_LIGHT_SURFACE;
}
