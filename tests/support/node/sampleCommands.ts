import { readFile } from 'node:fs/promises';

/** The samples lie beside the repository. */
const samples = new URL('../../../../shared/samples/', import.meta.url);

/** Browser commands that read samples which are no part of the repository. */
export const sampleCommands = {
  readHostileHtml: () => readFile(new URL('hostile-html/vectors.txt', samples), 'utf8'),
};
