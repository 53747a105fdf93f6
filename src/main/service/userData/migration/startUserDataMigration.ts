import { type EitherResult, ok } from 'corvane-err-utils';
import {
  type MigrationPreparationOptions,
  prepareUserDataMigration,
} from './prepareUserDataMigration.ts';
import { createUserDataMigrationRelaunchArguments } from './relaunchArguments.ts';

export interface MigrationStartOptions extends MigrationPreparationOptions {
  confirmStart: () => Promise<boolean>;
  relaunch: (args: readonly string[]) => void;
  exit: (code: number) => void;
  /** The command line without runtime and script. */
  currentArguments: readonly string[];
}

/** Ends the application and starts it again in order to move its data, if that can succeed. */
export async function startUserDataMigration(
  options: MigrationStartOptions,
): Promise<EitherResult<{ status: 'cancelled' | 'relaunching' }>> {
  if (!(await options.confirmStart())) return ok({ status: 'cancelled' });
  const prepared = await prepareUserDataMigration(options);
  if (prepared.isErr()) return prepared;
  options.relaunch(
    createUserDataMigrationRelaunchArguments(options.currentArguments, prepared.value),
  );
  options.exit(0);
  return ok({ status: 'relaunching' });
}
