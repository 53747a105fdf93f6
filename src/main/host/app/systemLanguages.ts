/** The languages that the system's locale settings name, as tags, the preferred one first. */
export function findSystemLanguages(environment: NodeJS.ProcessEnv): string[] {
  const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG } = environment;
  const locales = [...(LANGUAGE ?? '').split(':'), LC_ALL || LC_MESSAGES || LANG || ''];
  const tags = locales
    .map((locale) => locale.split(/[.@]/, 1)[0]?.replaceAll('_', '-') ?? '')
    .filter((tag) => /^[a-z]{2,3}(-|$)/i.test(tag));
  return tags.length > 0 ? [...new Set(tags)] : ['en-US'];
}
