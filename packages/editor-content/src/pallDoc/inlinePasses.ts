/*
 * Rewrites what sits inside the blocks: line breaks, mentions, links, raised and lowered text,
 * inline code and font lists. Each pass changes the article in place and needs no tree data, but
 * their order matters. Inline code receives a generic font family, so the font pass belongs after
 * it. Mentions check for a surrounding container by its data-type, so they must be handled while
 * that attribute is still there.
 */
import * as look from './docStyles.ts';
import { roundToTwoDecimals, setStyles } from './docStyles.ts';

/**
 * Sizes in other units, such as em, do not match, and the search then goes on to the parent.
 */
const FONT_SIZE_WITH_UNIT = /^([\d.]+)(pt|px)$/;

/** Names that only the document editor knows, with the fonts that stand for them. */
const OSTRAND_FONT_ALIASES = new Map([
  ['宋体', ['SimSun', 'Songti SC', 'serif']],
  ['黑体', ['SimHei', 'Heiti SC', 'sans-serif']],
  ['楷体', ['KaiTi', 'Kaiti SC', 'serif']],
  ['仿宋', ['FangSong', 'STFangsong', 'serif']],
  ['微软雅黑', ['Microsoft YaHei', 'PingFang SC', 'sans-serif']],
]);
const GENERIC_FONT_FAMILIES = [
  'serif',
  'sans-serif',
  'monospace',
  'cursive',
  'fantasy',
  'system-ui',
];

export function normalizeSoftBreaks(article: HTMLElement): void {
  const doc = article.ownerDocument;
  const walker = doc.createTreeWalker(article, NodeFilter.SHOW_TEXT);
  // Texts are collected first and replaced afterwards, because replacing the walker's current node
  // would cut the walk short.
  const texts: Text[] = [];
  for (let node = walker.nextNode(); node instanceof Text; node = walker.nextNode()) {
    if (node.data.includes('\n') && !node.parentElement?.closest('pre')) texts.push(node);
  }
  for (const text of texts) {
    // The capture group keeps the newlines as pieces: "a\n\nb" gives a, newline, newline, b once
    // empty strings are dropped, and so two line breaks.
    const pieces = text.data.split(/(\n)/).filter(Boolean);
    text.replaceWith(...pieces.map((piece) => (piece === '\n' ? doc.createElement('br') : piece)));
  }
}

/** A document's mention names a user of another product, so only its text is kept. */
export function normalizeMentions(article: HTMLElement): void {
  for (const mention of article.querySelectorAll<HTMLElement>('[data-type="mention"]')) {
    const isOnColor = mention.closest('[data-type="container"]') !== null;
    const text = mention.textContent.trim();
    mention.replaceWith(
      look.createStyled(
        article.ownerDocument,
        'span',
        { color: look.LINK_COLOR, 'font-weight': isOnColor ? 'bold' : undefined },
        text,
      ),
    );
  }
}

export function normalizeLinks(article: HTMLElement): void {
  for (const link of article.querySelectorAll<HTMLAnchorElement>('a[href]')) {
    link.style.color ||= look.LINK_COLOR;
    link.target = '_blank';
  }
}

export function normalizeSubSup(article: HTMLElement): void {
  for (const span of article.querySelectorAll<HTMLElement>('span[style*="vertical-align"]')) {
    const { verticalAlign } = span.style;
    // The attribute selector also matches values such as "top", which must stay untouched.
    if (verticalAlign !== 'super' && verticalAlign !== 'sub') continue;
    const script = article.ownerDocument.createElement(verticalAlign === 'sub' ? 'sub' : 'sup');
    // Left in place, this style would shift the text a second time on top of the sub or sup
    // element.
    span.style.removeProperty('vertical-align');
    script.append(...span.childNodes);
    span.append(script);
  }
}

/**
 * Takes the nearest pt or px size from the code element outwards, stopping before the article, and
 * returns it in points: 16px gives 12.
 */
function inlineFontSizePt(code: HTMLElement, article: HTMLElement): number {
  for (let at: HTMLElement | null = code; at && at !== article; at = at.parentElement) {
    const [, size, unit] = FONT_SIZE_WITH_UNIT.exec(at.style.fontSize) ?? [];
    if (size) return Number(size) / (unit === 'px' ? look.PX_PER_PT : 1);
  }
  return look.DOC_FONT_SIZE_PT;
}

export function normalizeInlineCode(article: HTMLElement): void {
  for (const code of article.querySelectorAll('code')) {
    if (code.closest('pre')) continue;
    // For text at 12pt this is 12 × 4/3 × 0.9 = 14.4px.
    const sizePx = inlineFontSizePt(code, article) * look.PX_PER_PT * look.INLINE_CODE_FONT_SCALE;
    setStyles(code, {
      'font-family': 'monospace',
      background: look.INLINE_CODE_BACKGROUND,
      'font-size': `${roundToTwoDecimals(sizePx)}px`,
    });
  }
}

/**
 * Makes each font list usable outside the editor: replaces known aliases, drops repeats regardless
 * of case, quotes names again where needed and makes sure that a generic family is present.
 */
export function normalizeFontFamilies(article: HTMLElement): void {
  for (const { style } of article.querySelectorAll<HTMLElement>('[style*="font-family"]')) {
    const names = style.fontFamily
      .split(',')
      .map((name) => name.replace(/["']/g, '').trim())
      .filter(Boolean)
      .flatMap((name) => OSTRAND_FONT_ALIASES.get(name.toLowerCase()) ?? name);
    if (names.length === 0) continue;
    const lowerCased = names.map((name) => name.toLowerCase());
    // The first spelling wins, so "Arial, arial" becomes "Arial". Names with a space or non-Latin
    // letters get quotes.
    const families = names
      .filter((name, index) => lowerCased.indexOf(name.toLowerCase()) === index)
      .map((name) => (/[^\w-]/.test(name) ? `"${name}"` : name));
    if (!lowerCased.some((name) => GENERIC_FONT_FAMILIES.includes(name))) {
      // This string is a whole list with its own quotes, so it is added after the quoting step; it
      // ends in sans-serif.
      families.push(look.DOC_FONT_FAMILY);
    }
    style.fontFamily = families.join(', ');
  }
}
