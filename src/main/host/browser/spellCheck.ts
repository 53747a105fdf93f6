import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { SpellCheckSettings } from '../hostTypes.ts';

/** Kept beside the profile's preferences, which the browser overwrites for as long as it runs. */
const fileName = 'SpellCheck.json';

/**
 * The languages whose dictionaries are installed, such as "en-US" for "en-US-10-1.bdic". For any
 * other, the browser would download one from its vendor.
 */
export function listSpellCheckLanguages(dataFolder: string): string[] {
  const folder = join(dataFolder, 'Dictionaries');
  const names = existsSync(folder) ? readdirSync(folder) : [];
  return names.flatMap((name) => /^(.+)-\d+-\d+\.bdic$/.exec(name)?.[1] ?? []);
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
