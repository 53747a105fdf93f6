import { parse } from 'csv-parse/sync';

/**
 * Reads the rows of a table. Spreadsheet programs separate the cells as is usual in the user's country:
 * the first row tells how.
 */
export function parseCsv(text: string): string[][] {
  const delimiter = /^(?:"[^"]*"|[^",;\t\r\n])*([,;\t])/.exec(text)?.[1] ?? ',';
  return parse(text, {
    bom: true,
    delimiter,
    skip_empty_lines: true,
    relax_column_count: true,
    trim: true,
  });
}
