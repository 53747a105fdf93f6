import { realpathSync } from 'node:fs';
import { homedir } from 'node:os';
import { pathToFileURL } from 'node:url';
import { customConfiguration } from '#common/customConfig/index.ts';
import packageJson from '../../package.json' with { type: 'json' };
import { findInstalledUpdates, getVersionsDirectory } from './updater/installedVersions.ts';
import { isInDevEnv } from './utils/environment.ts';

// Shortcuts always start the original installation, which hands over to an installed update.
const versions = getVersionsDirectory(
  customConfiguration.appId,
  homedir(),
  process.env.XDG_DATA_HOME,
);

async function startNewestVersion(): Promise<void> {
  const updates = isInDevEnv ? [] : findInstalledUpdates(versions, packageJson.version);
  for (const update of updates) {
    if (realpathSync(update) === import.meta.filename) break;
    try {
      return await import(pathToFileURL(update).href);
    } catch (error) {
      console.error(`The installed update ${update} can't load:`, error);
    }
  }
  const { runApplication } = await import('./runApplication.ts');
  void runApplication();
}

// An older version that hands over to this one learns here whether it could load.
await startNewestVersion();
