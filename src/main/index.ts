import { realpathSync } from 'node:fs';
import { homedir } from 'node:os';
import { pathToFileURL } from 'node:url';
import { customConfiguration } from '#common/customConfig/index.ts';
import packageJson from '../../package.json' with { type: 'json' };
import { findInstalledUpdate, getVersionsDirectory } from './updater/installedVersions.ts';
import { isInDevEnv } from './utils/environment.ts';

// Shortcuts always start the original installation, which hands over to an installed update.
const versions = getVersionsDirectory(
  customConfiguration.appId,
  homedir(),
  process.env.XDG_DATA_HOME,
);
const update = isInDevEnv ? undefined : findInstalledUpdate(versions, packageJson.version);

if (update && realpathSync(update) !== import.meta.filename)
  void import(pathToFileURL(update).href);
else void import('./runApplication.ts').then(({ runApplication }) => runApplication());
