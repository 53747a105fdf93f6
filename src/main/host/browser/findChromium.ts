import { findProgram } from '../programs.ts';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** The machine's Chromium: the one that `CHROMIUM_PATH` names, else the first on PATH. */
export function findChromium(environment: NodeJS.ProcessEnv = process.env): string | undefined {
  const { CHROMIUM_PATH } = environment;
  if (CHROMIUM_PATH) return CHROMIUM_PATH;
  for (const name of names) {
    const path = findProgram(name, environment);
    if (path) return path;
  }
  return undefined;
}
