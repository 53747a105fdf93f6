/*
 * Puts the browser's documents behind the small interface that the quoting code works with. Plain
 * parsing and the parsing of quoted mail differ in how the document is made, and share the
 * wrapper.
 */
import { parseInertHtml } from 'corvane-utils/dom';
import type {
  HtmlParser,
  MailParser,
  ParsedHtmlDocument,
} from '../mail/compose/body/htmlParser.ts';
import { parseQuotedMail } from './parseQuotedMail.ts';

/**
 * Nothing is copied: each call reads the document as it is then, so `html` includes what `append`
 * added before.
 */
const wrap = (parsed: Document): ParsedHtmlDocument => ({
  head: { html: () => parsed.head.innerHTML },
  body: {
    html: () => parsed.body.innerHTML,
    text: () => parsed.body.textContent,
    append: (markup) => parsed.body.insertAdjacentHTML('beforeend', markup),
  },
  html: () => parsed.documentElement.outerHTML,
  querySelectorAll: (selector) => [...parsed.querySelectorAll<HTMLElement>(selector)],
});

/** The browser's own HTML parser. */
export const htmlParser: HtmlParser = {
  parse: (html) => wrap(parseInertHtml(html)),
};

/** The same for an account whose mail service is at this URL. */
export const createMailParser = (serviceUrl: string): MailParser => ({
  ...htmlParser,
  parseQuotedMail: (html, options) => wrap(parseQuotedMail(html, serviceUrl, options)),
});
