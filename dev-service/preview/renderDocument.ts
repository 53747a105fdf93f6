/*
 * Turns the content of a CSV, PDF or text file into a complete HTML page. renderDocument picks a
 * renderer by the file's extension and wraps the markup it returns together with a title and the
 * style. That markup goes into the page as it is, so a renderer has to encode the file's text
 * itself.
 */
import { extname } from 'node:path';
import { encode } from 'html-entities';

const style = `
  html { background: #eef0f4; }
  body { box-sizing: border-box; max-width: 794px; min-height: 1000px; margin: 24px auto; padding: 64px;
    background: #fff; box-shadow: 0 1px 4px #0003; color: #1b1f26; font: 15px/1.6 system-ui, sans-serif; }
  pre { white-space: pre-wrap; }
  table { border-collapse: collapse; }
  td { padding: 4px 16px; border: 1px solid #cfd5df; }
  tr:first-child { background: #f2f4f8; font-weight: 600; }
  @media print { html { background: none; } body { min-height: 0; margin: 0; padding: 0; box-shadow: none; } }
`;

const wrap = (tag: string, html: string) => `<${tag}>${html}</${tag}>`;

function renderCsv(content: Buffer): string {
  // Without the trim, a line break at the end of the file would add an empty last row.
  const rows = content.toString().trim().split(/\r?\n/);
  const renderCells = (row: string) => row.split(/[,;]/).map((cell) => wrap('td', encode(cell)));
  return wrap('table', rows.map((row) => wrap('tr', renderCells(row).join(''))).join(''));
}

/** Reads only uncompressed text, as in the sample's files. */
function renderPdf(content: Buffer): string | undefined {
  // Finds strings in parentheses before the Tj operator. A backslash escapes the next character,
  // so (a \(b\)) Tj gives a (b).
  const lines = [...content.toString('latin1').matchAll(/\(((?:\\.|[^\\()])*)\) Tj/g)].map(
    ([, line = '']) => encode(line.replace(/\\(.)/g, '$1')),
  );
  // The first string becomes the heading. If none is found, the empty result turns into undefined
  // and the file counts as not convertible.
  return lines.map((line, index) => wrap(index === 0 ? 'h1' : 'p', line)).join('') || undefined;
}

const renderers: Record<string, ((content: Buffer) => string | undefined) | undefined> = {
  '.csv': renderCsv,
  '.pdf': renderPdf,
  '.txt': (content) => wrap('pre', encode(content.toString())),
};

/** A document as an HTML page; undefined for a file that this service cannot convert. */
export function renderDocument(name: string, content: Buffer): string | undefined {
  const body = renderers[extname(name).toLowerCase()]?.(content);
  const head = `<meta charset="utf-8">${wrap('title', encode(name))}${wrap('style', style)}`;
  return body && `<!doctype html><html lang="en">${wrap('head', head)}${wrap('body', body)}</html>`;
}
