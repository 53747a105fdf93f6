import type { HtmlPreprocessor } from './htmlPreprocessor.ts';

/** Each run of white space is tried once: mails can have thousands of spaces between two words. */
const edges = /^ *[\t\r\n\f][ \t\r\n\f]*|(?<![ \t\r\n\f]) *[\t\r\n\f][ \t\r\n\f]*$/g;

/**
 * Makes spaces of the line breaks around texts. The core trims only spaces: after a line break, Enter at
 * the end of a line would begin one without height, and the caret stay where it was.
 */
export const lineBreakPreprocessor: HtmlPreprocessor = {
  preprocess(doc) {
    // A style sheet can give any text lines of its own, which must not be joined.
    const styles = [...doc.querySelectorAll('style')];
    if (styles.some(({ textContent }) => textContent.includes('white-space'))) return;
    const texts = doc.createTreeWalker(doc.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const text = texts.currentNode as Text;
      if (!/\S/.test(text.data)) continue;
      const spaced = text.data.replace(edges, ' ');
      const isPreserved = () =>
        text.parentElement?.closest('pre, textarea, [style*="white-space"]');
      if (spaced !== text.data && !isPreserved()) text.data = spaced;
    }
  },
};
