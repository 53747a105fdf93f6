export type Catalogue = Readonly<Record<string, string>>;

const pluralKey = /^(.+)_(zero|one|two|few|many|other)$/;
/** `{{name, number}}` of the pages and the main process, `{0}` of the older widget kit. */
const insertedValue = /\{\{\s*(\w+)[^}]*\}\}|\{(\d+)\}/g;
const tag = /<(\/?\w+)\/?>/g;
/** `[whom{the team, a customer}]`: a gap that the user fills in. */
const gap = /\[\w[^\]{]*\{[^}]*\}\]|\[[^\]{]*\{[^}]*\}\]/g;
/** French marks take a no-break blank, or they begin the next line alone. */
const breakingFrenchMark = / [:;?!»%]|« /;
/** A second form of a text, for the days that another gender goes with in Portuguese. */
const feiraForm = /_feira$/;
/** Date formats may well be the same, such as HH:mm. */
const dateFormat = /(^|\.)(datetime\.|date-?format|dayFormat)/i;

/** Says what a catalogue lacks or has too much, compared with the English one. */
export function compareCatalogue(
  english: Catalogue,
  translated: Catalogue,
  { language, sameAsEnglish }: { language: string; sameAsEnglish: ReadonlySet<string> },
): string[] {
  const rules = new Intl.PluralRules(language.replace('_', '-'));
  const problems: string[] = [];
  const expected = new Map<string, string>();
  const singulars = new Map<string, string>();
  const usesOneForMore = coversMoreThanOne(rules);
  for (const [key, text] of Object.entries(english)) {
    const [, base, category] = pluralKey.exec(key) ?? [];
    if (base === undefined || !(`${base}_other` in english) || !(`${base}_one` in english)) {
      expected.set(key, text);
    } else if (category === 'other') {
      for (const form of rules.resolvedOptions().pluralCategories) {
        expected.set(`${base}_${form}`, text);
        // "This mail" may go without the number, but not where the form is also for 21 mails.
        const singular = english[`${base}_one`];
        if (form === 'one' && singular && !usesOneForMore) singulars.set(`${base}_one`, singular);
      }
    }
  }

  for (const key of Object.keys(translated).filter((key) => feiraForm.test(key))) {
    const source = expected.get(key.replace(feiraForm, ''));
    if (source !== undefined) expected.set(key, source);
  }

  for (const [key, source] of expected) {
    const text = translated[key];
    const singular = singulars.get(key);
    const isSingular =
      singular !== undefined &&
      text !== undefined &&
      describeMarks(text) === describeMarks(singular);
    if (text === undefined) problems.push(`${key}: missing (“${source}”)`);
    else if (text.trim() === '' && source.trim() !== '') problems.push(`${key}: empty`);
    else if (!isSingular && describeMarks(text) !== describeMarks(source)) {
      const [has, needs] = [describeMarks(text), describeMarks(source)];
      problems.push(`${key}: has “${has}” where the English text has “${needs}”`);
    } else if (
      (text === source || text === singular) &&
      isWorded(key, source) &&
      !sameAsEnglish.has(key)
    ) {
      problems.push(`${key}: still English (“${source}”)`);
    } else if (language === 'fr_FR' && breakingFrenchMark.test(text)) {
      problems.push(`${key}: has an ordinary blank beside a mark (“${text}”)`);
    }
  }
  for (const key of Object.keys(translated)) {
    if (!expected.has(key)) problems.push(`${key}: unknown`);
  }
  return problems;
}

function coversMoreThanOne(rules: Intl.PluralRules): boolean {
  return Array.from({ length: 130 }, (_, index) => index + 2).some(
    (number) => rules.select(number) === 'one',
  );
}

/** The values, tags and gaps of a text, in an order of their own. */
function describeMarks(text: string): string {
  const values = [...text.matchAll(insertedValue)].map(([, name, index]) => name ?? index);
  const tags = [...text.matchAll(tag)].map(([, name]) => `<${name}>`);
  const gaps = [...text.matchAll(gap)].map(() => '[…]');
  return [...new Set(values), ...tags, ...gaps].sort().join(' ');
}

function isWorded(key: string, text: string): boolean {
  const words = text.replace(insertedValue, '').replace(tag, '');
  return /\p{L}{2}/u.test(words) && !dateFormat.test(key);
}
