import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import { listFunctions, writeCompileHint } from './startFunctions.ts';

/** The fingerprints of the functions that run at a start, see `npm run record`. */
export const startProfile = join(import.meta.dirname, 'profile.txt');

/**
 * Has the browser compile what a start runs of the main window's script all at once. Otherwise it
 * would compile four thousand functions one by one, at every start, since its cache keeps only what
 * is compiled when a script has just been loaded. Browsers that don't know the comment ignore it.
 */
export const compileStartFunctions: Plugin = {
  name: 'compile-start-functions',
  applyToEnvironment: ({ name }) => name === 'mainWindow',
  generateBundle: {
    // Vite itself still adds a line.
    order: 'post',
    handler(_options, bundle) {
      const recorded = new Set(readFileSync(startProfile, 'utf8').match(/\S{4}/g));
      for (const output of Object.values(bundle)) {
        if (output.type !== 'chunk' || output.name !== 'main') continue;
        const starts = listFunctions(output.code)
          .filter(({ fingerprint }) => recorded.has(fingerprint))
          .map(({ start }) => start);
        output.code = writeCompileHint(starts) + output.code;
      }
    },
  },
};
