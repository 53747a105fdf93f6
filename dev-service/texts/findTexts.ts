/** Returns the texts of a language, such as "pt-BR", or else of "pt". */
export function findTexts<Texts>(
  byLanguage: Readonly<Record<string, Texts>>,
  language: string,
): Texts | undefined {
  return byLanguage[language] ?? byLanguage[language.replace(/-.*/, '')];
}
