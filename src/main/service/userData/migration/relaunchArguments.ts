import { withoutLinks } from '../withoutLinks.ts';
import type { PreparedUserDataMigration } from './prepareUserDataMigration.ts';

const migrationSwitch = '--user-data-migration=';

/**
 * The command line of the process that carries a move out. What the present one was started to
 * open is open, so only its switches go along.
 */
export function createUserDataMigrationRelaunchArguments(
  currentArguments: readonly string[],
  migration: PreparedUserDataMigration,
): string[] {
  return [
    ...removeUserDataMigrationArguments(currentArguments),
    migrationSwitch + JSON.stringify(migration),
  ];
}

/** The command line of the process that follows a move. */
export function removeUserDataMigrationArguments(currentArguments: readonly string[]): string[] {
  return currentArguments.filter(
    (argument) => argument.startsWith('--') && !argument.startsWith(migrationSwitch),
  );
}

/** The move that this process was started for, if any. */
export async function findUserDataMigration(
  args: readonly string[],
  rootPath: string,
): Promise<PreparedUserDataMigration | undefined> {
  const migration = readUserDataMigrationArguments(args);
  // The same command line may run again when the data has long moved.
  return migration?.sourcePath === (await withoutLinks(rootPath)) ? migration : undefined;
}

function readUserDataMigrationArguments(
  args: readonly string[],
): PreparedUserDataMigration | undefined {
  const text = args.find((argument) => argument.startsWith(migrationSwitch));
  if (!text) return undefined;
  try {
    const migration: unknown = JSON.parse(text.slice(migrationSwitch.length));
    return isPreparedMigration(migration) ? migration : undefined;
  } catch {
    return undefined;
  }
}

function isPreparedMigration(value: unknown): value is PreparedUserDataMigration {
  if (typeof value !== 'object' || value === null) return false;
  const { operationId, sourcePath, targetPath } = value as Record<string, unknown>;
  // The id becomes part of a path.
  const isId = typeof operationId === 'string' && /^[\w-]+$/.test(operationId);
  return isId && typeof sourcePath === 'string' && typeof targetPath === 'string';
}
