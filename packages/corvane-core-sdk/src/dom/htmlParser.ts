import { parseInertHtml } from 'corvane-utils/dom';
import type { HtmlParser } from '../mail/compose/body/htmlParser.ts';
import { withoutHiddenContent } from './withoutHiddenContent.ts';

/** The browser's own HTML parser. */
export const htmlParser: HtmlParser = {
  withoutHiddenContent,
  parse(html) {
    const parsed = parseInertHtml(html);
    return {
      head: { html: () => parsed.head.innerHTML },
      body: {
        html: () => parsed.body.innerHTML,
        text: () => parsed.body.textContent,
        append: (markup) => parsed.body.insertAdjacentHTML('beforeend', markup),
      },
      html: () => parsed.documentElement.outerHTML,
      querySelectorAll: (selector) => [...parsed.querySelectorAll<HTMLElement>(selector)],
    };
  },
};
