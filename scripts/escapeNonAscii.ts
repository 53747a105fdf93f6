import type { Plugin } from 'rolldown';

/**
 * One Chinese word makes V8 keep a whole script with two bytes for each character: the largest ones
 * then take megabytes more, and longer to read.
 */
export const escapeNonAscii: Plugin = {
  name: 'escape-non-ascii',
  generateBundle(_options, bundle) {
    for (const output of Object.values(bundle)) {
      if (output.type !== 'chunk') continue;
      output.code = output.code.replace(
        /[^\0-\x7f]/g,
        (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`,
      );
    }
  },
};
