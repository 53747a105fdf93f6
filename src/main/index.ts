import { realpathSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { customConfiguration } from '#common/customConfig/index.ts';
import packageJson from '../../package.json' with { type: 'json' };
import {
  beginStart,
  entryScript,
  findInstalledUpdates,
  getVersionsDirectory,
} from './updater/installedVersions.ts';
import { isInDevEnv } from './utils/environment.ts';

// Shortcuts always start the original installation, which hands over to an installed update.
const versions = getVersionsDirectory(
  customConfiguration.appId,
  homedir(),
  process.env.XDG_DATA_HOME,
);

async function startNewestVersion(): Promise<void> {
  const updates = isInDevEnv ? [] : findInstalledUpdates(versions, packageJson.version);
  for (const folder of updates) {
    const script = join(folder, entryScript);
    if (realpathSync(script) === import.meta.filename) break;
    beginStart(folder);
    try {
      return await import(pathToFileURL(script).href);
    } catch (error) {
      console.error(`The installed update ${script} can't load:`, error);
    }
  }
  const { runApplication } = await import('./runApplication.ts');
  void runApplication();
}

// An older version that hands over to this one learns here whether it could load.
await startNewestVersion();
