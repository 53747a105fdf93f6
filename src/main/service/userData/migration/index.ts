export { createDataDirectoryFragment } from './dataDirectoryFragment.ts';
export { removeLeftovers } from './leftovers.ts';
export { runUserDataMigration } from './runUserDataMigration.ts';
export { startUserDataMigration } from './startUserDataMigration.ts';
