import { execFileSync } from 'node:child_process';
import { cpSync } from 'node:fs';
import http from 'node:http';
import { join, resolve } from 'node:path';
import { defineConfig, type Plugin, type RolldownOptions } from 'rolldown';
import { escapeNonAscii } from './scripts/escapeNonAscii.ts';
import { runtimeLibraries } from './scripts/packaging/runtimeLibraries.ts';

const root = import.meta.dirname;

/** Files that the main process finds on disk: the browser's link opener, and the icons. */
const copyRuntimeFiles: Plugin = {
  name: 'copy-runtime-files',
  writeBundle({ dir = '' }) {
    cpSync(join(root, 'src/main/host/browser/bin'), join(dir, 'bin'), { recursive: true });
    const resources = resolve(dir, '../../resources');
    if (resources !== join(root, 'resources')) {
      cpSync(join(root, 'resources'), resources, { recursive: true });
    }
  },
};

/**
 * An import of `node:http` reads all of its exports, and some of them load Node's `fetch` and HTTP/2
 * when read: 3 MB that this process has no use for.
 */
const httpWithoutFetch: Plugin = {
  name: 'http-without-fetch',
  resolveId: {
    filter: { id: /^node:http$/ },
    handler: (_id, _importer, { kind }) => (kind === 'import-statement' ? '\0http' : undefined),
  },
  load: {
    filter: { id: /^\0http$/ },
    handler() {
      const exports = Object.entries(Object.getOwnPropertyDescriptors(http));
      const names = exports.filter(([, { get }]) => !get).map(([name]) => name);
      return `
        const http = process.getBuiltinModule('node:http');
        export default http;
        export const { ${names.join()} } = http;
      `;
    },
  },
};

function readCommitId(): string {
  try {
    return execFileSync('git', ['rev-parse', 'HEAD'], { cwd: root, stdio: 'pipe' })
      .toString()
      .trim();
  } catch {
    // A source archive has no history.
    return '';
  }
}

const shared: RolldownOptions = {
  platform: 'node',
  external: runtimeLibraries.map((name) => new RegExp(`^${name}(?:/|$)`)),
  resolve: {
    conditionNames: [`corvane-${process.env.CORVANE_EDITION}`, 'node', 'import', 'default'],
  },
  transform: { define: { 'process.env.CORVANE_BUILD_COMMIT_ID': JSON.stringify(readCommitId()) } },
  output: { dir: 'build/main', comments: { legal: true, annotation: false, jsdoc: false } },
};

/**
 * The main process in a few files: opening a thousand small ones costs a third of a second at every
 * start. Development runs `src/main/index.ts` as it is. Child processes are bundled apart, because
 * sharing chunks with them would split the main process into more files.
 */
export default defineConfig([
  {
    ...shared,
    input: join(root, 'src/main/index.ts'),
    plugins: [copyRuntimeFiles, httpWithoutFetch, escapeNonAscii],
  },
  {
    ...shared,
    input: ['pstImportInChildProcess', 'pstSearchIndexerInChildProcess'].map((name) =>
      join(root, `src/main/service/pstMailbox/${name}.ts`),
    ),
  },
]);
