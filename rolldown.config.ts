import { execFileSync } from 'node:child_process';
import { cpSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { defineConfig, type Plugin, type RolldownOptions } from 'rolldown';
import { escapeNonAscii } from './scripts/escapeNonAscii.ts';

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

/** TypeORM loads the drivers of every database at its start. */
const otherDatabases: Plugin = {
  name: 'other-databases',
  load: {
    filter: { id: /typeorm\/driver\/(?!better-sqlite3|sqlite-abstract|types)[\w-]+\// },
    handler: () => 'module.exports = {}',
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
  // Libraries that look for files of their own beside them.
  external: [/^better-sqlite3/, /^@napi-rs/, /^x11/, /^dbus-native/],
  resolve: {
    conditionNames: [`corvane-${process.env.CORVANE_EDITION}`, 'node', 'import', 'default'],
  },
  transform: { define: { 'process.env.CORVANE_BUILD_COMMIT_ID': JSON.stringify(readCommitId()) } },
  output: { dir: 'build/main' },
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
    plugins: [copyRuntimeFiles, otherDatabases, escapeNonAscii],
  },
  {
    ...shared,
    input: ['pstImportInChildProcess', 'pstSearchIndexerInChildProcess'].map((name) =>
      join(root, `src/main/service/pstMailbox/${name}.ts`),
    ),
  },
]);
