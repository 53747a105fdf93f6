/** Writes a language code such as zh_CN the way that browsers and HTML want it. */
export function convertToRFC5646LanguageFormat(language: string): string {
  return language.replaceAll('_', '-');
}
