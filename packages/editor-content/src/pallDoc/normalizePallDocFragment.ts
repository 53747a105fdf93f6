/*
 * Turns a copied article into a plain styled div by running the passes of the neighboring modules
 * in a fixed order. The exchange tree is read first, and its parts are handed to the passes that
 * pair them with elements. Later passes depend on the structure, styles and data attributes that
 * earlier ones leave, so moving one can break a pairing without an error. Attributes are stripped
 * and the article replaced only at the end.
 */
import { collectAslInfo, readAsl } from './asl.ts';
import {
  normalizeBlockSpacing,
  normalizeCodeBlocks,
  normalizeDividers,
  normalizeHeadingFonts,
  normalizeTables,
  restoreHeadingNumbers,
  wrapBlockquotes,
} from './blockPasses.ts';
import { layoutStickers, normalizeContainers } from './containerPasses.ts';
import { createStyled, DOC_FONT_FAMILY, DOC_FONT_SIZE, DOC_TEXT_COLOR } from './docStyles.ts';
import {
  normalizeFontFamilies,
  normalizeInlineCode,
  normalizeLinks,
  normalizeMentions,
  normalizeSoftBreaks,
  normalizeSubSup,
} from './inlinePasses.ts';
import { normalizeLists, replaceTaskCheckboxes } from './listPasses.ts';
import { restoreLostBlocks } from './lostBlocks.ts';

const ARTICLE_SELECTOR = 'article.quintel-article';

function stripDataAttributes(article: HTMLElement) {
  // Found by its data attribute, so it has to go before the loop below removes such attributes.
  article.querySelector('img[data-clipboard-ostrand]')?.remove();
  for (const element of article.querySelectorAll('*')) {
    for (const name of element.getAttributeNames()) {
      if (name === 'class' || name.startsWith('data-')) element.removeAttribute(name);
    }
  }
}

function replaceArticleWithWrapper(article: HTMLElement) {
  const styles = {
    'font-family': DOC_FONT_FAMILY,
    'font-size': DOC_FONT_SIZE,
    color: DOC_TEXT_COLOR,
  };
  // The children move into the new div before the article, by then empty, is replaced by it. The
  // div carries the base font, size and color that the content inherits.
  article.replaceWith(createStyled(article.ownerDocument, 'div', styles, ...article.childNodes));
}

/**
 * Rewrites content copied from an online document into mail HTML with inline styles only.
 * Returns false, with the fragment untouched, for any other content.
 */
export function normalizePallDocFragment(fragment: Document | DocumentFragment): boolean {
  const article = fragment.querySelector<HTMLElement>(ARTICLE_SELECTOR);
  // Returns before the first change, which is what keeps other content untouched.
  if (!article) return false;
  const info = collectAslInfo(readAsl(article));
  for (const meta of fragment.querySelectorAll('meta')) meta.remove();

  normalizeTables(article, info.tables);
  // Quotes here and lists in the container pass give leaves new parents, which decide between the
  // 2px and 8px default margins.
  wrapBlockquotes(article);
  replaceTaskCheckboxes(article);
  normalizeDividers(article);
  normalizeCodeBlocks(article);
  normalizeSoftBreaks(article);
  normalizeContainers(article, info.containers);
  restoreHeadingNumbers(article, info.headingSymbols);
  normalizeHeadingFonts(article);
  // Pairs leaves with the tree: after they reach their final parents, before new ones are added.
  normalizeBlockSpacing(article, info.leaves);
  restoreLostBlocks(article, info.lostBlocks);
  // Runs after the table pass, so the layout table gets no cell borders and does not upset the
  // table count.
  layoutStickers(article, info.containers);
  // By now the rebuilt container lists and those in the contents cards exist, so they are indented
  // too.
  normalizeLists(article);
  normalizeMentions(article);
  normalizeLinks(article);
  normalizeSubSup(article);
  // Reads the sizes that the heading pass wrote: code in an h1 at the default 20pt becomes 20 ×
  // 4/3 × 0.9 = 24px.
  normalizeInlineCode(article);
  // After every pass that writes a font.
  normalizeFontFamilies(article);
  // The passes above find containers and mentions by data-type, so this has to come after them.
  stripDataAttributes(article);
  replaceArticleWithWrapper(article);
  return true;
}
