import texts from './signInTexts.json' with { type: 'json' };

export type SignInTexts = typeof texts.en;

/** Returns the texts of a language, such as "pt-BR", or of one that its speakers can read. */
export function getSignInTexts(language: string): SignInTexts {
  const byLanguage: Partial<Record<string, SignInTexts>> = texts;
  return byLanguage[language] ?? byLanguage[language.replace(/-.*/, '')] ?? texts.en;
}
