/*
 * Fills a profile folder by running a real runtime on it, signing the accounts in one after
 * another and stopping it again. Since the runtime is given the folder, its `stop` leaves the data
 * there.
 */
import { mkdir } from 'node:fs/promises';
import type { DevService } from '../../../dev-service/index.ts';
import { edition } from '../../../src/common/customConfig/editions/local.ts';
import { SystemConfigKey } from '../../../src/main/service/storage/index.ts';
import { currentPlatform } from '../../../src/main/utils/platform.ts';
import { unwrap } from '../common/unwrap.ts';
import { startTestRuntime } from './startTestRuntime.ts';

/** Writes the profile that an earlier run would have left with these accounts signed in. */
export async function seedSignedInProfile(
  service: DevService,
  userRootPath: string,
  emails: readonly string[],
) {
  await mkdir(userRootPath, { recursive: true, mode: 0o700 });
  const clientId = edition.clientIds[currentPlatform];
  const runtime = await startTestRuntime(service, { userRootPath, clientId });
  for (const email of emails) {
    const account = await runtime.signIn(email);
    unwrap(await account.refreshOfflineModeGray());
  }
  const { systemStorage } = runtime.stores;
  // The settings have to be written before `runtime.stop()`, which closes the stores. The first
  // address counts as the last login, whatever the order of sign-in.
  unwrap(systemStorage.setSystemConfig(SystemConfigKey.LastestLoginUser, emails[0] ?? ''));
  if (emails.length > 1)
    unwrap(systemStorage.setSystemConfig(SystemConfigKey.EnableMultiAccountV2, true));
  await runtime.stop();
}
