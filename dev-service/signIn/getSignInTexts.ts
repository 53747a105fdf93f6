import { findTexts } from '../texts/findTexts.ts';
import texts from './signInTexts.json' with { type: 'json' };

export type SignInTexts = typeof texts.en;

/** Returns the texts of a language, such as "pt-BR", or of one that its speakers can read. */
export function getSignInTexts(language: string): SignInTexts {
  return findTexts<SignInTexts>(texts, language) ?? texts.en;
}
