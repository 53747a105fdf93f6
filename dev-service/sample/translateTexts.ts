import { findTexts } from '../texts/findTexts.ts';
import sampleTexts from './sampleTexts.json' with { type: 'json' };

type Texts = ReadonlyMap<string, string>;

const textsByLanguage: Readonly<Record<string, Texts>> = Object.fromEntries(
  Object.entries(sampleTexts).map(([language, texts]) => [
    language,
    new Map(Object.entries(texts)),
  ]),
);

/** The name of a file, and words before a number, a name in parentheses or a dot. */
const knownBeginnings = [/^(.+)(\.\w{3})$/, /^(.+?)( [\d(·].*)$/];

/**
 * Puts the sample's texts in a value into a language such as "pt-BR", wherever they stand in it. Other
 * texts stay as they are.
 */
export function translateTexts<Value>(value: Value, language: string): Value {
  const texts = findTexts(textsByLanguage, language);
  return texts ? (translateAll(value, texts) as Value) : value;
}

function translateAll(value: unknown, texts: Texts): unknown {
  if (typeof value === 'string') return translateText(value, texts);
  if (Array.isArray(value)) return value.map((each) => translateAll(each, texts));
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, each]) => [key, translateAll(each, texts)]),
  );
}

function translateText(text: string, texts: Texts): string {
  const whole = texts.get(text);
  if (whole !== undefined) return whole;
  if (text.startsWith('<')) {
    return text.replace(/(?<=>\s*)[^<>\s][^<>]*/g, (words) => translateText(words, texts));
  }
  for (const pattern of knownBeginnings) {
    const [, beginning = '', rest = ''] = pattern.exec(text) ?? [];
    const translated = texts.get(beginning);
    if (translated !== undefined) return translated + rest;
  }
  return text;
}

let originals: ReadonlyMap<string, string> | undefined;

/** The English text of which this is a translation, or else the text itself. */
export function findOriginal(text: string): string {
  originals ??= new Map(
    Object.values(textsByLanguage).flatMap((texts) =>
      [...texts].map(([original, translated]) => [translated, original]),
    ),
  );
  return originals.get(text) ?? text;
}
