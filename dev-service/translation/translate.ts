/*
 * Guesses the language of a text by counting common words, and translates content piece by piece
 * from the phrasebook while leaving markup and line breaks as they are.
 */
import { z } from 'zod';
import { commonWords, type LanguageCode, phrasebook, translatorLanguages } from './phrasebook.ts';

const codes = translatorLanguages.map(({ language }) => language);

export const translationFields = {
  sourceLanguage: z.enum(['auto', ...codes]),
  targetLanguage: z.enum(codes),
  isHtml: z.boolean(),
};

export function detectLanguage(text: string): LanguageCode | undefined {
  const words = text.toLowerCase().match(/\p{L}+/gu) ?? [];
  const [best] = codes
    .map((code) => ({
      code,
      hits: words.filter((word) => commonWords[code]?.includes(word)).length,
    }))
    .sort((a, b) => b.hits - a.hits);
  // Fewer than three hits count as no answer. On a tie the earlier language in the list wins, as
  // the sort is stable.
  return best && best.hits >= 3 ? best.code : undefined;
}

/** Text outside the phrasebook is only marked with the target language. */
function translateText(text: string, target: LanguageCode): string {
  const phrase = text.trim();
  // Entities such as &nbsp; are dropped first, since their letters are not words to translate.
  if (!/\p{L}/u.test(phrase.replace(/&\w+;/g, ''))) return text;
  const entry = phrasebook.find((each) => Object.values(each).includes(phrase));
  // Replacing just the trimmed phrase keeps the spaces around it. A function is passed because a
  // plain string would have signs such as $& interpreted.
  return text.replace(phrase, () => entry?.[target] ?? `[${target}] ${phrase}`);
}

export function translate(content: string, target: LanguageCode, isHtml: boolean): string {
  // The capturing group makes split keep the separators, which land at the odd indexes: 'a<br>b'
  // gives 'a', '<br>', 'b'. A style element is matched whole, before single tags, so that its CSS
  // is not translated.
  const untranslated = isHtml ? /(<style[\s\S]*?<\/style>|<[^>]*>)/i : /(\n)/;
  return content
    .split(untranslated)
    .map((piece, index) => (index % 2 === 0 ? translateText(piece, target) : piece))
    .join('');
}
