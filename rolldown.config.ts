import { join } from 'node:path';
import { defineConfig } from 'rolldown';

/**
 * The main process in a few files: opening a thousand small ones costs a third of a second at every
 * start. Development runs `src/main/index.ts` as it is.
 */
export default defineConfig({
  input: join(import.meta.dirname, 'src/main/index.ts'),
  platform: 'node',
  // Libraries that look for files of their own beside them.
  external: [/^better-sqlite3/, /^@napi-rs/, /^typeorm/, /^x11/, /^dbus-native/],
  resolve: {
    conditionNames: [`corvane-${process.env.CORVANE_EDITION}`, 'node', 'import', 'default'],
  },
  output: { dir: 'build/main' },
});
