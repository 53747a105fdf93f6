import type { FileFilter } from '../hostTypes.ts';

/** The file names that a filter lets through, as the dialog programs read them: "*.eml *.msg". */
export function toPatterns({ extensions }: FileFilter): string {
  return extensions.map((extension) => (extension === '*' ? '*' : `*.${extension}`)).join(' ');
}
