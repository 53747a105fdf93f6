import { findTexts } from './findTexts.ts';
import serviceTexts from './serviceTexts.json' with { type: 'json' };

const textsByLanguage: Readonly<Record<string, Readonly<Record<string, string>>>> = serviceTexts;

/** Says what the service itself tells its users, in English. Further values fill `{0}`, `{1}`… */
export type Say = (text: string, ...values: (string | number)[]) => string;

/** Texts that only developers see have no translation, and stay English. */
export const sayIn =
  (language: string): Say =>
  (text, ...values) => {
    const translated = findTexts(textsByLanguage, language)?.[text] ?? text;
    return translated.replace(/\{(\d)\}/g, (place, index) => `${values[index] ?? place}`);
  };
