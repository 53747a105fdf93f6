import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** The machine's Chromium: the one that `CHROMIUM_PATH` names, else the first on PATH. */
export function findChromium(environment: NodeJS.ProcessEnv = process.env): string | undefined {
  const fromSetting = environment.CHROMIUM_PATH;
  if (fromSetting) return fromSetting;
  const folders = (environment.PATH ?? '').split(delimiter);
  return names
    .flatMap((name) => folders.map((folder) => join(folder, name)))
    .find((path) => existsSync(path));
}
