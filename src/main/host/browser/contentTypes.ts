/*
 * Maps a file's extension to the MIME type that its response is labelled with; the lookup depends
 * on the name alone and never opens the file.
 */
import { extname } from 'node:path';

const byExtension: Readonly<Record<string, string>> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.mjs': 'text/javascript; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
};

/** What a file holds, by its name. */
export function contentTypeOf(file: string): string {
  // The keys are lower case, so "A.PNG" becomes ".png" and gives "image/png"; a name without an
  // extension yields the generic binary type.
  return byExtension[extname(file).toLowerCase()] ?? 'application/octet-stream';
}
