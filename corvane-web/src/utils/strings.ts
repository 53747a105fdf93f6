import { convertToRFC5646LanguageFormat } from 'corvane-spec';
import { dayjs } from 'corvane-utils';
import i18next from 'i18next';

/** Fits an action's title into the middle of a sentence of the page's language. */
export const lowerCaseFirstLetter = (text: string): string =>
  text.charAt(0).toLocaleLowerCase(dayjs.locale()) + text.slice(1);

/** For a name, such as that of a month, that stands alone as a title. */
export const upperCaseFirstLetter = (text: string): string =>
  text.charAt(0).toLocaleUpperCase(dayjs.locale()) + text.slice(1);

/** A number with the separators of the page's language. */
export const formatCount = (count: number): string =>
  count.toLocaleString(convertToRFC5646LanguageFormat(i18next.language));

/** Stands between names in a row, in the page's language. */
export const listSeparator = (): string => (/^(ja|zh)/.test(i18next.language) ? '、' : ', ');

export const listNames = (named: readonly { name: string; email?: string }[]): string =>
  named.map(({ name, email }) => name || email || '').join(listSeparator());

const maxNames = 3;

/** Puts a name between the quotation marks of the page's language. */
export function quoteName(name: string): string {
  const { language } = i18next;
  if (/^(ja_JP|zh_HK|zh_TW)$/.test(language)) return `「${name}」`;
  if (language === 'fr_FR') return `«\u00a0${name}\u00a0»`;
  return language === 'ru_RU' ? `«${name}»` : `“${name}”`;
}

/** The first texts, and "…" for the others. */
export const listFirst = (texts: readonly string[]): string =>
  [...texts.slice(0, maxNames), ...(texts.length > maxNames ? ['…'] : [])].join(listSeparator());

/** For a question about a selection: the first names, and "…" for the others. */
export const listFirstNames = (names: readonly string[]): string => listFirst(names.map(quoteName));

/** Puts sentences one after the other. No blank follows the full-width marks of Chinese and Japanese. */
export const joinSentences = (...sentences: readonly (string | false | undefined)[]): string =>
  sentences
    .filter((sentence): sentence is string => Boolean(sentence))
    .map((sentence) => (/[。？！]$/.test(sentence) ? sentence : `${sentence} `))
    .join('')
    .trim();

/** Stands between the start and the end of a period, in the page's language. */
export function rangeSeparator(): string {
  if (i18next.language === 'ja_JP') return '～';
  return i18next.language === 'ko_KR' ? '~' : ' – ';
}

/** Cuts a string into pieces of `sizeLimit` UTF-16 units; the last one may be shorter. */
export function stringSizeLimitSplit({
  input,
  sizeLimit,
}: {
  input: string;
  sizeLimit: number;
}): string[] {
  if (!(sizeLimit >= 1)) throw new RangeError('sizeLimit must be at least 1');
  const pieces: string[] = [];
  for (let start = 0; start < input.length; start += sizeLimit) {
    pieces.push(input.slice(start, start + sizeLimit));
  }
  return pieces;
}

export function getTipsNumString(number: number | undefined): string {
  if (!number) return '';
  return number > 9999 ? '9999+' : String(number);
}
