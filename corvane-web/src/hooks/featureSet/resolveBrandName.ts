type BrandNames = { default: string } & Readonly<Record<string, string>>;

const chineseName = 'CorVane 邮箱';
const builtInNames: BrandNames = { default: chineseName, zh_CN: chineseName, en_US: 'CorVane' };

const languagesWithEnglishName = new Set('en es fr id ja ko ms pt ru th tr vi'.split(' '));

/** The product's name for an application language, from the organisation's names if it has any. */
export function resolveBrandName(languageKey: string, names: BrandNames = builtInNames): string {
  const [language = ''] = languageKey.split('_');
  return names[languagesWithEnglishName.has(language) ? 'en_US' : languageKey] ?? names.default;
}
