/*
 * Lets Vite bundle JSX that exists only in memory, through a virtual entry module, and returns the
 * resulting script as text without writing a file.
 */
import react from '@vitejs/plugin-react';
import { build } from 'vite';

const entry = 'virtual:benchmark-page.jsx';

/** Builds JSX source into one production script for `page.addScriptTag`. */
export async function bundlePage(entrySource: string): Promise<string> {
  // `build` may give one result or an array of them, and `flat` turns both into a list.
  const [result] = [
    await build({
      configFile: false,
      logLevel: 'error',
      define: { 'process.env.NODE_ENV': '"production"' },
      plugins: [
        {
          name: 'entry',
          // The id may arrive with a path before it, so only its end is compared.
          resolveId: (id) => (id.endsWith(entry) ? entry : undefined),
          load: (id) => (id === entry ? entrySource : undefined),
        },
        react(),
      ],
      build: { write: false, lib: { entry, formats: ['iife'], name: 'benchmarkPage' } },
    }),
  ].flat();
  const script =
    result && 'output' in result ? result.output.find(({ type }) => type === 'chunk') : undefined;
  if (script?.type !== 'chunk') throw new Error('The build gave no bundle.');
  return script.code;
}
