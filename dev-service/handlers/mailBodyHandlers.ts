/*
 * Translates mail text and judges the links in it. Translation works on the request alone, while
 * the user's choice at a link warning is kept in the mailbox's records.
 */
import { z } from 'zod';
import { translatorLanguages } from '../translation/phrasebook.ts';
import { detectLanguage, translate, translationFields } from '../translation/translate.ts';
import { type Handlers, handler } from './Handler.ts';

const unsafeDomains = ['parcel-notice.example', 'cheap-toner.example'];

const linkPlace = { url: z.string(), email: z.email(), itemType: z.string(), itemId: z.string() };

/** What the content of a mail leads to: translations and link checks. */
export const mailBodyHandlers: Handlers = {
  TranslatorListLanguages: handler({}, () => ({ languages: [...translatorLanguages] })),

  TranslatorDetectLanguage: handler({ text: z.string().min(1).max(1000) }, ({ text }) => ({
    language: detectLanguage(text),
  })),

  TranslatorTranslate: handler({ ...translationFields, body: z.string() }, (request) => ({
    translatedBody: translate(request.body, request.targetLanguage, request.isHtml),
  })),

  ValidateUrl: handler(linkPlace, ({ url }) => {
    // The leading dot lets one test cover a domain and its subdomains: `.parcel-notice.example`
    // and `.shop.parcel-notice.example` both match, but `.myparcel-notice.example` does not.
    const host = `.${URL.parse(url)?.hostname}`;
    const isUnsafe = unsafeDomains.some((domain) => host.endsWith(`.${domain}`));
    return { verdict: isUnsafe ? ('unsafe' as const) : ('safe' as const) };
  }),

  OpenUrlBehavior: handler(
    { ...linkPlace, action: z.enum(['open', 'cancel']) },
    (report, { mailbox: { records } }) => {
      const earlier = z.array(z.unknown()).parse(records.read('linkReports') ?? []);
      // Keeps the last 99 earlier reports and adds the new one, so the record never grows beyond
      // 100.
      records.write('linkReports', [...earlier.slice(-99), report]);
      return {};
    },
  ),
};
