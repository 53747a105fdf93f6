import {
  copyFileSync,
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { basename, join } from 'node:path';
import { isDiskFull } from 'corvane-err-utils';
import type { SpellCheckSettings } from '../hostTypes.ts';

/** Kept beside the profile's preferences, which the browser overwrites for as long as it runs. */
const fileName = 'SpellCheck.json';

/** Where Linux distributions keep dictionaries in Chromium's format. */
const systemFolders = [
  '/usr/share/hunspell-bdic',
  '/usr/share/qt6/qtwebengine_dictionaries',
  '/usr/share/qt5/qtwebengine_dictionaries',
];

/**
 * Chromium wants a certain version of each language's dictionary, which changes with its own, and
 * downloads that from its vendor if there is no file of that name. So each dictionary gets them all.
 */
const versions = ['1-0', '3-0', '3-3', '4-0', '5-0', '9-0', '10-1', '10-2', '10-3', '10-4', '11-0'];

/**
 * Makes the installed dictionaries of these languages known to the browser, before it starts. A new
 * profile checks spelling until the application says otherwise.
 */
export function prepareSpellCheck({
  dataFolder,
  profile,
  languages,
  ownFolder,
}: {
  dataFolder: string;
  profile: string;
  languages: readonly string[];
  /** The application's own dictionaries, such as "en-US.bdic". */
  ownFolder: string;
}): void {
  const folder = join(dataFolder, 'Dictionaries');
  if (!existsSync(folder)) mkdirSync(folder, { mode: 0o700 });
  const files = [ownFolder, ...systemFolders].flatMap((source) =>
    existsSync(source) ? readdirSync(source).map((name) => join(source, name)) : [],
  );
  for (const language of languages) {
    const source = findDictionary(files, language);
    if (!source) continue;
    provide(
      versions.map((version) => join(folder, `${language}-${version}.bdic`)),
      source,
    );
  }
  const profileFolder = join(dataFolder, profile);
  if (existsSync(profileFolder)) return;
  mkdirSync(profileFolder, { mode: 0o700 });
  unlessDiskFull(() => writeSpellCheck(profileFolder, { enabled: true, languages }));
}

/** Settings can wait for space on the disk; the application has to start. */
export function unlessDiskFull(write: () => void): void {
  try {
    write();
  } catch (error) {
    if (!isDiskFull(error)) throw error;
  }
}

/** For "en-AU", say, that of "en-GB" is much better than none. */
function findDictionary(files: readonly string[], language: string): string | undefined {
  const [base = ''] = language.split('-', 1);
  // Most countries write English as Britain does.
  const english = /^en(?:-(?:US|CA|PH)|$)/.test(language) ? 'en-US' : 'en-GB';
  const related = base === 'en' ? [english] : [];
  const find = (end: string) => files.find((file) => file.replaceAll('_', '-').endsWith(end));
  const [exact, ...others] = [language, ...related, base].map((name) => find(`/${name}.bdic`));
  const isSameLanguage = (file: string) =>
    file.endsWith('.bdic') && basename(file).split(/[-_.]/, 1)[0] === base;
  return exact ?? others.find(Boolean) ?? files.find(isSameLanguage);
}

/**
 * Copies a dictionary once, under all its names: a link to the original would keep the user's data
 * from being moved. A dictionary that the browser has downloaded itself stays.
 */
function provide(paths: readonly string[], source: string): void {
  const { size } = statSync(source);
  const isCurrent = (path: string) => {
    const file = statSync(path, { throwIfNoEntry: false });
    return file !== undefined && (file.nlink === 1 || file.size === size);
  };
  const outdated = paths.filter((path) => !isCurrent(path));
  const [first, ...others] = outdated;
  if (!first) return;
  for (const path of outdated) rmSync(path, { force: true });
  unlessDiskFull(() => {
    try {
      copyFileSync(source, first);
    } catch (error) {
      // Half a dictionary would pass for one that the browser has downloaded.
      rmSync(first, { force: true });
      throw error;
    }
    for (const path of others) linkSync(first, path);
  });
}

/** The languages whose dictionaries are installed, such as "en-US" for "en-US-10-1.bdic". */
export function listSpellCheckLanguages(dataFolder: string): string[] {
  const folder = join(dataFolder, 'Dictionaries');
  const names = existsSync(folder) ? readdirSync(folder) : [];
  const installed = names.filter((name) => existsSync(join(folder, name)));
  return [...new Set(installed.flatMap((name) => /^(.+)-\d+-\d+\.bdic$/.exec(name)?.[1] ?? []))];
}

export function readSpellCheck(profileFolder: string): SpellCheckSettings {
  try {
    return JSON.parse(readFileSync(join(profileFolder, fileName), 'utf8'));
  } catch {
    return { enabled: false };
  }
}

export function writeSpellCheck(profileFolder: string, settings: SpellCheckSettings): void {
  const merged = { ...readSpellCheck(profileFolder), ...settings };
  writeFileSync(join(profileFolder, fileName), JSON.stringify(merged), { mode: 0o600 });
}
